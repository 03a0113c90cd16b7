import { afterEach, beforeEach, expect, it } from 'vitest';
import type { CartLine } from '../../../shared/sales/cart.ts';
import { chargeAtTillPath, type TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { updateSettings } from '../settings/settings.ts';
import { depositAmount, depositBill, ensureServiceProduct, serviceLine, workSearch } from './billing.ts';
import { registerTradeProvider, type TradeWorkProvider, workUuid } from './providers.ts';
import { billWork, prepareTradeLines, reverseTradeSale, settleTrade } from './till.ts';

// This file has a process of its own because it replaces the trades' real providers.

let shop: Shop;
let prices: number[];
let calls: unknown[];

/** A trade whose every piece of work costs `prices`, has a discount of 100 and a deposit of 500. */
function trade(kind: TradeWorkKind, rest: Pick<TradeWorkProvider, 'module' | 'saleSource' | 'permission'>) {
  const work = (id: number) => ({
    kind,
    id,
    ref: `W-${id}`,
    title: '',
    customer_id: id,
    customer_name: null,
  });
  registerTradeProvider({
    kind,
    ...rest,
    open: (_, { limit }) =>
      Array.from({ length: limit }, (_, i) => ({
        ...work(i + 1),
        phone: null,
        status: 'ready',
        amount_due: 0,
        parts: [],
        at: null,
      })),
    bill(_, id, part, { amount }) {
      if (part === 'deposit') return depositBill(work(id), 1, amount, 2400);
      const source = { kind, id, part };
      const lines = prices.map((price, i) => serviceLine(1, `${id}-${i}`, 'Work', 1, price, { source }));
      return { ...work(id), source, lines, prior_discount: 100, deposit_credit: 500, due: 0, owing_after: 0 };
    },
    settle: (_, id, part, { amount }) => calls.push([kind, id, part, amount]),
    reverse: (_, id, part, { amount, by }) => calls.push([kind, id, part, amount, by]),
  });
}

beforeEach(() => {
  shop = openShop({ type: 'repair' });
  updateSettings(shop.ctx(), {
    extra_business_types: ['laundry', 'fashion_design'],
    modules: { laundry: true, atelier: true },
  });
  addRow(shop.db, 'products', { id: 1 });
  prices = [1000, 2000];
  calls = [];
  trade('atelier_order', { module: 'atelier', saleSource: 'atelier', permission: 'atelier.manage' });
  trade('repair_job', { module: 'repair', saleSource: 'repair' });
  trade('laundry_ticket', { module: 'laundry', saleSource: 'laundry' });
  trade('gym_membership', { module: 'gym', saleSource: 'gym' });
});
afterEach(() => shop.close());

const soap: CartLine = { key: 'soap', product_id: 9, name: 'Soap', quantity: 1, unit_price: 300 };
const linesOf = (kind: TradeWorkKind, id: number) =>
  billWork(shop.ctx(), { kind, id, part: 'balance' }).lines;
const refusal = (fields: object) => expect.objectContaining(fields);

it('lists the work that the person may charge, trade by trade', async () => {
  const kinds = async (query: object, as: 'owner' | 'cashier' = 'owner') =>
    (await shop.call('tradeWork.open', query, { as })).map((item) => item.kind);
  expect(await kinds({ limit: 0 })).toEqual(['laundry_ticket', 'repair_job', 'atelier_order']);
  expect(await kinds({ limit: 1 }, 'cashier')).toEqual(['laundry_ticket', 'repair_job']);
  expect(await kinds({ limit: 500, kinds: ['repair_job'] })).toHaveLength(200);
});

it.each([
  ['its module is off', 'gym_membership', 'owner'],
  ['the cashier lacks its permission', 'atelier_order', 'cashier'],
] as const)('refuses work when %s', async (_, kind, as) => {
  const source = { kind, id: 1, part: 'balance' } as const;
  const refused = { code: 'forbidden', key: 'errors.trade.not_allowed' };
  await expect(shop.call('tradeWork.bill', source, { as })).rejects.toMatchObject(refused);
  expect(() => prepareTradeLines(shop.ctx(as), [{ ...soap, source }])).toThrow(refusal(refused));
});

it('sells the fresh bill where the work’s first line stood, whatever the till made of it', () => {
  const [first, second] = linesOf('repair_job', 7).map((line) => ({ ...line, discount_percent: 100 }));
  const prepared = prepareTradeLines(shop.ctx(), [first!, soap, ...linesOf('laundry_ticket', 8), second!]);
  expect(prepared.lines).toEqual([...linesOf('repair_job', 7), soap, ...linesOf('laundry_ticket', 8)]);
  expect(prepared).toMatchObject({ customer_id: 7, source: null });

  const paid = {
    sale_id: 1,
    receipt_id: null,
    receipt_no: 'S',
    balance: 0,
    payments: [],
    authorized_by: null,
  };
  settleTrade(shop.ctx(), prepared, paid);
  expect(calls).toEqual([
    ['repair_job', 7, 'balance', 2400],
    ['laundry_ticket', 8, 'balance', 2400],
  ]);
});

it('names the trade as the sale’s source only for one piece of work alone', () => {
  const job = linesOf('repair_job', 7);
  expect(prepareTradeLines(shop.ctx(), job)).toMatchObject({ source: 'repair', source_ref_id: 7 });
  expect(prepareTradeLines(shop.ctx(), [...job, soap])).toMatchObject({ source: null, source_ref_id: null });
});

it('refuses work that changed since the till opened it', () => {
  const cart = linesOf('laundry_ticket', 3);
  prices.push(450);
  expect(() => prepareTradeLines(shop.ctx(), cart)).toThrow(
    refusal({ code: 'work_changed', details: { ref: 'W-3', expected: 3450 } }),
  );
});

it('bills a deposit for the amount in the cart', async () => {
  const { lines } = await shop.call('tradeWork.bill', {
    kind: 'repair_job',
    id: 7,
    part: 'deposit',
    amount: 900,
  });
  expect(prepareTradeLines(shop.ctx(), lines).bills).toMatchObject([
    { amount: 900, bill: { due: 900, owing_after: 1500, max_amount: 2400 } },
  ]);
});

it.each([
  [0, 0, 'nothing_owing'],
  [0.4, 100, 'deposit_amount_required'],
  [undefined, 100, 'deposit_amount_required'],
  [100.5, 100, 'deposit_more_than_owing'],
])('refuses a deposit of %s on %s owing', (amount, owing, key) => {
  expect(() => depositAmount(amount, owing, 'W-1')).toThrow(refusal({ key: `errors.trade.${key}` }));
});

/** A line of a sale made on another device, where the job has the id 999. */
function soldLine(sale_id: number, uuid: string | null, quantity: number, source_id = 999): number {
  const source = { source_kind: 'repair_job', source_id, source_part: 'balance', source_uuid: uuid };
  return addRow(shop.db, 'sale_items', { sale_id, quantity, line_total: 700, ...source });
}

it('reverses work once, with the refund that brings its last unit back', () => {
  const [sale, job] = [addRow(shop.db, 'sales'), addRow(shop.db, 'repair_jobs')];
  const uuid = workUuid(shop.ctx(), 'repair_job', job);
  const [labour, part] = [soldLine(sale, uuid, 0.8), soldLine(sale, uuid, 1)];
  const other = addRow(shop.db, 'sale_items', { sale_id: sale, quantity: 1 });
  const refund = (line: number, quantity: number) => {
    shop.db
      .prepare('UPDATE sale_items SET returned_quantity = returned_quantity + ? WHERE id = ?')
      .run(quantity, line);
    reverseTradeSale(shop.ctx(), sale, 'refund', { lines: [line] });
    return calls.length;
  };
  expect([refund(part, 1), refund(labour, 0.7), refund(labour, 0.1), refund(other, 1)]).toEqual([0, 0, 1, 1]);
  expect(calls).toEqual([['repair_job', job, 'balance', 1400, 'refund']]);
});

it('a void never takes a local job for one that has not arrived here', () => {
  const sale = addRow(shop.db, 'sales');
  const [unrelated, job] = [addRow(shop.db, 'repair_jobs'), addRow(shop.db, 'repair_jobs')];
  soldLine(sale, 'not-here', 1, unrelated);
  soldLine(sale, null, 1, job);
  reverseTradeSale(shop.ctx(), sale, 'void');
  expect(calls).toEqual([['repair_job', job, 'balance', 700, 'void']]);
});

it('creates a service product once and brings it back after a deletion', async () => {
  const ensure = () => ensureServiceProduct(shop.ctx(), 'Repair Labour', 'REPAIR-LABOUR');
  const id = ensure();
  await shop.call('products.delete', { id });
  expect(ensure()).toBe(id);
  expect(
    shop.db.prepare('SELECT is_active, deleted_at, track_stock FROM products WHERE id <> 1').all(),
  ).toEqual([{ is_active: 1, deleted_at: null, track_stock: 0 }]);
});

it('the till offers such a product only once the shop gives it a price', async () => {
  const offered = async () => (await shop.call('products.search', { q: 'labour', for_sale: true })).length;
  const id = ensureServiceProduct(shop.ctx(), 'Repair Labour', 'REPAIR-LABOUR');
  expect(await offered()).toBe(0);
  shop.db.prepare('UPDATE products SET selling_price = 500 WHERE id = ?').run(id);
  expect(await offered()).toBe(1);
});

it.each([
  [' musa ', ['manager']],
  ['ówn', ['owner']],
  ['%', []],
  [' ', ['owner', 'manager', 'cashier']],
])('searches any column for %j, literally', (search, found) => {
  const { sql, args } = workSearch(search, { names: ['full_name'], others: ['username'] });
  const rows = shop.db.prepare(`SELECT username FROM users WHERE id > 0${sql} ORDER BY id`).all(...args);
  expect(rows.map((row) => row.username)).toEqual(found);
});

it('links to the till with the work chosen', () => {
  const path = '/pos?work=laundry_ticket:12:deposit';
  expect(chargeAtTillPath('laundry_ticket', 12, 'deposit', 2500.4)).toBe(`${path}&amount=2500`);
  expect(chargeAtTillPath('laundry_ticket', 12, 'deposit', 0)).toBe(path);
});
