import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { saveBatch } from '../inventory/batches.ts';
import { addedByHand, postStockValue, stockValue } from '../inventory/stockValue.ts';
import { requireMaterial } from './materials.ts';
import type { FoundRoll, MaterialRoll } from './records.ts';

/** A roll is a product batch: its number is the batch number, and its quantity the length left. */

/** Opens stock, without a supplier bill. A roll bought on a purchase order arrives through purchasing. */
export function receiveRoll(ctx: ServiceContext, input: ChannelData<'materials.receiveRoll'>): number {
  requireUser(ctx);
  const { product_id, quantity, cost_price, supplier_id, is_bought } = input;
  const roll_no = input.roll_no.trim();
  if (!(tidyQuantity(quantity) > 0))
    throw invalid(msg('errors.materials.how_long_roll'), { field: 'quantity' });
  return ctx.db.transaction(() => {
    const { track_batches, uuid } = requireMaterial(ctx, product_id);
    if (!track_batches) throw invalid(msg('errors.materials.material_not_kept_roll'));
    const taken = ctx.db
      .prepare('SELECT 1 FROM product_batches WHERE product_id = ? AND batch_no = ? AND deleted_at IS NULL')
      .get(product_id, roll_no);
    if (taken)
      throw invalid(msg('errors.materials.there_already_roll_roll_no', { roll_no }), { field: 'roll_no' });

    // Another computer may have entered the same roll. One of another length or price only shares the number.
    return asSameAct(ctx, [uuid, 'roll', roll_no, quantity, cost_price], () => {
      const before = stockValue(ctx, product_id);
      const id = saveBatch(ctx, {
        product_id,
        batch_no: roll_no,
        quantity,
        cost_price,
        supplier_id,
        is_bought,
      });
      updateRow(ctx, 'product_batches', id, { location: input.location?.trim() || null });
      const { average } = ctx.db
        .prepare<{ average: number }>(
          `SELECT TOTAL(quantity * cost_price) / TOTAL(quantity) AS average FROM product_batches
           WHERE product_id = ? AND quantity > 0 AND deleted_at IS NULL`,
        )
        .get(product_id)!;
      // The batch was posted at the average until now.
      const posted = stockValue(ctx, product_id) - before;
      updateRow(ctx, 'products', product_id, { cost_price: roundMoney(average) });
      const worth = roundMoney(quantity * cost_price);
      // Cloth is used at the average of all rolls. What those that are used up had cost more or less shows now.
      const sold = before + worth - stockValue(ctx, product_id);
      const memo = english('finance.memo.batch_received', { number: roll_no });
      const change = { [addedByHand(input).kind]: worth - posted, sold };
      postStockValue(ctx, change, memo, [[product_id, change]]);
      return id;
    });
  });
}

/** Rolls with length left come first, the oldest first. */
export function listRolls(ctx: ServiceContext, productId: number): MaterialRoll[] {
  return ctx.db
    .prepare<MaterialRoll>(
      `SELECT b.id, b.batch_no AS roll_no, b.quantity, b.cost_price, b.location, b.created_at, s.name AS supplier_name
       FROM product_batches b LEFT JOIN suppliers s ON s.id = b.supplier_id
       WHERE b.product_id = ? AND b.deleted_at IS NULL ORDER BY b.quantity > 0 DESC, b.created_at, b.id`,
    )
    .all(productId);
}

/**
 * The roll with this number, or none where several materials have one that is in use: the list, which was searched for the
 * number, shows them all.
 */
export function findRoll(ctx: ServiceContext, code: string): FoundRoll | null {
  const rolls = ctx.db
    .prepare<FoundRoll>(
      `SELECT b.id, b.batch_no AS roll_no, b.quantity, b.location, p.id AS product_id, p.name AS product_name
       FROM products p CROSS JOIN product_batches b ON b.product_id = p.id
       WHERE p.material_kind IS NOT NULL AND b.deleted_at IS NULL AND b.batch_no = ? COLLATE NOCASE
       ORDER BY b.quantity > 0 DESC, b.id`,
    )
    .all(code.trim());
  const inUse = new Set(rolls.filter(({ quantity }) => quantity > 0).map(({ product_id }) => product_id));
  return inUse.size > 1 ? null : (rolls[0] ?? null);
}
