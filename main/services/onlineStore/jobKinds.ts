import { nullOn } from './api/errors.ts';
import type { StoreProduct } from './api/types.ts';
import { pullCustomer, pushCustomer } from './orders/customers.ts';
import { pullOrder } from './orders/orders.ts';
import { tellOtherStores } from './orders/otherStores.ts';
import { fullSync, incremental, takeOrdersBehind } from './passes.ts';
import { knowPriceTax } from './products/priceTax.ts';
import { pushProduct } from './products/push.ts';
import { pullProduct, settleProduct } from './products/reconcile.ts';
import type { WooJob } from './queue.ts';
import type { KeptSide, WooJobKind } from './records.ts';
import type { StoreRun } from './run.ts';
import { withoutSizes } from './tillMark.ts';

/** For the activity log. */
export const JOB_LABELS: Record<WooJobKind, string> = {
  full: 'Full sync',
  incremental: 'Sync',
  push_product: 'Sending a product',
  push_stock: 'Sending stock',
  pull_product: 'Taking in a product',
  pull_order: 'Taking in an order',
  pull_customer: 'Taking in a customer',
  push_customer: 'Sending a customer',
};

export async function handleJob(run: StoreRun, job: WooJob): Promise<void> {
  const { kind, local_id, remote_id } = job;
  type Payload = { keep?: KeptSide; refused?: boolean; by_variant?: boolean };
  const { keep, refused = false, by_variant = false } = (job.payload ?? {}) as Payload;
  if (job.entity === 'product') await knowPriceTax(run);
  if (keep && local_id && remote_id)
    return settleProduct({ ...run, decidedAt: job.created_at }, local_id, remote_id, keep);
  if (kind === 'full') return fullSync(run);
  if (kind === 'incremental') return incremental(run);
  // Somebody has chosen it, so that it is like one that the till made there before it had variants.
  if (by_variant && remote_id)
    await run.client.put(`products/${remote_id}`, { meta_data: [withoutSizes(true)] });
  if (local_id && (kind === 'push_product' || kind === 'push_stock'))
    return pushProduct(run, local_id, refused);
  if (local_id && kind === 'push_customer') return pushCustomer(run, local_id);
  if (!remote_id) return;
  // A late webhook may name a record that the store has deleted since.
  if (kind === 'pull_product') {
    const product = delivered(job);
    await takeOrdersBehind(run, [{ ...product, id: remote_id }]);
    await pullProduct(run, remote_id, product).catch(nullOn(404));
  }
  if (kind === 'pull_order') {
    await pullOrder(run, remote_id);
    return tellOtherStores(run);
  }
  if (kind === 'pull_customer') await pullCustomer(run, remote_id).catch(nullOn(404));
}

/** The webhook's body. By a retry the product may have changed, so it is fetched. */
function delivered({ payload, last_error }: WooJob): StoreProduct | undefined {
  return last_error === null ? ((payload ?? undefined) as StoreProduct | undefined) : undefined;
}
