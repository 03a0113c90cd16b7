import { roundMoney, taxOnExclusive } from '../../../../shared/money.ts';
import type { Sale, SaleItem } from '../../sales/records.ts';

type Charged = Pick<SaleItem, 'unit_price' | 'quantity' | 'discount_amount' | 'tax_amount' | 'line_total'> & {
  points_discount?: number;
};
type Totals = Pick<Sale, 'subtotal' | 'discount_total' | 'total'> & { points_discount?: number };

export type ReceiptAmounts<Item> = Subtotal & {
  /** Each with its own discount alone, and with what it cost before anything came off the whole sale. */
  items: Item[];
};

export type Subtotal = {
  subtotal: number;
  /** Whether the subtotal contains the tax. That then stands under the total, as a part of it. */
  taxIncluded: boolean;
};

/** A sale's figures as a customer can add them up. */
export function receiptAmounts<Item extends SaleItem>(
  sale: Totals,
  items: readonly Item[],
): ReceiptAmounts<Item> {
  return { items: items.map(beforeSaleDiscount), ...subtotalOf(sale, items) };
}

/** What the lines of a sale or quote come to before anything comes off, as a customer can add it up. */
export function subtotalOf(sale: Totals, items: readonly Charged[]): Subtotal {
  const { subtotal, discount_total, points_discount = 0, total } = sale;
  const taxIncluded = items.every((item) => item.tax_amount === 0 || taxInPrice(item));
  return { subtotal: taxIncluded ? total + discount_total + points_discount : subtotal, taxIncluded };
}

/** A line doesn't store whether its price contained the tax, but its total tells. */
function taxInPrice(item: Charged): boolean {
  const { unit_price, quantity, discount_amount, points_discount = 0 } = item;
  const charged = roundMoney(unit_price * quantity) - discount_amount - points_discount;
  return Math.abs(item.line_total - charged) < Math.abs(item.line_total - item.tax_amount - charged);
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
