/*
 * Tests the way from a stored product to the form's draft and back to what a save sends. `draftOf`
 * and `inputOf` are run one after the other on a product whose values differ from the defaults, so
 * a field lost on the way shows up. `newDraft` is checked for what each kind of business starts
 * with.
 */
import { expect, test } from 'vitest';
import { catalogueSchemas } from '../../../main/ipc/schemas/catalogue.ts';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import { DEFAULT_SETTINGS } from '../../../shared/settings/settings.ts';
import { draftOf, inputOf, newDraft } from './productDraft.ts';

/** Nothing in it is what a new product starts with. */
const stored = {
  name: 'Orange juice',
  sku: 'SKU-7',
  barcode: '5000112637922',
  description: 'Cold pressed',
  category_id: 2,
  brand_id: 3,
  unit_id: 4,
  product_type: 'composite',
  cost_price: 800,
  selling_price: 1000,
  price_basis: 'markup',
  price_rule_kind: 'percent',
  price_rule_value: 25,
  wholesale_price: 950,
  minimum_price: 900,
  tax_rate_id: 5,
  tax_inclusive: 1,
  reorder_level: 12.5,
  track_stock: 0,
  track_batches: 1,
  track_serials: 1,
  track_expiry: 1,
  is_restricted: 1,
  is_active: 0,
  allow_price_override: 1,
  warranty_days: 30,
  prep_minutes: 4,
  generic_name: 'Juice',
  manufacturer: 'Sunny',
  supplier_id: 6,
  image_path: 'juice.webp',
  loyalty_points: 9,
  recipe: [
    {
      component_product_id: 8,
      name: 'Oranges',
      sku: null,
      cost_price: 100,
      quantity: 0.5,
      unit: 'g',
      unit_id: 11,
      unit_factor: 0.001,
      quantity_in_unit: 500,
    },
  ],
} as Partial<ProductDetail> as ProductDetail;

test('goods without tax have it in their price, once they get one, where new goods do', () => {
  // Both cases store `tax_inclusive` as 0. Without a rate the second argument decides, with a rate
  // of 20 the stored 0 does.
  const untaxed = { ...stored, tax_rate_id: null, tax_rate: null, tax_inclusive: 0 };
  expect(draftOf(untaxed, true).tax_inclusive).toBe(true);
  expect(draftOf({ ...untaxed, tax_rate: 20 }, true).tax_inclusive).toBe(false);
});

test('an edit that changes nothing sends the product back as it was, also what no field shows', () => {
  const sent = inputOf(draftOf(stored), stored);
  // Taken out because they are sent in another shape: the three rule columns as one `price_rule`,
  // the recipe as `bundle_items`.
  const { price_basis, price_rule_kind, price_rule_value, recipe, ...columns } = stored;
  // Flags are stored as 0 or 1 but sent as booleans. The pattern finds them by name; `tax_inc`
  // lets in `tax_inclusive` and keeps out `tax_rate_id`.
  const flags = Object.fromEntries(
    Object.entries(columns).filter(([name]) => /^(track|is|allow|tax_inc)/.test(name)),
  );
  // The flags are spread after the columns so that they replace the numbers. The recipe goes back
  // as 500 in its own unit, not as the 0.5 it is stored as.
  expect(sent).toMatchObject({
    ...columns,
    ...Object.fromEntries(Object.entries(flags).map(([name, flag]) => [name, flag === 1])),
    price_rule: { basis: price_basis, kind: price_rule_kind, value: price_rule_value },
    bundle_items: [{ component_product_id: 8, quantity: 500, unit_id: 11 }],
  });

  // Whatever a save learns to write, an edit must send. These stay when they are left out.
  const exceptions = ['id', 'extra_barcodes', 'custom_fields'];
  const written = Object.keys(catalogueSchemas['products.save']().shape);
  // A field sent as null still counts as sent. The exceptions must stand in the order of the
  // schema, as `toEqual` compares the order too.
  expect(written.filter((field) => !(field in sent))).toEqual(exceptions);
});

test('what a salon or a restaurant adds needs no stock to be sold, and what a shop adds is counted', () => {
  const added = (business_type: BusinessType) => newDraft({ ...DEFAULT_SETTINGS, business_type });
  expect(added('salon').product_type).toBe('service');
  expect(added('restaurant')).toMatchObject({ product_type: 'standard', track_stock: false });
  expect(added('retail')).toMatchObject({ product_type: 'standard', track_stock: true });
});

test('a price rule goes before the typed price, unless it can’t be', () => {
  const priced = (price_rule_value: number) =>
    inputOf(
      { ...draftOf({ ...stored, price_basis: 'margin', price_rule_value }), selling_price: 1234 },
      stored,
    ).selling_price;
  // A cost of 800 at a margin of 20% gives 800 / 0.8 = 1000. At 100% nothing would be left to
  // divide by, so the typed 1234 stands.
  expect(priced(20)).toBe(1000);
  expect(priced(100)).toBe(1234);
});
