import { english } from '../../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { isDiscountLine, OVERPAID } from '../../../../shared/sales/returns.ts';
import { updateRow } from '../../../db/rows.ts';
import { getSale } from '../../sales/queries.ts';
import type { SaleDetail, SaleItem, SaleReturn } from '../../sales/records.ts';
import type { StoreRun } from '../run.ts';
import { onlineMethodId, withTillProduct } from './importOrder.ts';
import type { MappedOrder } from './mapping.ts';
import { PAID_HERE, paidFor, takeBack, unitsLeft, unitsOn } from './refunds.ts';

/** What came back of an order before it was changed. */

type Goods = Pick<SaleItem, 'product_id' | 'variant_id' | 'name'>;

const keyOf = ({ product_id, variant_id, name }: Goods) =>
  product_id ? `${product_id} ${variant_id ?? ''}` : name;

type Units = ReadonlyMap<string, number>;

function unitsOf<T extends Goods>(goods: readonly T[], quantityOf: (one: T) => number): Units {
  const units = new Map<string, number>();
  for (const one of goods)
    units.set(keyOf(one), tidyQuantity((units.get(keyOf(one)) ?? 0) + quantityOf(one)));
  return units;
}

const unitsOrdered = (run: StoreRun, { lines }: MappedOrder): Units =>
  unitsOf(
    lines.map((line) => {
      const { product, variant_id, name, quantity } = withTillProduct(run, line);
      return { product_id: product?.id ?? null, variant_id, name, quantity };
    }),
    ({ quantity }) => quantity,
  );

/** Whether the order has just the goods that its sale has left, so that what came back was taken out of it too. */
export function hasWhatIsLeft(run: StoreRun, order: MappedOrder, saleId: number): boolean {
  const { items } = getSale(run.ctx, saleId);
  const goods = items.filter(({ note }) => !note);
  const ordered = unitsOrdered(run, { ...order, lines: order.lines.filter(({ kind }) => kind === 'item') });
  const left = unitsOf(goods, unitsLeft);
  return [...left.keys(), ...ordered.keys()].every((key) => (left.get(key) ?? 0) === (ordered.get(key) ?? 0));
}

/**
 * A return of the sale before. The order still has some of its `goods`. What was paid back for others, or of what the order costs
 * less, was `paidBeyond` the order.
 */
type EarlierReturn = SaleReturn & {
  goods: Map<string, { quantity: number; amount: number }>;
  paidBeyond: number;
};

export function earlierReturns(
  run: StoreRun,
  order: MappedOrder,
  { items, returns, returned_items }: SaleDetail,
): EarlierReturn[] {
  const ordered = unitsOrdered(run, order);
  const sold = unitsOf(items, ({ quantity }) => quantity);
  const stillOrdered = new Map(
    [...unitsOf(items, ({ returned_quantity }) => returned_quantity)].map(([key, back]) => {
      const takenOut = Math.max(0, sold.get(key)! - (ordered.get(key) ?? 0));
      return [key, Math.max(0, tidyQuantity(back - takenOut))];
    }),
  );
  return returns
    .filter((one) => !wasDeleted(run, order, one))
    .map((one) => {
      let beyond = 0;
      const goods: EarlierReturn['goods'] = new Map();
      for (const row of returned_items.filter(({ return_id }) => return_id === one.id)) {
        const item = items.find(({ id }) => id === row.sale_item_id);
        if (item?.note === OVERPAID) beyond += row.amount;
        if (!item || item.note === OVERPAID || isDiscountLine(item)) continue;
        const key = keyOf(item);
        const quantity = Math.min(row.quantity, stillOrdered.get(key)!);
        const amount = row.quantity > 0 ? Math.round((row.amount * quantity) / row.quantity) : row.amount;
        stillOrdered.set(key, tidyQuantity(stillOrdered.get(key)! - quantity));
        beyond += row.amount - amount;
        const before = goods.get(key) ?? { quantity: 0, amount: 0 };
        goods.set(key, {
          quantity: tidyQuantity(before.quantity + quantity),
          amount: before.amount + amount,
        });
      }
      return { ...one, goods, paidBeyond: Math.min(one.refund_total, beyond) };
    });
}

/** Somebody has entered the refund by mistake, and deleted it in the store. */
export const wasDeleted = (
  { ctx }: StoreRun,
  { paid_back }: MappedOrder,
  { store_refund, refund_method_id }: SaleReturn,
): boolean =>
  (store_refund ?? 0) > 0 &&
  refund_method_id === onlineMethodId(ctx) &&
  !paid_back.some(({ id }) => id === store_refund);

const paidOut = ({ payout, refund_total }: SaleReturn) => payout ?? refund_total;

/** What these returns mean for the sale that takes the place of the other one. */
export const sumsOf = (returns: readonly EarlierReturn[]) => ({
  paidBack: returns.reduce((sum, { paidBeyond }) => sum + paidBeyond, 0),
  offDebt: returns.reduce((sum, one) => sum + one.refund_total - paidOut(one), 0),
});

/**
 * The new sale has sold and been paid for these goods once more, so its returns put them back and pay them back, also where the
 * goods were lost or a till paid: the sale before says so.
 */
export function returnEarlier(run: StoreRun, saleId: number, returns: readonly EarlierReturn[]): void {
  const { ctx } = run;
  for (const one of returns) {
    const detail = getSale(ctx, saleId);
    const paid_for = new Map<number, number>();
    const items = [...one.goods].flatMap(([key, { quantity, amount }]) => {
      const same = detail.items.filter((item) => keyOf(item) === key);
      if (same[0]) paid_for.set(same[0].id, amount);
      return unitsOn(same, quantity).map((part) => ({ sale_item_id: part.item.id, quantity: part.quantity }));
    });
    const paid_back = Math.min(one.refund_total, paidFor(detail));
    if (items.length === 0 && paid_back === 0) continue;
    const { return_id } = takeBack(run, detail, ['earlier return', one.uuid], {
      ...{ items, restock: true, reason: one.reason || english('errors.stored.store_order_paid_back') },
      ...{ paid_back, paid_for, paid_out: paidOut(one) },
    });
    const isStores = one.refund_method_id === onlineMethodId(ctx);
    const store_refund = one.store_refund ?? (isStores ? null : PAID_HERE);
    updateRow(ctx, 'sale_returns', return_id, { store_refund, restock: one.restock });
  }
}
