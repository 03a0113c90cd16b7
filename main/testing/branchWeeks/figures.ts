/*
 * Compares what one computer of the simulated business shows with the plain sum of the events it
 * has heard of, and reports each difference through `week.say`. Corrections that the program
 * booked by itself are first read from the database and turned into events, since no step of the
 * simulation noted them. Then balances, points, cards, stock, ledger accounts and the end of each
 * day are compared. All keys are built from uuids, codes, names and days, because row ids are
 * looked up separately for each computer.
 */
import { addDays } from '../../../shared/days.ts';
import { OF_A_CORRECTION } from '../../services/sales/returnCorrection.ts';
import { CODES } from '../branches.ts';
import type { BranchWeeks } from '../branchWeeks.ts';
import { findInconsistencies } from '../consistency.ts';
import { NAMES } from './records.ts';

/** Every figure that this computer shows, by what it has heard of. */
export function check(week: BranchWeeks, on: number) {
  const { db } = week.shops[on]!;
  const till = week.tills[on]!;
  // These four come before any comparison: they add the program's own corrections to what this
  // computer has heard of. Without them, a rightly corrected balance, stock, card or ledger
  // account would be reported as wrong.
  hearOfChargesAgain(week, on);
  hearOfGoodsTakenOff(week, on);
  hearOfCardsCharged(week, on);
  hearOfTaxOwedAgain(week, on);
  const compare = (key: string, shown: number) => {
    const expected = week.figure(on, key);
    if (shown !== expected) week.say(`Computer ${on}: ${key}: ${shown}, should be ${expected}`);
  };
  for (const { uuid } of week.customers) {
    const id = week.id(on, 'customers', uuid);
    compare(`balance ${uuid}`, till.value('SELECT account_balance FROM customers WHERE id = ?', id));
    const points = till.value('SELECT loyalty_points FROM customers WHERE id = ?', id);
    // Returns note the points they would move in full, while the shop stops at what the sale
    // earned or used. Taking off the difference makes the two comparable.
    compare(`points ${uuid}`, points - pointsKept(week, on, uuid));
  }
  // A card is compared only once this computer has heard of its whole history.
  for (const card of week.cards)
    if (week.knows(on, card))
      compare(`card ${card.uuid}`, till.value('SELECT balance FROM gift_cards WHERE uuid = ?', card.uuid));
  // TOTAL gives 0 where there is no stock row, while SUM would give NULL.
  for (const code of CODES)
    for (const name of NAMES)
      compare(
        `stock ${code} ${name}`,
        till.value(
          'SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
          week.goods(on, name).id,
          week.place(on, code),
        ),
      );
  const ledger = till.ledger();
  for (const code of ['1000', '1100', '2100', '2200']) compare(`ledger ${code}`, ledger[code] ?? 0);
  // Earlier days are checked again each time, because a late sync can still add to them. Days
  // compare as text, which also holds across a month's end: 2026-01-31 comes before 2026-02-01.
  for (let day = week.from; day <= week.day; day = addDays(day, 1))
    for (const code of CODES) {
      const { summary, returns, expenses, deposits, payments, checks } = week.endOfDay(on, day, [
        week.branchId(on, code),
      ]);
      const d = `${day} ${code}`;
      compare(`${d} net`, summary.net);
      compare(`${d} count`, summary.transactions);
      compare(`${d} tax`, summary.tax);
      compare(`${d} discount`, summary.discount);
      compare(`${d} cost`, summary.cost);
      compare(`${d} on account`, summary.collected_on_account);
      compare(`${d} returned`, returns.total);
      compare(`${d} returns`, returns.count);
      compare(`${d} voided`, returns.voided_total);
      compare(`${d} voids`, returns.voids);
      compare(`${d} expenses`, expenses.total);
      compare(`${d} deposits`, deposits.total);
      // The report lists payments by the method's name, so the code is translated first. A method
      // missing from the list counts as 0.
      for (const method of ['cash', 'card', 'gift_card', 'voucher', 'work_deposit']) {
        const name = till.value<string>('SELECT name FROM payment_methods WHERE code = ?', method);
        compare(`${d} by ${method}`, payments.find((one) => one.name === name)?.amount ?? 0);
      }
      for (const check of checks)
        if (check.status === 'error') week.say(`Computer ${on}: end of ${day}: ${JSON.stringify(check)}`);
    }
  for (const wrong of findInconsistencies(db)) week.say(`Computer ${on}: ${wrong}`);
}

/** Where two computers took the same goods off a customer's debt, the customer is charged again for what that was too much. */
function hearOfChargesAgain(week: BranchWeeks, on: number) {
  // A charge is stored as a negative payment on credit, so the sign is turned: a payment of -300
  // adds 300 to the customer's balance and to ledger 1100.
  const charges = week.shops[on]!.db.prepare<{ uuid: string; sale: string; amount: number }>(
    `SELECT p.uuid, s.uuid AS sale, -p.amount AS amount FROM customer_payments p JOIN sales s ON s.id = p.sale_id
     WHERE p.payment_method_id = ?`,
  ).all(week.tills[on]!.methodId('credit'));
  for (const { uuid, sale, amount } of charges) {
    const sold = week.sales.find((one) => one.uuid === sale)!;
    const { customer, total } = sold;
    // A correction is plausible only for a sale whose goods came back too often, and never for
    // more than the sale's total. It is still counted when reported, so the same mistake does not
    // show up again as a wrong balance.
    if (!cameBackTwice(sold) || Math.abs(amount) > total) week.say(`Charged ${amount} again of ${total}`);
    hearOf(week, on, uuid, { [`balance ${customer}`]: amount, 'ledger 1100': amount });
  }
}

