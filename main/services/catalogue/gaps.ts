/** Conditions on `products p` for what its record lacks, or has wrong, so that the business's figures are off. */
export const PRODUCT_GAPS = {
  price_below_cost: 'p.selling_price > 0 AND p.selling_price < p.cost_price',
  no_cost_price: `p.product_type <> 'service' AND p.cost_price <= 0
    AND NOT (p.product_type IN ('bundle', 'composite') AND p.id IN (SELECT bundle_product_id FROM product_bundle_items))
    AND NOT (p.has_variants = 1 AND p.id NOT IN (SELECT product_id FROM product_variants
      WHERE cost_price <= 0 AND is_active = 1 AND deleted_at IS NULL))`,
  // What is weighed or cut to length has none.
  missing_barcode: `p.track_stock = 1 AND p.product_type <> 'service' AND TRIM(IFNULL(p.barcode, '')) = ''
    AND IFNULL(p.unit_id, 0) NOT IN (SELECT id FROM units WHERE allow_decimal = 1)
    AND p.id NOT IN (SELECT product_id FROM product_barcodes
      UNION ALL SELECT product_id FROM product_variants WHERE barcode <> '' AND deleted_at IS NULL)`,
} as const;
