/*
 * Plays random work at two tills of one shop and checks after every step that each drawer holds
 * the cash the test expects. A seed picks the scans, steps, lost messages and sign-outs; the steps
 * drive the till actions through `screens`, while `desk` reads what the shop has recorded.
 * `drawers` is the test's own ledger: sales, refunds and new shifts change it inside their steps,
 * and lay-by money is added or taken off in the main loop from the stored payments. `seen` gathers
 * the outcomes met on the way, so that the end can prove the rare ones took place.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { assertConsistent } from '../../../../main/testing/consistency.ts';
import { repeatable } from '../../../../main/testing/repeatable.ts';
import { openShop, type Shop } from '../../../../main/testing/shop.ts';
import { type Till as Desk, tillOf } from '../../../../main/testing/till.ts';
import { randomFrom } from '../../../../shared/testing/random.ts';
import { openTill, type TestTill } from '../../../testing/till.ts';
import { quickMethod, type TillTender } from '../sale/tenders.ts';
import { chooseCustomer, giveDiscount, removeLine, selectLine, setLineQuantity, voidSale } from './cart.ts';
import { complete, openPay } from './checkout.ts';
import { callOffLayby, holdSale, payLayby, prepareLayby, resumeHeld, startLayby } from './held.ts';
import { putCartAside, returnToCart } from './leftCart.ts';
import { setCoupon } from './prices.ts';
import { closeShift, openShift } from './register.ts';
import { scan } from './scan.ts';
import { closeSheet, until } from './till.ts';
import { loadQuote } from './work.ts';

/**
 * `screens` and `drawers` are records keyed by these names, so another person needs a till and a
 * starting amount there, and a place in the comparison that closes each step.
 */
const PEOPLE = ['owner', 'manager'] as const;
type Person = (typeof PEOPLE)[number];

let shop: Shop;
let desk: Desk;
beforeEach(() => repeatable());
afterEach(() => shop.close());

/** Goods by the piece, in packs, by weight and in sizes, with offers and customers who have prices of their own. */
async function stockShop({ whole }: ReturnType<typeof randomFrom>) {
  const unit_id = desk.value('SELECT id FROM units WHERE allow_decimal = 1');
  const tax_rate_id = desk.value('SELECT id FROM tax_rates WHERE rate > 0');
  const ids: number[] = [];
  // The remainders mix the cases: products 0, 3 and 6 carry the tax rate, odd ones have
  // tax-inclusive prices, and 6 and 7 are sold in a unit that allows decimals. So 3 is taxed and
  // inclusive, while 6 is taxed, exclusive and divisible.
  for (let n = 0; n < 8; n++) {
    const { id } = await desk.product({
      sku: `10000${n}`,
      barcode: `CODE-${n}`,
      extra_barcodes: [{ barcode: `PACK-${n}`, pack_quantity: 6 }],
      selling_price: whole(99, 4999),
      opening_stock: 5000,
      tax_rate_id: n % 3 ? null : tax_rate_id,
      tax_inclusive: n % 2 === 1,
      unit_id: n > 5 ? unit_id : null,
    });
    ids.push(id);
  }
  const shirt = await desk.product({ name: 'Shirt', selling_price: 1500, opening_stock: 0 });
  for (const size of ['SMALL', 'LARGE'])
    await desk.variant(shirt, size, { barcode: size, opening_stock: 4000 });
  await shop.call('customerGroups.save', { name: 'Trade' });
  // The group saved just before has the highest id, so no other group may be saved between the two
  // lines.
  const group_id = desk.value('SELECT MAX(id) FROM customer_groups');
  const prices = [{ group_id, price: whole(50, 3000) }];
  await shop.call('customerGroups.setPrices', { product_id: ids[0]!, prices });
  const customers = [await desk.customer({ customer_group_id: group_id }), await desk.customer()];
  for (const offer of [
    { kind: 'buy_x_get_y', min_quantity: 2, free_quantity: 1, product_id: ids[4] },
    { kind: 'quantity', value: 22, min_quantity: 6 },
    { kind: 'coupon', value: 30, coupon_code: 'SAVE' },
  ] as const)
    await shop.call('promotions.save', { name: offer.kind, ...offer });
  return { ids, customers };
}

