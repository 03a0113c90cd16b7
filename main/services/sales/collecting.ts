import { msg } from '../../../shared/i18n/descriptor.ts';
import { decimalText } from '../../../shared/money.ts';
import { rightToCollect } from '../../../shared/sales/collecting.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { AppError, invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { requireShift } from '../cash/drawer.ts';
import { getSettings } from '../settings/settings.ts';
import { NO_SHIFT } from './deposits.ts';
import { saleItems } from './queries.ts';

/**
 * Whoever sells at the till also takes the rest of the money for an online order or bespoke work: for that sale alone,
 * and into their own shift. Any other payment on account takes the right to manage customers' credit.
 */
export function assertMayTakePayment(
  ctx: ServiceContext,
  { sale_id, amount, payment_method_id }: ChannelData<'payments.record'>,
): void {
  if (may(ctx, 'customer.credit')) return;
  const sale = sale_id ? findRow(ctx, 'sales', sale_id) : undefined;
  const right = sale && rightToCollect(sale, saleItems(ctx, sale.id));
  if (!right || !may(ctx, right) || !may(ctx, 'pos.use') || !may(ctx, 'sale.view'))
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'customer.credit' }, 403);
  if (amount > sale.balance_due) {
    const balance = decimalText(sale.balance_due, getSettings(ctx.db).decimal_places);
    throw invalid(msg('errors.receivables.more_than_owed', { name: sale.receipt_no, balance }));
  }
  if (!payment_method_id) throw invalid(msg('errors.layby.choose_how_money_paid'));
  requireShift(ctx, NO_SHIFT);
}