/** A piece that two computers put on the shelf is taken off it once. */
function hearOfGoodsTakenOff(week: BranchWeeks, on: number) {
  // Returns normally put goods on the shelf, so a negative movement that refers to a return is
  // taken as a correction.
  const movements = week.shops[on]!.db.prepare<{
    uuid: string;
    sale: string;
    name: string;
    warehouse_id: number;
    quantity: number;
  }>(
    `SELECT m.uuid, s.uuid AS sale, p.name, m.warehouse_id, m.quantity FROM stock_movements m
     JOIN products p ON p.id = m.product_id JOIN sale_returns r ON r.id = m.reference_id JOIN sales s ON s.id = r.sale_id
     WHERE m.reference_type = 'sale_return' AND m.quantity < 0`,
  ).all();
  for (const { uuid, sale, name, warehouse_id, quantity } of movements) {
    // The warehouse id belongs to this computer's database, and the branch code makes the key the
    // same on all of them.
    const code = CODES.find((one) => week.place(on, one) === warehouse_id);
    if (!cameBackTwice(week.sales.find((one) => one.uuid === sale)!))
      week.say(`${-quantity} ${name} taken off the shelf`);
    // The quantity is already negative and is added as it is.
    hearOf(week, on, uuid, { [`stock ${code} ${name}`]: quantity });
  }
}

/** What two computers loaded onto a card for the same goods is taken off it once. */
function hearOfCardsCharged(week: BranchWeeks, on: number) {
  const taken = week.shops[on]!.db.prepare<{ uuid: string; card: string; sale: string; amount: number }>(
    `SELECT t.uuid, c.uuid AS card, s.uuid AS sale, t.amount FROM gift_card_transactions t
     JOIN gift_cards c ON c.id = t.card_id JOIN sales s ON s.id = t.sale_id WHERE t.type = 'refund' AND t.amount < 0`,
  ).all();
  for (const { uuid, card, sale, amount } of taken) {
    const sold = week.sales.find((one) => one.uuid === sale)!;
    if (!cameBackTwice(sold) || -amount > sold.total) week.say(`Took ${-amount} off a card`);
    hearOf(week, on, uuid, { [`card ${card}`]: amount });
  }
}

/** The tax of what two computers took back is given back once. */
function hearOfTaxOwedAgain(week: BranchWeeks, on: number) {
  // Tax is credit minus debit, but the ledger figures count the other way round: a credit of 50 on
  // 2100 is noted as -50.
  const entries = week.shops[on]!.db.prepare<{ uuid: string; sale: string; tax: number }>(
    `SELECT e.uuid, s.uuid AS sale, l.credit - l.debit AS tax FROM journal_entries e
     JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '2100'
     JOIN sale_returns r ON r.id = e.reference_id JOIN sales s ON s.id = r.sale_id
     WHERE e.reference_type = 'sale_return' AND e.${OF_A_CORRECTION}`,
  ).all();
  for (const { uuid, sale, tax } of entries) {
    const sold = week.sales.find((one) => one.uuid === sale)!;
    if (!cameBackTwice(sold) || Math.abs(tax) > sold.total) week.say(`Owed ${tax} tax again`);
    hearOf(week, on, uuid, { 'ledger 2100': -tax });
  }
}

/** Every computer hears of the same correction, by the uuid of its record. */
function hearOf(week: BranchWeeks, on: number, uuid: string, adds: Record<string, number>) {
  // The event is made once and then shared by uuid. As `heard` is a set of objects, checking again
  // or hearing of it through a sync adds the same object and counts it once. A fresh object on
  // each check would double the correction.
  const event = week.corrected.get(uuid) ?? { on, text: `corrected ${JSON.stringify(adds)}`, adds };
  week.corrected.set(uuid, event);
  week.heard[on]!.add(event);
}

/**
 * Counts the returns of all computers, whether or not this one has heard of them. With 2 sold and
 * 2 taken back on each of two computers, 4 is more than 2. Where `over` is set, a single returned
 * piece is enough.
 */
const cameBackTwice = ({ lines, over }: BranchWeeks['sales'][number]) =>
  lines.some(
    ({ back, quantity }) => back.reduce((sum, one) => sum + one.quantity, 0) > (over ? 0 : quantity),
  );

/** Returns take back no more points than their sale gave, and give back no more than it took. */
function pointsKept(week: BranchWeeks, on: number, customer: string): number {
  // Each sale is capped on its own, so an excess on one cannot hide behind another. Only returns
  // that this computer has heard of count.
  let kept = 0;
  for (const { earned, used, pointsBack, ...sold } of week.sales) {
    if (sold.customer !== customer) continue;
    const heard = pointsBack.filter(({ event }) => week.heard[on]!.has(event));
    const sum = (of: 'taken' | 'given') => heard.reduce((all, one) => all + one[of], 0);
    // With 10 earned and two returns that each took 10, 20 - 10 leaves 10 points kept. With 5 used
    // and 5 given back twice, 5 go off again, so the sale adds 5.
    kept += Math.max(0, sum('taken') - earned) - Math.max(0, sum('given') - used);
  }
  return kept;
}
