import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import { usualProduct } from '../../../shared/business/resolution.ts';
import { isSet } from '../../../shared/catalogue/goods.ts';
import {
  type PriceRule,
  priceAfterEdit,
  priceRuleOf,
  priceRuleProblem,
} from '../../../shared/catalogue/priceRules.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { UnitRow } from '../../features/stock/index.ts';
import type { TypedAmount } from '../../kit/index.ts';
import type { TypedGroupPrices } from './GroupPriceEditor.tsx';
import { lineFromSaved, type RecipeLine, recipeCost } from './recipeLines.ts';

type ProductInput = ChannelInput<'products.save'>;

/** A product as its form holds it. Numbers are the texts that were typed. */
export type ProductDraft = {
  name: string;
  sku: string;
  barcode: string;
  description: string;
  generic_name: string;
  manufacturer: string;
  product_type: NonNullable<ProductInput['product_type']>;
  category_id: number | null;
  /** A category that is made with the product, when none is chosen. */
  category_name: string;
  brand_id: number | null;
  supplier_id: number | null;
  unit_id: number | null;
  tax_rate_id: number | null;
  image_path: string | null;
  cost_price: TypedAmount;
  selling_price: TypedAmount;
  price_rule: PriceRule | null;
  wholesale_price: TypedAmount;
  minimum_price: TypedAmount;
  tax_inclusive: boolean;
  allow_price_override: boolean;
  is_active: boolean;
  is_restricted: boolean;
  track_stock: boolean;
  track_batches: boolean;
  track_expiry: boolean;
  track_serials: boolean;
  reorder_level: string;
  warranty_days: string;
  prep_minutes: string;
  opening_stock: string;
  opening_warehouse_id: number | null;
  /** Whether its first stock is new, and was paid as an expense. */
  is_bought: boolean | null;
  /** What a bundle or a recipe is made of. */
  recipe: readonly RecipeLine[];
  /** The units beside the stock unit; null while nobody touched them. */
  units: readonly UnitRow[] | null;
  /** The only outlets that sell it, none for all; null while nobody touched them. */
  outlets: readonly number[] | null;
  /** Null until one is typed. */
  group_prices: TypedGroupPrices | null;
};

type ProductDefaults = Pick<AppSettings, 'business_type' | 'default_tax_rate_id' | 'tax_inclusive_pricing'>;

export function newDraft(settings: ProductDefaults, countsStock = true): ProductDraft {
  const { business_type, default_tax_rate_id, tax_inclusive_pricing } = settings;
  const usual = usualProduct(business_type);
  return {
    name: '',
    sku: '',
    barcode: '',
    description: '',
    generic_name: '',
    manufacturer: '',
    ...usual,
    track_stock: countsStock && usual.track_stock,
    category_id: null,
    category_name: '',
    brand_id: null,
    supplier_id: null,
    unit_id: null,
    tax_rate_id: default_tax_rate_id,
    image_path: null,
    cost_price: null,
    selling_price: null,
    price_rule: null,
    wholesale_price: null,
    minimum_price: null,
    tax_inclusive: tax_inclusive_pricing,
    allow_price_override: false,
    is_active: true,
    is_restricted: false,
    track_batches: false,
    track_expiry: false,
    track_serials: false,
    reorder_level: '',
    warranty_days: '',
    prep_minutes: '',
    opening_stock: '',
    opening_warehouse_id: null,
    is_bought: null,
    recipe: [],
    units: null,
    outlets: null,
    group_prices: null,
  };
}

