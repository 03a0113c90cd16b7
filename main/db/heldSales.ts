import type { CartLine } from '../../shared/sales/cart.ts';
import type { NodeSqliteDriver } from './driver.ts';
import type { TableName } from './tables.ts';

/**
 * The lay-by payments that were neither given back nor spent on a sale, unless that was voided. After a restore, the sale
 * may still be on its way back.
 */
export const STANDING = `refunded_at IS NULL AND IFNULL(
  (SELECT sales.status = 'voided' FROM sales WHERE sales.uuid = applied_sale_uuid), applied_sale_uuid IS NULL)`;

/**
 * A parked cart that was rung up keeps its number and nothing else, since pick lists may name it. A collected lay-by keeps
 * its row: it is open again, with its money, once its sale is voided.
 */
export const OPEN_HELD_SALES = `(SELECT * FROM held_sales
  WHERE (layby = 0 AND sale_id IS NULL) OR id IN (SELECT held_sale_id FROM layby_payments WHERE ${STANDING}))`;

/** What the lines of a stored cart name by its id. After a restore they carry the `uuids` of these too. */
export const CART_LINKS = {
  product_id: 'products',
  variant_id: 'product_variants',
  batch_id: 'product_batches',
  promotion_id: 'promotions',
  staff_user_id: 'users',
  approved_by: 'users',
} as const satisfies Record<string, TableName>;

/** SQL for the lines of a stored cart with these uuids, which another database knows. */
export function cartWithUuids(schema: 'main' | 'live'): string {
  const uuids = Object.entries(CART_LINKS).map(
    ([column, table]) => `'${column}', COALESCE(line.value ->> '$.uuids.${column}',
      (SELECT uuid FROM ${schema}.${table} WHERE id = line.value ->> '${column}'))`,
  );
  return `(SELECT json_group_array(json_set(line.value, '$.uuids', json_object(${uuids})) ORDER BY line.key)
    FROM json_each(cart_json) line)`;
}

type StoredLine = CartLine & { uuids?: Partial<Record<keyof typeof CART_LINKS, string | null>> };

export function storedCart(db: NodeSqliteDriver, cartJson: string): CartLine[] {
  return (JSON.parse(cartJson) as StoredLine[]).map(({ uuids, ...line }) => {
    for (const [column, uuid] of Object.entries(uuids ?? {}) as [keyof typeof CART_LINKS, string | null][]) {
      const target = CART_LINKS[column];
      const id = uuid && db.prepare<{ id: number }>(`SELECT id FROM ${target} WHERE uuid = ?`).get(uuid)?.id;
      if (id) line[column] = id;
    }
    return line;
  });
}
