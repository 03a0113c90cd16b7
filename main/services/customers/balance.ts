import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { CREDIT_USED } from '../../db/documentSums.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { AppError } from '../../errors.ts';
import { bringBackWithDebt } from '../ledger/deletedDebts.ts';
import { moneyText } from '../settings/moneyText.ts';
import { storedCustomer } from './storedCustomer.ts';

/**
 * The only writer of what a customer owes: a positive amount raises the debt. Call it in the transaction of the sale,
 * void, return, payment or consignment that explains the change, once that is written: credit is then set off.
 */
export function changeAccountBalance(ctx: ServiceContext, customerId: number, amount: number): void {
  if (amount === 0) return;
  const { account_balance, deleted_at, is_walk_in } = storedCustomer(ctx, customerId);
  // Whoever collects the work of a customer who was deleted.
  if (is_walk_in) return;
  updateRow(ctx, 'customers', customerId, { account_balance: account_balance + amount });
  if (deleted_at) bringBackWithDebt(ctx, 'customers', [customerId]);
  setOffCredit(ctx.db, [customerId]);
}

const SET_OFF = `UPDATE sales SET credit_used = credit.used, paid_total = credit.paid + credit.used,
    balance_due = credit.due - credit.used
  FROM (${CREDIT_USED.replace('ids', '(SELECT value FROM json_each(?))')}) AS credit
  WHERE sales.id = credit.id AND sales.credit_used <> credit.used`;

/** Pays open sales with the credit on their customers' accounts. Returns whether any sale changed. */
export function setOffCredit(db: NodeSqliteDriver, customerIds?: Iterable<number>): boolean {
  const ids = customerIds
    ? [...customerIds]
    : db
        .prepare<{ id: number }>('SELECT id FROM customers')
        .all()
        .map(({ id }) => id);
  return db.prepare(SET_OFF).run(JSON.stringify(ids)).changes > 0;
}

/** Refuses a new debt that would take the customer over their credit limit. A limit of 0 is no limit. */
export function assertWithinCreditLimit(
  { db }: ServiceContext,
  customer: Pick<Tables['customers'], 'name' | 'credit_limit' | 'account_balance'>,
  amount: number,
): void {
  const { name, credit_limit: limit, account_balance: balance } = customer;
  if (limit > 0 && balance + amount > limit) {
    const free = moneyText(db, Math.max(0, limit - balance));
    const message = msg('errors.sales.sale_would_exceed_customer_name_s', { customer_name: name, free });
    throw new AppError('credit_limit', message, { limit, balance });
  }
}
