import { roundMoney, taxOnExclusive } from '../../../../shared/money.ts';
import type { ReceiptContext, ReceiptItem } from '../../sales/records.ts';

export type ReceiptAmounts = {
  /** Each with its own discount alone, and with what it cost before anything came off the whole sale. */
  items: ReceiptItem[];
  subtotal: number;
  /** Whether the subtotal contains the tax. That then stands under the total, as a part of it. */
  taxIncluded: boolean;
};

/** A sale's figures as a customer can add them up. */
export function receiptAmounts({ sale, items }: Pick<ReceiptContext, 'sale' | 'items'>): ReceiptAmounts {
  const taxIncluded = items.every((item) => item.tax_amount === 0 || taxInPrice(item));
  return {
    items: items.map(beforeSaleDiscount),
    subtotal: taxIncluded ? sale.total + sale.discount_total + sale.points_discount : sale.subtotal,
    taxIncluded,
  };
}

/** A line doesn't store whether its price contained the tax, but its total tells. */
function taxInPrice(item: ReceiptItem): boolean {
  const charged = roundMoney(item.unit_price * item.quantity) - item.discount_amount - item.points_discount;
  return Math.abs(item.line_total - charged) < Math.abs(item.line_total - item.tax_amount - charged);
}

function beforeSaleDiscount(item: ReceiptItem): ReceiptItem {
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
