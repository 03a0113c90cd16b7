import { english } from '../../../../shared/i18n/english.ts';
import { UNDOING_STATUSES } from '../../../../shared/onlineStore/onlineStore.ts';
import { notify } from '../../notifications/notifications.ts';
import { voidSale } from '../../sales/voids.ts';
import { dayOf } from '../../settings/clock.ts';
import { nullOn } from '../api/errors.ts';
import type { StoreOrder } from '../api/types.ts';
import { linkByRemote, saveLink } from '../links.ts';
import { productBySku } from '../products/local.ts';
import { pullProduct } from '../products/reconcile.ts';
import type { StoreRun } from '../run.ts';
import { customerForOrder } from './customers.ts';
import { assertSameCurrency, type ImportedSale, importedSale, importOrder } from './importOrder.ts';
import { type MappedOrder, mapWooOrder } from './mapping.ts';

export async function pullOrder(run: StoreRun, remoteId: number, delivered?: StoreOrder): Promise<void> {
  if (run.connection.options.orders !== 'pull') return;
  await handleOrder(
    run,
    delivered?.line_items ? delivered : await run.client.get<StoreOrder>(`orders/${remoteId}`),
  );
}

/** Deals with a store order as it now stands: imports it once, voids its sale, or reports a part refund. */
export async function handleOrder(run: StoreRun, stored: StoreOrder): Promise<void> {
  const { ctx, connection } = run;
  const order = mapWooOrder(stored, run.decimals);
  const imported = importedSale(run, order.remote_id);
  if (imported) return ctx.db.transaction(() => followOrder(run, order, imported));

  const { order_statuses, import_orders_from } = connection.options;
  if (!order_statuses.some((status) => status === order.status)) return;
  if (import_orders_from && dayOf(ctx, order.created_at) < import_orders_from) return;
  assertSameCurrency(ctx, order);
  for (const { remote_product_id: id, sku } of order.lines) {
    if (id && !linkByRemote(run, 'product', id) && !productBySku(ctx, sku))
      await pullProduct(run, id).catch(nullOn(404));
  }
  const customerId = await customerForOrder(run, order);
  await run.yieldToTill();
  ctx.db.transaction(() => {
    const { sale, warnings } = importOrder(run, order, customerId);
    announceOrder(run, order, sale, warnings);
    followOrder(run, order, sale);
  });
}

const about = (order: MappedOrder, sale: ImportedSale) => ({
  entity: 'order',
  local_id: sale.id,
  remote_id: order.remote_id,
});

function announceOrder(run: StoreRun, order: MappedOrder, sale: ImportedSale, warnings: string[]): void {
  const { number } = order;
  notify(run.ctx, {
    kind: 'online.order',
    level: 'info',
    title: english('notifications.notice.online_order', { number }),
    body: english('notifications.notice.online_order_items', { count: String(order.lines.length) }),
    entity: 'sale',
    entity_id: sale.id,
    dedupe_key: `online.order:${run.connection.id}:${order.remote_id}`,
    route: `/sales/${sale.id}`,
  });
  const record = about(order, sale);
  run.log({
    ...record,
    event: 'order.imported',
    message: english('errors.stored.store_order_imported', { number, receipt: sale.receipt_no }),
  });
  for (const warning of warnings) {
    run.log({ ...record, level: 'warn', event: 'order.warning', message: `Order #${number}: ${warning}` });
  }
  run.ctx.db.afterCommit(run.salesChanged);
}

/** What an order's later changes mean for its sale. Which goods came back is for the shop to record at the counter. */
function followOrder(run: StoreRun, order: MappedOrder, sale: ImportedSale): void {
  const { number, status, refunded } = order;
  const remote_hash = `refunded:${refunded}`;
  if (UNDOING_STATUSES.includes(status)) {
    if (sale.status !== 'voided') voidImportedOrder(run, order, sale);
  } else if (
    refunded > 0 &&
    refunded < order.total &&
    linkByRemote(run, 'order', order.remote_id)?.remote_hash !== remote_hash
  ) {
    const message = `Order #${number} was part-refunded on the website. If goods came back, record the return against sale ${sale.receipt_no}.`;
    run.log({ ...about(order, sale), level: 'warn', event: 'order.partial_refund', message });
  }
  saveLink(run, 'order', sale.id, order.remote_id, {
    remote_modified_at: order.modified_at,
    ...(refunded > 0 && { remote_hash }),
  });
}

function voidImportedOrder(run: StoreRun, order: MappedOrder, sale: ImportedSale): void {
  const reason = `Order #${order.number} was ${order.status} on the website`;
  voidSale(run.ctx, { id: sale.id, reason, authorized_by: run.ctx.user?.id });
  const message = `${reason}, so its sale was voided and the stock put back`;
  run.log({ ...about(order, sale), event: 'order.voided', message });
  run.ctx.db.afterCommit(run.salesChanged);
}
