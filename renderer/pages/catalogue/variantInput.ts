import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { ProductVariant } from '../../../main/services/catalogue/records.ts';

type VariantInput = ChannelInput<'products.saveVariant'>;

/** A stored variant as a save takes it, whole: what is left out is cleared. */
export function variantInput(variant: ProductVariant): VariantInput {
  const { id, product_id, name, sku, barcode, cost_price, selling_price } = variant;
  const attributes = variant.attributes_json ? JSON.parse(variant.attributes_json) : null;
  const is_active = variant.is_active === 1;
  return { id, product_id, name, sku, barcode, cost_price, selling_price, attributes, is_active };
}
