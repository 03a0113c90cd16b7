/*
 * Works out what a customer owes at the moment of reading, and changes the due date of a sale that
 * still owes. The list of open sales is the base: a payment is spread over it, and the customer's
 * summary ages the same rows. Nothing is cached, so a caller that is about to write balances
 * should read the list inside its own transaction.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { ageBalances, oldestDue, paymentStatus } from '../../../shared/receivables/credit.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { openingDebts } from '../customers/openingDebt.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { today } from '../settings/clock.ts';
import { carrierCollects, whoCollects } from './onDelivery.ts';
import type { CustomerReceivable, OpenSale } from './records.ts';

/**
 * The customer's sales that still owe, oldest first, each with its payment status on that day. Their totals leave out
 * what came back, so that a statement adds up.
 */
export function openSales(ctx: ServiceContext, customerId: number, day = today(ctx)): OpenSale[] {
  const collects = whoCollects(ctx);
  // The stored status serves to drop voided sales and is then replaced by one worked out for the
  // day. The id settles the order of sales with the same date.
  return ctx.db
    .prepare<Omit<OpenSale, 'carrier_collects'> & Pick<Tables['sales'], 'paid_on_delivery'>>(
      `SELECT s.id, s.receipt_no, s.sale_date, s.due_date, s.paid_total + s.balance_due AS total, s.paid_total,
         s.balance_due, s.status, s.source, s.paid_on_delivery, i.id AS invoice_id, i.invoice_no
       FROM sales s LEFT JOIN invoices i ON i.sale_id = s.id
       WHERE s.customer_id = ? AND s.balance_due > 0 AND s.status <> 'voided'
       ORDER BY s.sale_date, s.id`,
    )
    .all(customerId)
    .map(({ paid_on_delivery, ...sale }) => ({
      ...sale,
      status: paymentStatus(sale, day),
      carrier_collects: carrierCollects({ paid_on_delivery }, collects),
    }));
}

/**
 * A different day shifts the statuses and the ageing but not the amounts, which are those stored
 * now.
 */
export function customerReceivable(
  ctx: ServiceContext,
  customerId: number,
  day = today(ctx),
): CustomerReceivable {
  const customer = storedCustomer(ctx, customerId);
  const open = openSales(ctx, customerId, day);
  // Someone who owed 50 and paid 70, with the rest kept as credit, stands at -20 and shows 0 here.
  const balance = Math.max(customer.account_balance, 0);
  return {
    customer_id: customerId,
    balance,
    ageing: ageBalances(open, balance, day, openingDebts(ctx, [customerId]).get(customerId)),
    oldest_due: oldestDue(open),
    open,
    reminders_opt_out: customer.reminders_opt_out === 1,
    payment_terms_days: customer.payment_terms_days,
  };
}

export function setDueDate(ctx: ServiceContext, { id, due_date }: { id: number; due_date: string }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const sale = requireRow(ctx, 'sales', id, msg('errors.missing.sale'));
    // The same test as in the list of open sales: a sale paid down to 0 has no debt left to fall
    // due.
    if (sale.balance_due <= 0 || sale.status === 'voided')
      throw invalid(msg('errors.receivables.sale_not_owing'));
    updateRow(ctx, 'sales', id, { due_date });
    // The earlier date comes from the row as read before the update.
    audit(ctx, 'sale.due_date_changed', 'sale', id, { due_date: sale.due_date }, { due_date });
  });
}
