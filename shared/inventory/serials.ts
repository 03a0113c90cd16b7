import { tidyQuantity } from '../quantity.ts';

/** The form in which serial numbers are stored and compared, however they were typed or scanned. */
export function normaliseSerial(text: string): string {
  return text.replace(/\s+/g, '').toUpperCase();
}

/** Whether a numbered unit may be sold as this variant. One that was registered without a variant fits any. */
export function fitsVariant(unit: { variant_id: number | null }, variantId?: number | null): boolean {
  return !unit.variant_id || unit.variant_id === (variantId || null);
}

type SoldLine = { product_id: number; variant_id?: number | null; name: string; quantity: number };

type Numbering = {
  track_serials?: boolean | number;
  /** The numbered products in a set, as JSON. */
  numbered_parts?: string | null;
};

/**
 * Whose numbers a sold line needs, in the order in which it lists them: its own or, for a set, those of the products
 * in it. A part of a piece has none.
 */
export function numberedGoods(
  { product_id, variant_id, name, quantity }: SoldLine,
  { track_serials, numbered_parts }: Numbering,
): SoldLine[] {
  if (track_serials) return [{ product_id, variant_id, name, quantity }];
  if (!numbered_parts) return [];
  const parts = JSON.parse(numbered_parts) as SoldLine[];
  return parts
    .map((part) => ({ ...part, quantity: Math.floor(tidyQuantity(part.quantity * quantity)) }))
    .filter((part) => part.quantity > 0);
}
