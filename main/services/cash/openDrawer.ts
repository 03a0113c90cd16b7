import type { ServiceContext } from '../../context.ts';
import { may } from '../../may.ts';
import { platform } from '../../platform/platform.ts';
import { receiptPrinter } from '../printing/targets.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { getSettings } from '../settings/settings.ts';

/** The requests whose drawer was opened: a deposit is both a payment and cash that is put in. */
const opened = new WeakSet<ServiceContext>();

/** Opens the cash drawer through the receipt printer when a payment calls for it. Nobody waits for the outcome. */
export async function openDrawerFor(
  ctx: ServiceContext,
  payments: readonly { payment_method_id: number }[],
): Promise<void> {
  if (!getSettings(ctx.db).pos.open_drawer_on_cash || opened.has(ctx)) return;
  const methods = ctx.db
    .prepare<{ id: number }>('SELECT id FROM payment_methods WHERE opens_drawer = 1')
    .all();
  if (!payments.some((payment) => methods.some(({ id }) => id === payment.payment_method_id))) return;
  const printer = receiptPrinter(ctx);
  if (!printer?.is_active) return;
  opened.add(ctx);
  await openDrawer(printer);
}

/** The same for cash that goes in or out without a sale: whoever pays out a refund has to get at it. */
export async function openDrawerForCash(ctx: ServiceContext): Promise<void> {
  if (!may(ctx, 'pos.use')) return;
  const cash = ctx.db
    .prepare<{ payment_method_id: number }>(
      `SELECT id AS payment_method_id FROM payment_methods WHERE kind = 'cash' AND is_active = 1 AND deleted_at IS NULL`,
    )
    .all();
  await openDrawerFor(ctx, cash);
}

export async function openDrawer(printer: PrinterProfile): Promise<void> {
  const host = platform();
  const { ok, message } = await host.openCashDrawer(printer);
  if (!ok) host.log.warn(`The cash drawer did not open through ${printer.name}: ${message}`);
}
