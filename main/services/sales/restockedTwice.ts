import { isSet } from '../../../shared/catalogue/goods.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { OF_AN_ACT } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { goodsUuids, type NamedGoods } from '../inventory/goods.ts';
import { recordLateMovement } from '../inventory/lateMovement.ts';
import { type Portion, portionsBack, takenOut, withRest } from '../inventory/portions.ts';
import { getSale } from './queries.ts';
import type { SaleDetail } from './records.ts';
import { productOfLine, takenForOptions, takenForSet } from './restock.ts';
import { correctReturns, memoOf, type ReturnedTwice } from './returnCorrection.ts';

type Moved = Tables['stock_movements'] & { corrects: 0 | 1 };

/** All that the sale and its returns have moved, whichever computer did it. */
const MOVED = `SELECT *, movement_type = 'return' AND quantity < 0 AND ${OF_AN_ACT} AS corrects FROM stock_movements
  WHERE reference_type = 'sale' AND reference_id = ?1
    OR reference_type = 'sale_return' AND reference_id IN (SELECT id FROM sale_returns WHERE sale_id = ?1)
  ORDER BY created_at, uuid`;

const sumOf = (moved: readonly { quantity: number }[]) =>
  moved.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0);

/**
 * A piece can come back only once. Where two computers each put it on the shelf, one of them is taken off again, as of the
 * moment when the later one did it: whoever has counted the goods since has counted one.
 */
export function takeOffRestockedTwice(ctx: ServiceContext, sale: ReturnedTwice): void {
  const detail = getSale(ctx, sale.id);
  const elsewhere = notOnShelf(ctx, detail);
  const moved = ctx.db.prepare<Moved>(MOVED).all(sale.id);
  for (const [key, all] of Map.groupBy(moved, keyOf)) {
    const sold = -sumOf(all.filter(({ movement_type }) => movement_type === 'sale'));
    const back = all.filter(({ movement_type }) => movement_type !== 'sale');
    const corrected = -sumOf(back.filter(({ corrects }) => corrects));
    const over = tidyQuantity(sumOf(back) + (elsewhere.get(key) ?? 0) - sold);
    // Computers that knew of other returns may have taken too much off.
    const quantity = -Math.max(Math.min(over, sumOf(back)), -corrected);
    if (sold > 0 && quantity !== 0) correct(ctx, sale, all, { quantity, corrected });
  }
}

const keyOf = ({ product_id, variant_id }: NamedGoods) => `${product_id} ${variant_id ?? ''}`;

/** What is still with the customer, or came back and was not put on the shelf. */
function notOnShelf(ctx: ServiceContext, { sale, items, returns, returned_items }: SaleDetail) {
  const writtenOff = new Set(returns.filter(({ restock }) => !restock).map(({ id }) => id));
  const goods = new Map<string, number>();
  for (const item of items) {
    const lost = returned_items.filter(
      (row) => row.sale_item_id === item.id && writtenOff.has(row.return_id),
    );
    const kept = sale.status === 'voided' ? 0 : Math.max(0, item.quantity - item.returned_quantity);
    // Both computers may have written the same piece off.
    const units = Math.min(item.quantity, tidyQuantity(kept + sumOf(lost)));
    const product = productOfLine(ctx, item);
    if (!product || units === 0) continue;
    const own = isSet(product)
      ? takenForSet(ctx, sale.id, product, units)
      : [{ product_id: product.id, variant_id: item.variant_id, quantity: units }];
    for (const part of [...own, ...takenForOptions(ctx, sale.id, item, units)])
      goods.set(keyOf(part), tidyQuantity((goods.get(keyOf(part)) ?? 0) + part.quantity));
  }
  return goods;
}

type Correction = { quantity: number; corrected: number };

function correct(
  ctx: ServiceContext,
  sale: ReturnedTwice,
  moved: readonly Moved[],
  { quantity, corrected }: Correction,
): void {
  // What only went on to another batch has no cost.
  const back = moved.filter((movement) => movement.quantity > 0 && movement.unit_cost !== null);
  // A void puts all of the sale back where it was sold, and a return only what is there.
  const last = back.findLast(({ movement_type }) => movement_type === 'void') ?? back.at(-1);
  if (!last) return;
  const { product_id, variant_id, warehouse_id, unit_cost } = last;
  const movement = {
    ...{ product_id, variant_id, warehouse_id, unit_cost, note: memoOf(sale) },
    ...({ movement_type: 'return', reference_type: 'sale_return', reference_id: sale.return_id } as const),
    created_at: back.at(-1)!.created_at,
  };
  correctReturns(ctx, sale, ['restocked twice', ...goodsUuids(ctx.db, last), quantity, corrected], {
    ...{ amount: roundMoney(quantity * (unit_cost ?? 0)), from: '5000', to: '1200' },
    write() {
      for (const portion of portionsOf(moved, warehouse_id, quantity))
        recordLateMovement(ctx, { ...movement, ...portion });
    },
  });
}

/** The batches that got more back than they gave come first, then the one that was sold first. */
function portionsOf(moved: readonly Moved[], warehouse_id: number, quantity: number): Portion[] {
  const here = moved.filter((movement) => movement.warehouse_id === warehouse_id);
  const { batch_id } = here[0]!;
  if (quantity > 0) return [{ batch_id, quantity }];
  const over = [...Map.groupBy(here, (movement) => movement.batch_id)].map(([id, inBatch]) => ({
    batch_id: id,
    quantity: sumOf(inBatch),
  }));
  return takenOut(withRest(portionsBack(over, -quantity), -quantity, batch_id));
}
