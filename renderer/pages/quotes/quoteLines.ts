import type { InvoiceItem } from '../../../main/services/quotes/records.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { PickedProduct } from '../../features/catalogue/index.ts';
import type { TypedAmount } from '../../kit/index.ts';

/** The variant and the note have no field in the editor, and are sent back as they came. */
export type EditedLine = Pick<InvoiceItem, 'product_id' | 'variant_id' | 'name' | 'sku' | 'note'> & {
  key: string;
  quantity: string;
  unit_price: TypedAmount;
  discount_amount: TypedAmount;
};

/** A stored discount already holds the line's percentage and its share of an order discount. */
export function storedLine(item: InvoiceItem): EditedLine {
  const { id, product_id, variant_id, name, sku, note, unit_price } = item;
  const figures = {
    quantity: String(item.quantity),
    unit_price,
    discount_amount: item.discount_amount || null,
  };
  return { key: `stored-${id}`, product_id, variant_id, name, sku, note, ...figures };
}

/** A product that is already on the quote raises the quantity of its line. */
export function withProduct(
  lines: EditedLine[],
  { product, variant, name, sku, price, quantity }: PickedProduct,
): EditedLine[] {
  const variant_id = variant?.id ?? null;
  const same = lines.find((line) => line.product_id === product.id && line.variant_id === variant_id);
  if (same) {
    const raised = String(tidyQuantity((readNumber(same.quantity) ?? 0) + quantity));
    return lines.map((line) => (line === same ? { ...line, quantity: raised } : line));
  }
  return [
    ...lines,
    {
      key: `new-${product.id}-${variant_id}`,
      product_id: product.id,
      variant_id,
      name,
      sku,
      note: null,
      quantity: String(quantity),
      unit_price: price,
      discount_amount: null,
    },
  ];
}

export function lineInput({ product_id, variant_id, note, ...typed }: EditedLine) {
  return {
    product_id,
    variant_id,
    note,
    quantity: readNumber(typed.quantity) ?? 0,
    unit_price: Number(typed.unit_price),
    discount_amount: Number(typed.discount_amount),
  };
}
