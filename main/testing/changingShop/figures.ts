/*
 * Compares what the shop reports with the books that the trading steps keep. A mismatch goes to
 * trading.say and the checks carry on, so one run can show several. checkAll looks at the present
 * state, checkClosedShifts works out finished shifts again, and checkDays rebuilds the summary of
 * each day from the first to the current one. The books themselves are only read here.
 */
import { addDays } from '../../../shared/days.ts';
import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import type { CashShift } from '../../services/cash/records.ts';
import { drawerFigures } from '../../services/cash/report.ts';
import { buildEndOfDay } from '../../services/endOfDay/summary.ts';
import type { ChangingShop } from '../changingShop.ts';

/** Channels that need one right and change nothing. */
const PROBES = [
  ['users.list', 'users.manage'],
  ['settings.listNumbering', 'settings.manage'],
  ['backup.list', 'backup.manage'],
  ['settings.listPrinters', 'pos.use'],
  ['sales.heldList', 'sale.create'],
] as const;

export async function checkAll(trading: ChangingShop) {
  const { books, till } = trading;
  for (const [name, quantity] of Object.entries(books.shelves)) {
    // Articles without a variant use 0 to meet the COALESCE in the query, as a NULL column would
    // never equal a parameter.
    const { id, variant = 0 } = books.articles[name]!;
    // TOTAL gives 0 where there are no rows, while SUM would give NULL. Rounding to six places
    // drops the float remainders of weighed goods, which the exact comparison below would report.
    const stock = till.value(
      'SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = ? AND COALESCE(variant_id, 0) = ?',
      id,
      variant,
    );
    if (stock !== quantity) trading.say(`Stock of ${name} is ${stock}, not ${quantity}`);
  }
  for (const [as, amount] of Object.entries(books.drawers)) {
    const id = trading.shiftOf(as);
    const { expectedCash } = await trading.call('owner', 'cash.shiftReport', { id });
    if (expectedCash !== amount) trading.say(`Drawer of ${as} holds ${expectedCash}, not ${amount}`);
  }
  for (const [id, owed] of Object.entries(books.owed)) {
    // Object.entries turns the ids into strings, so they are made numbers again for the query.
    const balance = till.value('SELECT account_balance FROM customers WHERE id = ?', Number(id));
    if (balance !== owed) trading.say(`Customer ${id} owes ${balance}, not ${owed}`);
  }
  // There is no WHERE, so this relies on the shop having a single supplier.
  const bills = till.value('SELECT balance FROM suppliers');
  if (bills !== books.bills) trading.say(`The supplier is owed ${bills}, not ${books.bills}`);
  for (const [id, points] of Object.entries(books.points))
    if (trading.pointsOf(Number(id)) !== points)
      trading.say(`Customer ${id} has ${trading.pointsOf(Number(id))} points, not ${points}`);
  for (const { code, balance } of books.cards) {
    const left = till.value('SELECT balance FROM gift_cards WHERE code = ?', code);
    if (left !== balance) trading.say(`Card ${code} holds ${left}, not ${balance}`);
  }
  // The ledger has the opposite sign to the books: -450 there matches 450 of tax here. A missing
  // entry counts as 0.
  const tax = 0 - (till.ledger()[2100] ?? 0);
  if (tax !== books.tax) trading.say(`Tax is ${tax}, not ${books.tax}`);
  const person = trading.any(trading.people)!;
  for (const [channel, right] of PROBES) {
    // Only a forbidden answer becomes false. Any other error keeps its code, which equals neither
    // true nor false and is therefore reported instead of passing for a missing right.
    const may = await trading.call(person.username, channel).then(
      () => true,
      (error) => (error.code === 'forbidden' ? false : error.code),
    );
    if (may !== trading.may(person, right))
      trading.say(`${person.username} (${person.roles}) may ${channel}: ${may}`);
  }
}

/** What was counted when a shift was closed, whatever came back or was voided since. */
export function checkClosedShifts(trading: ChangingShop) {
  const ctx = trading.shop.ctx();
  for (const shift of ctx.db.prepare<CashShift>(`SELECT * FROM cash_shifts WHERE status = 'closed'`).all()) {
    // Worked out afresh from the shift, then held against the figure stored in its row.
    const { expectedCash } = drawerFigures(ctx, shift);
    if (expectedCash !== shift.expected_cash)
      trading.say(`Closed shift ${shift.id} expects ${expectedCash}, and did ${shift.expected_cash}`);
  }
}

/** The summary of each day so far. What is voided later is no longer sold on its day. */
export function checkDays(trading: ChangingShop) {
  const { from, shop, books } = trading;
  // Days are strings like 2026-01-31, whose alphabetical order is also their order in time, so
  // they can be compared directly.
  for (let day = from; day <= trading.day; day = addDays(day, 1)) {
    const moment = { at: new Date(), syncs: false };
    const { summary, returns, checks } = buildEndOfDay(shop.ctx(), eodConfig({}), day, moment);
    for (const [figure, shown] of [
      ['net', summary.net],
      ['on account', summary.collected_on_account],
      ['returned', returns.total],
      ['voided_total', returns.voided_total],
    ] as const) {
      // The key is the day and the figure, such as "2026-01-31 net". Where nothing was booked
      // there is no key, and the summary has to show 0.
      const expected = books.days[`${day} ${figure}`] ?? 0;
      if (shown !== expected) trading.say(`The end of ${day} shows ${figure} ${shown}, not ${expected}`);
    }
    // Checks with a status other than error are let through without a word.
    for (const check of checks)
      if (check.status === 'error') trading.say(`The end of ${day}: ${JSON.stringify(check)}`);
  }
}