/** Goods without tax, once they get one, have it in their price if new goods do. */
export function draftOf(product: ProductDetail, taxInNewPrices = product.tax_inclusive === 1): ProductDraft {
  return {
    name: product.name,
    sku: product.sku ?? '',
    barcode: product.barcode ?? '',
    description: product.description ?? '',
    generic_name: product.generic_name ?? '',
    manufacturer: product.manufacturer ?? '',
    product_type: product.product_type as ProductDraft['product_type'],
    category_id: product.category_id,
    category_name: '',
    brand_id: product.brand_id,
    supplier_id: product.supplier_id,
    unit_id: product.unit_id,
    tax_rate_id: product.tax_rate_id,
    image_path: product.image_path,
    cost_price: product.cost_price,
    selling_price: product.selling_price,
    price_rule: priceRuleOf(product),
    wholesale_price: product.wholesale_price,
    minimum_price: product.minimum_price,
    tax_inclusive: product.tax_rate ? product.tax_inclusive === 1 : taxInNewPrices,
    allow_price_override: product.allow_price_override === 1,
    is_active: product.is_active === 1,
    is_restricted: product.is_restricted === 1,
    track_stock: product.track_stock === 1,
    track_batches: product.track_batches === 1,
    track_expiry: product.track_expiry === 1,
    track_serials: product.track_serials === 1,
    reorder_level: typed(product.reorder_level),
    warranty_days: typed(product.warranty_days),
    prep_minutes: typed(product.prep_minutes),
    opening_stock: '',
    opening_warehouse_id: null,
    is_bought: null,
    recipe: product.recipe.map(lineFromSaved),
    units: null,
    outlets: null,
    group_prices: null,
  };
}

/** A product that is made of others costs what they cost now, whatever was stored with it. */
export function costOf(draft: Pick<ProductDraft, 'product_type' | 'recipe' | 'cost_price'>): number {
  if (isSet(draft) && draft.recipe.length > 0) return recipeCost(draft.recipe);
  return amount(draft.cost_price) ?? 0;
}

/** What the product will sell at: as typed, or by its rule. */
export function priceOf(draft: ProductDraft, product: ProductDetail | null): TypedAmount {
  const { price_rule } = draft;
  if (!price_rule || priceRuleProblem(price_rule)) return draft.selling_price;
  const edited = {
    cost_price: amount(draft.cost_price) ?? 0,
    selling_price: amount(draft.selling_price) ?? 0,
    minimum_price: amount(draft.minimum_price),
    price_rule,
  };
  return priceAfterEdit(edited, product && { ...product, price_rule: priceRuleOf(product) });
}

/** Whether there is no stock yet that is counted, so that an opening stock can be given. Variants have their own. */
export function beginsCount(product: ProductDetail | null): boolean {
  return !product || (!product.track_stock && !product.has_variants);
}

/** What a save sends, but for the id. It writes the whole record, so an edit sends back what no field shows, too. */
export function inputOf(draft: ProductDraft, product: ProductDetail | null): ProductInput {
  const {
    opening_stock,
    opening_warehouse_id,
    is_bought,
    recipe,
    units: _,
    outlets: __,
    group_prices: ___,
    ...fields
  } = draft;
  return {
    ...(product && { loyalty_points: product.loyalty_points }),
    ...fields,
    name: draft.name.trim(),
    sku: draft.sku.trim() || null,
    barcode: draft.barcode.trim() || null,
    category_name: draft.category_name.trim() || null,
    description: draft.description || null,
    generic_name: draft.generic_name || null,
    manufacturer: draft.manufacturer || null,
    cost_price: amount(draft.cost_price) ?? 0,
    selling_price: amount(priceOf(draft, product)) ?? 0,
    wholesale_price: amount(draft.wholesale_price),
    minimum_price: amount(draft.minimum_price),
    reorder_level: figure(draft.reorder_level),
    warranty_days: Math.round(figure(draft.warranty_days)),
    prep_minutes: Math.round(figure(draft.prep_minutes)) || null,
    ...(isSet(draft) && {
      bundle_items: recipe.map(({ component_product_id, quantity, unit_id }) => ({
        component_product_id,
        quantity: figure(quantity),
        unit_id,
      })),
    }),
    ...(beginsCount(product) && { opening_stock: figure(opening_stock), opening_warehouse_id, is_bought }),
  };
}

function typed(value: number | null): string {
  return value ? String(value) : '';
}

function amount(value: TypedAmount): number | null {
  return typeof value === 'number' ? value : null;
}

function figure(text: string): number {
  return readNumber(text) ?? 0;
}
