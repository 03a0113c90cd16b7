import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { isOpenLink } from '../../db/openLinks.ts';
import { markForSync } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { goodsUuids } from '../inventory/goods.ts';
import { recordLateMovement } from '../inventory/lateMovement.ts';
import { type Portion, portionsBack } from '../inventory/portions.ts';
import { releaseSerials } from '../inventory/serials.ts';
import type { Sale, SaleItem } from './records.ts';
import { restockReturnedLine } from './restock.ts';

/**
 * A sale may be here before its goods, or before what it moved. Whoever voids it or takes it back then can't put
 * everything on the shelf, so that follows when the rest has arrived.
 */

/** What a voided sale took, less what its void has put back: below 0 where another computer did that too. */
const notPutBack = (
  sale: string,
) => `SELECT product_id, variant_id, warehouse_id, ROUND(-SUM(quantity), 6) AS missing,
    SUM(quantity * unit_cost) / SUM(quantity) AS unit_cost,
    json_group_array(json_object('batch_id', batch_id, 'quantity', -quantity)) AS portions
  FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ${sale} AND movement_type IN ('sale', 'void')
  GROUP BY product_id, variant_id, warehouse_id HAVING missing <> 0 AND TOTAL(movement_type = 'sale') > 0`;

/** SQL for whether the size that one of the `sale_items` names is still on its way. */
export const AWAITS_VARIANT = isOpenLink('sale_items', 'variant_id');

/** Without its size, a returned line would go on the wrong shelf. */
export const awaitsVariant = ({ db }: ServiceContext, { id }: SaleItem) =>
  db.prepare(`SELECT 1 FROM sale_items WHERE id = ? AND ${AWAITS_VARIANT}`).get(id) !== undefined;

/** The returned lines whose goods had not arrived. */
const notRestocked = (sale: string) => `
  SELECT sale_items.*, b.id AS returned_id, b.quantity AS returned, r.id AS return_id, r.return_no
  FROM sale_returns r JOIN sale_return_items b ON b.return_id = r.id AND b.product_id IS NULL
  JOIN sale_items ON sale_items.id = b.sale_item_id AND sale_items.product_id IS NOT NULL
  WHERE r.sale_id = ${sale} AND r.restock = 1 AND NOT ${AWAITS_VARIANT}`;

/** SQL for whether goods of one of the `sales` may still have to come back. */
export const LACKS_GOODS_BACK = `(status = 'voided' AND EXISTS (${notPutBack('sales.id')})
  OR EXISTS (${notRestocked('sales.id')}))`;

type NotPutBack = {
  product_id: number;
  variant_id: number | null;
  warehouse_id: number;
  missing: number;
  unit_cost: number;
  portions: string;
};
type NotRestocked = SaleItem & {
  returned_id: number;
  returned: number;
  return_id: number;
  return_no: string;
};

/** The computer that voided the sale or took it back knows what it lacked. */
export function bringLateGoodsBack(ctx: ServiceContext, saleIds: readonly number[]): void {
  const sales = ctx.db
    .prepare<Sale>(`SELECT * FROM sales WHERE id IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(saleIds));
  for (const sale of sales) {
    if (sale.status === 'voided') putRestBack(ctx, sale);
    const returned = ctx.db
      .prepare<NotRestocked>(`${notRestocked('?')} AND ${madeHere('r.device_id')}`)
      .all(sale.id, ctx.deviceId);
    for (const { returned_id, returned: quantity, return_id, return_no, ...item } of returned) {
      ctx.db
        .prepare('UPDATE sale_return_items SET product_id = ? WHERE id = ?')
        .run(item.product_id, returned_id);
      markForSync(ctx, 'sale_returns', return_id);
      restockReturnedLine(ctx, sale, item, { quantity }, { id: return_id, return_no });
    }
  }
}

function putRestBack(ctx: ServiceContext, sale: Sale): void {
  const voidedHere = ctx.db.prepare(
    `SELECT 1 FROM journal_entries WHERE reference_type = 'sale_reversal' AND reference_id = ? AND ${madeHere('device_id')}`,
  );
  if (!voidedHere.get(sale.id, ctx.deviceId)) return;
  releaseSerials(ctx, sale.id);
  for (const { missing, portions, ...goods } of ctx.db.prepare<NotPutBack>(notPutBack('?')).all(sale.id)) {
    const byBatch = Map.groupBy(JSON.parse(portions) as Portion[], ({ batch_id }) => batch_id);
    const sign = Math.sign(missing);
    const left = [...byBatch].map(([batch_id, moved]) => ({
      batch_id,
      quantity: sign * moved.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0),
    }));
    const found = [sale.uuid, 'void', ...goodsUuids(ctx.db, goods), missing];
    asSameAct(ctx, found, () => {
      for (const { batch_id, quantity } of portionsBack(left, sign * missing))
        recordLateMovement(ctx, {
          ...{ ...goods, batch_id, quantity: sign * quantity },
          ...{ movement_type: 'void', reference_type: 'sale', reference_id: sale.id },
          note: english('finance.memo.void', { number: sale.receipt_no }),
          created_at: sale.voided_at!,
        });
    });
  }
}
