import { taxOnExclusive } from '../../../../shared/money.ts';
import { type Subtotal, subtotalOf, taxInPrice } from '../../../../shared/sales/subtotal.ts';
import type { Sale, SaleItem } from '../../sales/records.ts';

export type ReceiptAmounts<Item> = Subtotal & {
  /** Each with its own discount alone, and with what it cost before anything came off the whole sale. */
  items: Item[];
};

/** A sale's figures as a customer can add them up. */
export function receiptAmounts<Item extends SaleItem>(
  sale: Pick<Sale, 'discount_total' | 'tax_total' | 'total'> & { points_discount?: number },
  items: readonly Item[],
): ReceiptAmounts<Item> {
  return { items: items.map(beforeSaleDiscount), ...subtotalOf(sale, items) };
}

function beforeSaleDiscount<Item extends SaleItem>(item: Item): Item {
  const { own_discount, discount_amount, points_discount, tax_amount, tax_rate, line_total } = item;
  const share = discount_amount - own_discount + points_discount;
  if (share === 0) return item;
  const taxAdded = tax_amount !== 0 && !taxInPrice(item);
  const price = line_total + share - (taxAdded ? tax_amount : 0);
  return {
    ...item,
    discount_amount: own_discount,
    line_total: taxAdded ? price + taxOnExclusive(price, tax_rate) : price,
  };
}
