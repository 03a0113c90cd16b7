import assert from 'node:assert/strict';
import { assertConsistent } from '../consistency.ts';
import type { Shop } from '../shop.ts';
import { tillOf } from '../till.ts';

/** Money taken before anything was handed over, as the documents know it. */
const DEPOSITS = {
  laundry: `SELECT TOTAL(deposit) FROM laundry_tickets WHERE status IN ('received', 'ready')`,
  repair: `SELECT TOTAL(deposit) FROM repair_jobs WHERE status NOT IN ('collected', 'cancelled')`,
  atelier: `SELECT TOTAL(paid) FROM atelier_orders WHERE status = 'open'`,
  preorders: `SELECT TOTAL(paid) FROM preorders WHERE status IN ('waiting', 'ready')`,
  laybys: 'SELECT TOTAL(amount) FROM layby_payments WHERE applied_sale_id IS NULL AND refunded_at IS NULL',
  // It stays owed to the customer.
  laybysOfVoidedSales: `SELECT TOTAL(p.amount) FROM sale_payments p JOIN sales s ON s.id = p.sale_id
    JOIN payment_methods m ON m.id = p.payment_method_id WHERE s.status = 'voided' AND m.code = 'layby'`,
};

export async function assertEverythingAgrees(shop: Shop, day: string): Promise<void> {
  const { value, ledger } = tillOf(shop);
  assertConsistent(shop.db);

  const balances = ledger();
  const balance = (code: string) => balances[code] ?? 0;
  const deposits = Object.fromEntries(Object.entries(DEPOSITS).map(([name, sql]) => [name, value(sql)]));
  const held = Object.values(deposits).reduce((sum, amount) => sum + amount, 0);
  assert.deepEqual(
    { day, deposits: -balance('2200'), customers: balance('1100'), suppliers: -balance('2000') },
    {
      day,
      deposits: held,
      customers: value('SELECT TOTAL(account_balance) FROM customers'),
      suppliers: value('SELECT TOTAL(balance) FROM suppliers'),
    },
    JSON.stringify(deposits),
  );
}
