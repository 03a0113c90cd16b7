/*
 * Exercises customer listing, history, deletion, import, export and points through `shop.call`, so
 * that a request passes the channel as in use. Before each test a new shop opens with the loyalty
 * module, and `till` is bound to that same shop, so both must be replaced together. The till
 * helper adds customers, products, shifts and sales, while the checks read back what the channels
 * answer. Where a state depends on time or on the queue, the tests go to the database directly.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['loyalty'] });
  till = tillOf(shop);
});
afterEach(() => shop.close());

const list = (query: ChannelInput<'customers.list'>) => shop.call('customers.list', query);

it('filters and sorts customers, and ages what they owe', async () => {
  const trade = await shop.call('customerGroups.save', { name: 'Trade' });
  const ada = await till.customer({ name: 'ada', customer_group_id: trade, phone: '0802' });
  const bola = await till.customer({ name: 'Bola' });
  const chi = await till.customer({ name: 'Chi', is_active: false, phone: '0801' });
  await shop.call('customers.delete', { id: await till.customer({ name: 'Deleted' }) });
  // The points return to 0 but two transactions remain, so the loyalty case below finds Chi by
  // history and not by balance.
  for (const points of [5, -5]) await shop.call('customers.adjustPoints', { customer_id: chi, points });
  // Loyalty goes off before the sales, so that the loyalty case can expect Chi alone.
  await shop.call('settings.update', { loyalty: { enabled: false } });
  await till.openShifts(['owner']);
  const tea = await till.product();
  // No payment is given, so the whole price of 1000 is owed. With the next sale of two, Bola owes
  // 3000 and Ada 1000.
  const old = await till.sell([till.line(tea)], [], { customer_id: bola });
  await till.sell([till.line(tea, 2)], [], { customer_id: bola });
  await till.sell([till.line(tea)], [], { customer_id: ada });
  // The sale moves 40 days back but falls due only yesterday, which puts it in the 31 to 60 day
  // bucket and makes it just overdue.
  const due = addDays(today(), -1);
  shop.db
    .prepare('UPDATE sales SET sale_date = ?, due_date = ? WHERE id = ?')
    .run(addDays(today(), -40), due, old.sale.id);

  // Ids stand in the order expected. Without a usable sort the newest comes first, so the SQL text
  // in `sort` changes nothing. Descending by phone still leaves Bola, who has none, at the end,
  // whereas by oldest due date Chi comes first because nothing is owed. The spaces around 080 are
  // trimmed before matching.
  const cases: [ChannelInput<'customers.list'>, number[]][] = [
    [{}, [chi, bola, ada]],
    [{ sort: 'name' }, [ada, bola, chi]],
    [{ sort: 'phone', dir: 'desc' }, [ada, chi, bola]],
    [{ sort: 'group_name', dir: 'desc' }, [ada, chi, bola]],
    [{ sort: 'oldest_due' }, [chi, bola, ada]],
    [{ sort: 'id; DROP TABLE sales' }, [chi, bola, ada]],
    [{ sort: 'name', pageSize: 2, page: 2 }, [chi]],
    [{ withBalance: true, sort: 'balance' }, [ada, bola]],
    [{ loyalty: true }, [chi]],
    [{ groupId: trade }, [ada]],
    [{ search: ' 080 ', sort: 'name' }, [ada, chi]],
  ];
  for (const [query, ids] of cases) {
    // The query is the message of the assertion, so a failure tells which case broke.
    expect(
      (await list(query)).rows.map(({ id }) => id),
      JSON.stringify(query),
    ).toEqual(ids);
  }
  expect((await list({ withBalance: true })).rows[0]).toMatchObject({
    ageing: { b0_30: 2000, b31_60: 1000, b61_90: 0, b90_plus: 0 },
    oldest_due: due,
    overdue: 1000,
  });
});

it('shows a cashier only their own sales to a customer, and deletes nobody who owes', async () => {
  await till.openShifts();
  const [id, tea] = [await till.customer(), await till.product()];
  // Paying 999 of 1000 leaves 1 owed, which is enough to refuse the deletion at the end.
  await till.sell([till.line(tea)], [till.pay('cash', 999)], { customer_id: id });
  await till.sell([till.line(tea)], [till.pay('cash', 1000)], { customer_id: id, as: 'cashier' });
  expect((await shop.call('customers.history', { id })).total).toBe(2);
  expect((await shop.call('customers.history', { id }, { as: 'cashier' })).rows).toMatchObject([
    { cashier_name: 'Chi Cashier' },
  ]);
  await expect(shop.call('customers.delete', { id })).rejects.toMatchObject({
    key: 'errors.customers.customer_still_owes_balance_cannot',
  });
});

it('keeps the walk-in customer out of what is meant for people', async () => {
  const id = till.value('SELECT id FROM customers WHERE is_walk_in');
  // Functions, not promises: each request starts only when the loop awaits it, so no rejection is
  // left without a handler.
  const requests = [
    () => shop.call('customers.delete', { id }),
    () => shop.call('customers.exportData', { id }),
    () => shop.call('customers.forget', { id, reason: 'Asked' }),
    () => shop.call('customers.adjustPoints', { customer_id: id, points: 5 }),
    () => shop.call('payments.record', { customer_id: id, amount: 1 }),
  ];
  for (const request of requests) await expect(request()).rejects.toMatchObject({ code: 'validation' });
  // Asking for an inactive walk-in customer is not refused: the name is saved and `is_active`
  // stays 1.
  await shop.call('customers.save', { id, name: 'Guest', is_active: false });
  expect(await shop.call('customers.get', { id })).toMatchObject({ name: 'Guest', is_active: 1 });
});

it('imports the good rows, reports the others, and exports them for a spreadsheet', async () => {
  const rows = [
    { name: '=Zed', phone: '+234 801', address: '1 High St, Kano' },
    { name: ' ' },
    { name: 'Twin', phone: '+234 801' },
    { name: 'x'.repeat(201) },
    { name: 'Ada' },
  ];
  // Row numbers count the heading as row 1, so the blank name at index 1 is reported as row 3.
  // Twin is refused because of a row saved earlier in the same import.
  expect(await shop.call('customers.import', { rows })).toMatchObject({
    imported: 2,
    errors: [
      { row: 3, key: 'errors.customers.customer_name_required' },
      { row: 4, params: { dup_name: '=Zed' } },
      { row: 5, key: 'errors.customers.import_value_too_long' },
    ],
  });
  await shop.call('customFields.saveDefinition', { module: 'customers', label: 'Size', field_type: 'text' });
  const ada = (await list({ search: 'Ada' })).rows[0]!;
  await shop.call('customers.save', {
    id: ada.id,
    name: 'Ada',
    credit_limit: 1250,
    custom_fields: { size: 'M' },
  });

  let file = '';
  shop.platform.saveFile = async ({ contents, suggestedName }) => {
    file = String(contents);
    return { path: suggestedName };
  };
  expect((await shop.call('customers.exportCsv', {})).rows).toBe(2);
  const since = today();
  // An apostrophe keeps `=Zed` from being read as a formula, and the comma in the address forces
  // quotes. The limit of 1250 is written as 12.50. Ada has the second code, so the refused rows
  // used up no numbers.
  expect(file.split('\n')).toEqual([
    '\uFEFFCode,Name,Phone,Email,Address,Birthday,Group,Loyalty points,Balance owed,Credit limit,Customer since,Size',
    expect.stringContaining(`CUS-00001,'=Zed,+234 801,,"1 High St, Kano",,,0,0.00,0.00,`),
    `CUS-00002,Ada,,,,,,0,0.00,12.50,${since},M`,
  ]);
});

it('never lets points fall below zero, keeps the tier when they are spent, and syncs them', async () => {
  const customer_id = await till.customer({ tier: 'vip' });
  const adjust = (points: number) =>
    shop.call('customers.adjustPoints', { customer_id, points, note: 'Why not' });
  // Adjusting works the tier out again from the points: 999 turns the given `vip` into `standard`,
  // and one more point reaches `silver`.
  expect(await adjust(999)).toMatchObject({ tier: 'standard' });
  await adjust(1);
  // 1000 - 1001 would be -1. The refusal leaves no transaction behind, as the history below shows.
  await expect(adjust(-1001)).rejects.toMatchObject({
    key: 'errors.customers.customer_does_not_enough_points',
  });
  expect(await adjust(-400)).toMatchObject({ loyalty_points: 600, lifetime_points: 1000, tier: 'silver' });
  expect((await shop.call('customers.loyalty', { id: customer_id })).map(({ points }) => points)).toEqual([
    -400, 1, 999,
  ]);
  const queued = till.value<string>(
    "SELECT payload_json FROM sync_queue WHERE entity = 'loyalty_transactions' ORDER BY id DESC",
  );
  expect(JSON.parse(queued)).toMatchObject({ points: -400 });
});