/** The test keeps each drawer's cash by what was handed over and what the screen gave back. */
test.each([2, 6])(
  'two busy tills take what their screens show, though prices change and answers get lost (seed %i)',
  async (seed) => {
    shop = openShop({ modules: ['promotions', 'layby'] });
    desk = tillOf(shop);
    // Every choice in the test draws from this one generator, the stock included. One draw more or
    // less shifts all that follow, and with them the outcomes that end up in `seen`.
    const random = randomFrom(seed);
    const { whole, draw, pick } = random;
    // An empty list gives undefined, which callers must handle: there may be no line in the cart
    // or nothing on hold.
    const any = <T>(values: readonly T[]) => values[whole(0, values.length - 1)];
    await desk.openShifts(PEOPLE);
    await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
    const { ids, customers } = await stockShop(random);
    const screens: Record<Person, TestTill> = {
      owner: await openTill(shop, 'owner'),
      manager: await openTill(shop, 'manager'),
    };
    // Both start at 0, so the shifts opened above have to start without cash, or the first
    // comparison fails.
    const drawers: Record<Person, number> = { owner: 0, manager: 0 };
    const seen = new Set<string>();
    // Checkout requests that were lost but will still arrive, oldest first. The main loop delivers
    // them between steps, and those still queued at the end are dropped.
    const onTheirWay: (() => Promise<void>)[] = [];
    const methods = screens.owner.till.host.app().payment_methods ?? [];
    const cash = quickMethod(methods, 'cash')!;
    // Comparing this before and after a payment tells whether a sale was stored, even when the
    // till never got the answer. It is 0 before the first sale.
    const lastSale = (person: Person) =>
      desk.value('SELECT IFNULL(MAX(id), 0) FROM sales WHERE user_id = ?', desk.personId(person));
    const anyLine = ({ till }: TestTill) => any(till.getState().sale.lines)?.key ?? '';
    const anyCustomer = () => shop.call('customers.get', { id: any(customers)! });
    const keyOfSale = shop.db.prepare<{ idempotency_key: string }>(
      'SELECT idempotency_key FROM sales WHERE id = ?',
    );
    const raisePrices = shop.db.prepare('UPDATE products SET selling_price = selling_price + 7');

    /** In the middle of a payment too: the cart comes back as one that may be paid. */
    async function signOutAndIn(person: Person) {
      // The cart stays in its window where it can't be held.
      await putCartAside(screens[person].till, person).catch(() => {});
      // The person gets a new till object here, so code that runs after a possible sign-out must
      // read `screens[person]` again instead of keeping the old one.
      screens[person] = await openTill(shop, person);
      returnToCart(screens[person].till, person);
    }

    /** Now and then the request or its answer gets lost. `late` takes a request that arrives after all. */
    async function overBadWire(
      person: Person,
      channel: string,
      send: () => Promise<unknown>,
      late?: (arrive: () => Promise<unknown>) => void,
    ) {
      const { wire } = screens[person];
      // One call in five loses something. A lost request has a 70% chance of arriving later, which
      // matters just where the caller passes `late`; otherwise it is simply gone.
      const lost = draw() < 0.2 && pick(['request', 'answer']);
      const isLate = lost === 'request' && draw() < 0.7;
      const signsOut = channel === 'sales.checkout' && draw() < 0.1 && pick(['before', 'after']);
      // The order decides what the shop knows. A lost request throws before `carry`, so nothing is
      // recorded yet, whereas a lost answer throws after it, when the shop has done the work and
      // the till can't tell. Calls on other channels pass untouched, including those made while
      // signing out.
      wire.carry = async (asked, carry) => {
        if (asked === channel && isLate) late?.(carry);
        if (asked === channel && signsOut === 'before') await signOutAndIn(person);
        if (asked === channel && lost === 'request') throw new Error('The connection broke');
        const answer = await carry();
        if (asked === channel && signsOut === 'after') await signOutAndIn(person);
        if (asked === channel && lost) throw new Error('The connection broke');
        return answer;
      };
      await send();
      wire.carry = (_, carry) => carry();
    }

    async function pay(person: Person) {
      const { till, done } = screens[person];
      // Read before Pay opens, since opening it may settle what became of the earlier attempt. A
      // sale made after that is counted as paid again.
      const { unanswered } = till.getState().sale;
      await openPay(till);
      if (done()?.earlier) seen.add('sold before, as Pay says');
      const { priced, sheet } = till.getState();
      if (sheet?.kind !== 'pay') return closeSheet(till);
      const { due, totals } = priced;
      // With 1730 due and 500 first, 1230 is left. In cash that is rounded up to 1500, so 2000 is
      // handed over, 270 comes back and the drawer gains 1730. With the rest on a card the drawer
      // gains the 500. Parts of 0 are filtered out.
      const first = draw() < 0.3 ? whole(0, due) : 0;
      const rest = due - first;
      const byCard = draw() < 0.3;
      const tenders: TillTender[] = [
        { method: cash, amount: first },
        byCard
          ? { method: quickMethod(methods, 'card')!, amount: rest }
          : { method: cash, amount: Math.ceil(rest / 500) * 500 },
      ].filter(({ amount }) => amount > 0);
      const before = lastSale(person);
      await overBadWire(
        person,
        'sales.checkout',
        () => complete(till, tenders),
        (arrive) =>
          onTheirWay.push(async () => {
            // An unchanged id means that the late request made no new sale, so no cash moves.
            // Otherwise the amounts are those of the moment when the request was sent, whatever
            // the cart holds by now.
            const last = lastSale(person);
            await arrive().catch(({ key }) => seen.add(`late: ${key}`));
            const id = lastSale(person);
            if (id === last) return;
            drawers[person] += byCard ? first : due;
            // Only a till that still asks what became of it may have its cart sold.
            const { unanswered, idempotencyKey } = screens[person].till.getState().sale;
            expect([unanswered, idempotencyKey]).toEqual([true, keyOfSale.get(id)!.idempotency_key]);
          }),
      );
      const id = lastSale(person);
      if (id > before) {
        drawers[person] += byCard ? first : due;
        // The shop must book the total that the screen showed, even if prices have gone up since.
        expect(desk.value('SELECT total FROM sales WHERE id = ?', id)).toBe(totals.total);
        seen.add(unanswered ? 'paid again, not sold before' : 'sold');
      }
      closeSheet(till);
    }

    async function layBy(person: Person) {
      const { till } = screens[person];
      await chooseCustomer(till, await anyCustomer());
      await prepareLayby(till);
      const { total } = till.getState().priced.totals;
      // The deposit stays below the total, so a total of 1 or less leaves no valid amount and the
      // check below skips it. The drawer isn't touched here, because the main loop finds the
      // stored payment, even one whose answer got lost.
      const payment = { amount: whole(1, total - 1), payment_method_id: cash.id, due_date: null };
      if (till.getState().sheet?.kind === 'layby' && total > 1)
        await overBadWire(person, 'layby.create', () => startLayby(till, payment));
      closeSheet(till);
    }

    async function tendHeld(person: Person) {
      const { till } = screens[person];
      const held = any(await shop.call('sales.heldList', {}, { as: person }));
      const left = held ? held.total - held.paid : 0;
      // Carts on hold that aren't lay-bys get 1 and so are always resumed. A lay-by is paid below
      // 0.3, called off below 0.45 and otherwise resumed; with 1 or less left to pay, a choice
      // below 0.3 falls through to calling it off.
      const choice = held?.layby ? draw() : 1;
      if (!held) return;
      if (choice < 0.3 && left > 1)
        await payLayby(till, held, {
          amount: whole(1, left - 1),
          payment_method_id: cash.id,
          due_date: null,
        });
      else if (choice < 0.45) await callOffLayby(till, held);
      else await resumeHeld(till, held);
      closeSheet(till);
    }

    /** Whoever is at the till takes back what anybody sold, in cash. */
    async function takeBack(person: Person) {
      const id = whole(0, Math.max(lastSale('owner'), lastSale('manager')));
      if (id === 0) return;
      const { sale, items } = await shop.call('sales.get', { id });
      const item = any(items)!;
      const left = item.quantity - item.returned_quantity;
      if (left <= 0 || sale.status === 'voided') return;
      const request = {
        sale_id: id,
        items: [{ sale_item_id: item.id, quantity: left }],
        reason: 'A present',
      };
      await shop.call(
        'sales.refund',
        { ...request, refund_method_id: cash.id, authorized_by: desk.personId(person) },
        { as: person },
      );
      // The cash leaves the drawer of whoever takes the goods back, not of whoever sold them.
      drawers[person] -= desk.value('SELECT payout FROM sale_returns ORDER BY id DESC LIMIT 1');
      seen.add('taken back');
    }

    async function changeShift(person: Person) {
      const { till } = screens[person];
      await overBadWire(person, 'cash.closeShift', () => closeShift(till, drawers[person]));
      // No expected cash means that the shift did close, even if its answer was lost. When the
      // request was lost the old shift runs on, and its drawer must keep its amount.
      if ((await desk.expectedCash(person)) === undefined) {
        drawers[person] = whole(0, 9999);
        await openShift(till, drawers[person]);
      }
      closeSheet(till);
    }

    // Repeated entries weigh the choice: `pay` fills 3 of the 18 places, so about one step in six
    // is a payment.
    const steps: ((person: Person) => unknown)[] = [
      pay,
      pay,
      pay,
      layBy,
      tendHeld,
      tendHeld,
      changeShift,
      (person) => overBadWire(person, 'sales.hold', () => holdSale(screens[person].till)),
      (person) => setLineQuantity(screens[person].till, anyLine(screens[person]), pick([0.375, 1, 2, 7])),
      (person) => removeLine(screens[person].till, anyLine(screens[person])),
      (person) => voidSale(screens[person].till),
      (person) => setCoupon(screens[person].till, 'save'),
      async (person) => chooseCustomer(screens[person].till, draw() < 0.3 ? null : await anyCustomer()),
      (person) => {
        const { till } = screens[person];
        // `giveDiscount` takes no line key, so the line has to be selected first.
        selectLine(till, anyLine(screens[person]));
        giveDiscount(till, pick(['line', 'order']), pick(['percent', 'amount']), whole(1, 90), null);
      },
      async (person) => {
        const lines = [{ product_id: any(ids)!, quantity: whole(1, 5) }];
        const { invoice } = await shop.call('invoices.save', { customer_id: any(customers)!, lines });
        await loadQuote(screens[person].till, invoice.id);
      },
      signOutAndIn,
      takeBack,
      () => raisePrices.run(),
    ];
    const laidBy = shop.db.prepare<{ id: number; user_id: number; amount: number }>(
      'SELECT id, user_id, amount FROM layby_payments WHERE id > ? ORDER BY id',
    );
    // `TOTAL` gives 0 where `SUM` would give NULL for no rows, so the subtraction works before
    // anything has been paid back.
    const paidBack = () =>
      desk.value('SELECT TOTAL(amount) FROM layby_payments WHERE refunded_at IS NOT NULL');
    let lastPaid = 0;
    for (let step = 0; step < 250; step++) {
      const person = pick(PEOPLE);
      // After the leading 2 come the six digits of a SKU from `stockShop`, then a padded number:
      // product 3 with 450 gives 2100003004500.
      const weighed = `210000${whole(0, 7)}${String(whole(1, 9999)).padStart(5, '0')}0`;
      await scan(
        screens[person].till,
        pick([`CODE-${whole(0, 7)}`, `PACK-${whole(0, 7)}`, 'SMALL', 'LARGE', weighed]),
      );
      if (draw() < 0.1) await onTheirWay.shift()?.();
      const before = paidBack();
      // Not every step returns all its work: `removeLine` starts the question about part payments
      // without handing back its promise. Hence the wait for `busy` before any cash is counted.
      await any(steps)!(person);
      // Pay may offer to call off a lay-by that is worth less by now than was paid on it.
      await until(screens[person].till, ({ busy }) => !busy);
      // The running total covers both people, so the difference over this step is what this person
      // has just paid out, whoever took the deposit.
      drawers[person] -= paidBack() - before;
      // One whose answer got lost is asked for again, with the deposit that the customer has handed over.
      for (const { id, user_id, amount } of laidBy.all(lastPaid)) {
        // Rows come in order of id, so this ends at the newest and no payment is counted twice.
        // The cash goes to the person recorded on the payment.
        lastPaid = id;
        drawers[PEOPLE.find((one) => desk.personId(one) === user_id)!] += amount;
      }
      // Both drawers are compared after each step, so cash booked to the wrong person shows up at
      // once.
      expect([await desk.expectedCash('owner'), await desk.expectedCash('manager')]).toEqual([
        drawers.owner,
        drawers.manager,
      ]);
    }
    // The match is exact: each outcome must have happened at least once, and a late request
    // refused for any other reason fails the test.
    expect([...seen].sort()).toEqual([
      'late: errors.lan.refused',
      'paid again, not sold before',
      'sold',
      'sold before, as Pay says',
      'taken back',
    ]);
    assertConsistent(shop.db);
  },
);
