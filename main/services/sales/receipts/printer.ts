import type { ServiceContext } from '../../../context.ts';
import { platform } from '../../../host/platform.ts';
import { receiptPrinter } from '../../printing/defaultRoutes.ts';
import { getSettings } from '../../settings/settings.ts';
import { paymentMethods } from '../tenders.ts';

/** Opens the cash drawer through the receipt printer when a payment calls for it. Nobody waits for the outcome. */
export async function openDrawerFor(
  ctx: ServiceContext,
  payments: readonly { payment_method_id: number }[],
): Promise<void> {
  if (!getSettings(ctx.db).pos.open_drawer_on_cash) return;
  const methods = paymentMethods(ctx);
  if (!payments.some((payment) => methods.get(payment.payment_method_id)?.opens_drawer)) return;
  const printer = receiptPrinter(ctx);
  if (!printer?.is_active) return;
  const host = platform();
  const { ok, message } = await host.openCashDrawer(printer);
  if (!ok) host.log.warn(`The cash drawer did not open through ${printer.name}: ${message}`);
}
