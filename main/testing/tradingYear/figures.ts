import assert from 'node:assert/strict';
import { sum } from '../../services/reports/query.ts';
import { runReport } from '../../services/reports/runReport.ts';
import { assertConsistent } from '../consistency.ts';
import type { Shop } from '../shop.ts';
import { tillOf } from '../till.ts';

/** Money taken before anything was handed over, as the documents know it. */
const DEPOSITS = {
  laundry: `SELECT TOTAL(deposit) FROM laundry_tickets WHERE status NOT IN ('collected', 'delivered', 'cancelled')`,
  repair: `SELECT TOTAL(deposit) FROM repair_jobs WHERE status NOT IN ('collected', 'cancelled')`,
  atelier: `SELECT TOTAL(paid) FROM atelier_orders WHERE status = 'open'`,
  preorders: `SELECT TOTAL(paid) FROM preorders WHERE status IN ('waiting', 'ready')`,
  laybys: 'SELECT TOTAL(amount) FROM layby_payments WHERE applied_sale_id IS NULL AND refunded_at IS NULL',
  // It stays owed to the customer.
  laybysOfVoidedSales: `SELECT TOTAL(p.amount) FROM sale_payments p JOIN sales s ON s.id = p.sale_id
    JOIN payment_methods m ON m.id = p.payment_method_id WHERE s.status = 'voided' AND m.code = 'layby'`,
};

/** Stock of products in batches that no batch holds, or the other way round. */
const LOOSE_BATCHES = `
  SELECT p.name, l.warehouse_id, l.quantity AS level, TOTAL(b.quantity) AS batches
  FROM products p JOIN inventory_levels l ON l.product_id = p.id
  LEFT JOIN product_batches b ON b.product_id = l.product_id AND b.warehouse_id = l.warehouse_id AND b.deleted_at IS NULL
    AND COALESCE(b.variant_id, 0) = COALESCE(l.variant_id, 0)
  WHERE p.track_batches = 1 GROUP BY l.rowid HAVING ABS(l.quantity - batches) > 5e-7`;

/** The ledger of one shop, from its first day to `day`, beside its documents, its stock, its drawers and its reports. */
export async function assertEverythingAgrees(shop: Shop, from: string, day: string): Promise<void> {
  const { value, ledger } = tillOf(shop);
  assertConsistent(shop.db);
  assert.deepEqual(shop.db.prepare(LOOSE_BATCHES).all(), []);

  const agree = (what: string, figures: Record<string, number>) => {
    const [first, ...others] = Object.values(figures);
    assert.ok(
      others.every((figure) => figure === first),
      `${what} on ${day}: ${JSON.stringify(figures)}`,
    );
  };
  const balances = ledger();
  const balance = (code: string) => balances[code] ?? 0;
  const report = (key: string) => runReport(shop.ctx(), key, { from, to: day, limit: 10_000 });
  const total = (key: string, column: string) => report(key).totals?.[column] ?? 0;

  const deposits = Object.entries(DEPOSITS).map(([name, sql]) => [name, value(sql)] as const);
  agree(`What customers paid in advance (${deposits.join(', ')})`, {
    ledger: 0 - balance('2200'),
    documents: deposits.reduce((held, [, amount]) => held + amount, 0),
  });
  agree('What customers owe', {
    ledger: balance('1100'),
    accounts: value('SELECT TOTAL(account_balance) FROM customers'),
  });
  agree('What suppliers are owed', {
    ledger: 0 - balance('2000'),
    accounts: value('SELECT TOTAL(balance) FROM suppliers'),
  });
  agree('Sales tax', { ledger: 0 - balance('2100'), report: total('tax_summary', 'tax_due') });

  const trial = await shop.call('accounting.trialBalance', { to: day });
  agree('The trial balance', { debits: sum(trial, 'debit'), credits: sum(trial, 'credit') });
  const profit = await shop.call('accounting.profitLoss', { from, to: day });
  const sheet = await shop.call('accounting.balanceSheet', { to: day });
  agree('The balance sheet', {
    assets: sheet.totalAssets,
    claims: sheet.totalLiabilities + sheet.totalEquity,
  });
  agree('Profit', { statement: profit.netProfit, balanceSheet: sheet.totalEquity - equityPaidIn(balance) });

  agree('Takings', {
    sales: value(`SELECT TOTAL(total) FROM sales WHERE status <> 'voided'`),
    daily: total('sales_daily', 'gross'),
    list: total('sales_list', 'total'),
    products: total('sales_by_product', 'revenue'),
    shifts: total('shift_summary', 'net'),
  });
}

function equityPaidIn(balance: (code: string) => number): number {
  return 0 - balance('3000') - balance('3100');
}
