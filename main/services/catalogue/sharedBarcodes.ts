import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import type { Tables } from '../../db/tables.ts';
import { notify } from '../notifications/notifications.ts';

const ON_SALE = 'deleted_at IS NULL AND is_active = 1';

/** SQL for whether one of the `products` was lately added with the barcode of another, or before that. */
export const SHARES_BARCODE = `(barcode <> '' AND ${ON_SALE} AND EXISTS (SELECT 1 FROM products o
  WHERE o.barcode = products.barcode AND o.id <> products.id AND o.deleted_at IS NULL AND o.is_active = 1
    AND MAX(o.created_at, products.created_at) > DATE('now', '-30 days')))`;

type Sharing = Pick<Tables['products'], 'name' | 'barcode'> & { id: number; uuid: string; device_id: string };

/**
 * Two computers may each have added goods with one barcode, under different names. A till finds only one of them by it, and
 * another till perhaps the other, at its price. Only people know whether they are the same.
 */
export function reportSharedBarcodes(ctx: ServiceContext, productIds: readonly number[]): void {
  const sharing = ctx.db.prepare<Sharing>(
    `SELECT id, uuid, name, barcode, device_id FROM products WHERE ${ON_SALE} AND barcode IN (
       SELECT barcode FROM products WHERE id IN (SELECT value FROM json_each(?)) AND ${SHARES_BARCODE})
     ORDER BY created_at, uuid`,
  );
  const products = Map.groupBy(sharing.all(JSON.stringify(productIds)), ({ barcode }) => barcode);
  for (const [first, ...others] of products.values())
    for (const { id, uuid, name, device_id } of others)
      notify(ctx, {
        kind: 'product_shares_barcode',
        title: english('notifications.notice.barcode_shared', { first: first!.name, second: name }),
        body: english('notifications.notice.barcode_shared_help'),
        level: 'warning',
        entity: 'product',
        entity_id: id,
        dedupe_key: `barcode-shared-${uuid}`,
        push: isMadeHere(ctx, device_id),
      });
}
