import type { BarcodeMatch, ProductListRow } from '../../../main/services/catalogue/records.ts';
import { sameBarcodes } from '../../../shared/catalogue/barcodes.ts';
import { goodsCost, goodsName, goodsPrice } from '../../../shared/catalogue/goods.ts';
import { call } from '../../core/calls.ts';

export type PickedProduct = {
  product: ProductListRow;
  variant: BarcodeMatch['variant'];
  /** The product's name, with its variant's. */
  name: string;
  sku: string | null;
  /** What the variant sells for and costs, or else the product. */
  price: number;
  cost: number;
  /** 1, or what the scanned pack holds or the scale weighed. */
  quantity: number;
  /** Whether its code was scanned or typed, as for each piece that somebody takes up. */
  scanned?: boolean;
  /** The tax on their latest purchase, where the screen has looked it up. */
  purchase_tax?: number;
};

export function picked(
  product: ProductListRow,
  variant: PickedProduct['variant'] = null,
  quantity = 1,
): PickedProduct {
  return {
    product,
    variant,
    name: goodsName(product, variant),
    sku: variant?.sku || product.sku,
    price: goodsPrice(product, variant),
    cost: goodsCost(product, variant),
    quantity,
  };
}

/** How requests name goods. */
export const idsOf = ({ product, variant }: Pick<PickedProduct, 'product' | 'variant'>) => ({
  product_id: product.id,
  variant_id: variant?.id ?? null,
});

/** A product as it stands on lines: itself, or each of its variants. */
export async function goodsOf(productId: number): Promise<PickedProduct[]> {
  const { product, variants } = await call('products.options', { product_id: productId });
  return variants.length > 0 ? variants.map((variant) => picked(product, variant)) : [picked(product)];
}

export const looksLikeCode = (text: string) => /^\S{4,}$/.test(text) && /\d/.test(text);

export function hasCode(product: ProductListRow, code: string): boolean {
  const { barcode } = product;
  return (
    (barcode !== null && [code, ...sameBarcodes(code)].includes(barcode)) ||
    product.sku?.toLowerCase() === code.toLowerCase()
  );
}

/**
 * What a barcode or SKU stands for, or null. The till's lookup also knows variants, packs and scale labels, but only
 * answers people who may use the till.
 */
export async function productByCode(code: string, mayUseTill: boolean): Promise<PickedProduct | null> {
  const match = mayUseTill ? await call('products.byBarcode', { barcode: code }) : null;
  if (match) return picked(match.product, match.variant, match.scale?.weight ?? match.pack_quantity);
  const found = await call('products.search', { q: code, limit: 12 });
  const product = found.find((row) => hasCode(row, code));
  if (product) return picked(product);
  const isCode = (text: string | null) => text?.toLowerCase() === code.toLowerCase();
  for (const candidate of found) {
    const { barcodes } = await call('products.get', { id: candidate.id });
    const pack = barcodes.find(({ barcode }) => barcode === code);
    if (pack) return picked(candidate, null, pack.pack_quantity);
    const variants = await goodsOf(candidate.id);
    const named = variants.find(({ variant }) => variant && (isCode(variant.barcode) || isCode(variant.sku)));
    if (named) return named;
  }
  return null;
}
