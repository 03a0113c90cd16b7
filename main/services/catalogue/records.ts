import type { IN_CART } from '../../../shared/catalogue/goods.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';
import type { SavedCsv } from '../../platform/records.ts';
import type {
  ImportAnswer,
  MappedImport,
  PriceImportRow,
  PriceImportTotals,
  ProductImportRow,
  ProductImportTotals,
} from './imports/records.ts';

/** What the catalogue's channels answer. */
export interface CatalogueAnswers {
  'products.search': ProductListRow[];
  'products.list': PageResult<ProductListRow>;
  'products.get': ProductDetail;
  'products.save': ProductDetail;
  'products.delete': { ok: true };
  'products.byBarcode': BarcodeMatch | null;
  'products.options': ProductOptions;
  'products.inCart': CartGoods[];
  'products.variants': ProductVariant[];
  'products.saveVariant': ProductVariant[];
  'products.pricedOtherwise': { count: number };
  'products.setTaxInPrices': { changed: number };
  'products.untaxed': { count: number };
  'products.setDefaultTax': { changed: number };
  'products.importBulk': ImportAnswer<ProductImportRow, ProductImportTotals>;
  'products.import': MappedImport;
  'products.priceListCsv': SavedCsv;
  'products.exportCsv': SavedCsv;
  'products.importPrices': ImportAnswer<PriceImportRow, PriceImportTotals>;

  'categories.list': CategoryRow[];
  'categories.save': CategoryRow[];
  'categories.delete': CategoryRow[];
  'brands.list': BrandRow[];
  'brands.save': BrandRow[];
  'brands.delete': BrandRow[];
  'units.list': UnitRow[];
  'units.save': UnitRow[];
  'units.delete': UnitRow[];
}

type Counted = { product_count: number };
export type CategoryRow = Tables['categories'] & Counted;
export type BrandRow = Tables['brands'] & Counted;
export type UnitRow = Tables['units'] & Counted;

/** A product as lists, searches and scans return it. */
export type ProductListRow = Tables['products'] & {
  category_name: string | null;
  /** Per cent. */
  tax_rate: number | null;
  unit_abbreviation: string | null;
  unit_color: string | null;
  unit_allow_decimal: number | null;
  brand_name: string | null;
  brand_color: string | null;
  /** Of the product without a variant, in all warehouses. With `variants_on_hand` it makes the whole. */
  stock_on_hand: number;
  variants_on_hand: number;
  variant_count: number;
  /** The lowest price of a variant that has its own. */
  variants_from: number | null;
  component_count: number;
  /** The numbered products in a set, as `numberedGoods` reads them. */
  numbered_parts: string | null;
  /** Whether it stands for the price of a gym plan. */
  is_gym_plan: number;
};

export type ProductDetail = ProductListRow & {
  variants: Tables['product_variants'][];
  barcodes: Pick<Tables['product_barcodes'], 'id' | 'barcode' | 'pack_quantity'>[];
  /** Variants included. */
  stock: { warehouse_id: number; warehouse_name: string; quantity: number }[];
  recipe: RecipeComponent[];
};

/** What one unit of a bundle or composite uses of another product. */
export type RecipeComponent = {
  component_product_id: number;
  /** In the component's stock unit. */
  quantity: number;
  name: string;
  sku: string | null;
  cost_price: number;
  unit_id: number | null;
  unit_factor: number;
  unit: string | null;
  /** As it was entered. */
  quantity_in_unit: number;
};

export type ProductVariant = Tables['product_variants'] & { stock_on_hand: number };
export type ProductOptions = {
  product: ProductListRow;
  /** Only active ones. */
  variants: ProductVariant[];
  /** Quantities are in the unit that they were entered in. */
  components: { product_id: number; name: string; quantity: number; unit: string | null }[];
};

/** What the till charges and may sell now. Also of goods that are no longer on sale: they may have been promised. */
export type CartGoods = { product: CartProduct; variants: ProductVariant[] };
export type CartProduct = Pick<ProductListRow, (typeof IN_CART)[number]>;

/** What a scanned code stands for. */
export type BarcodeMatch = {
  product: ProductListRow;
  variant: ProductVariant | null;
  /** How much one scan adds. */
  pack_quantity: number;
  /** Only for a scale's label. */
  scale?: { kind: 'price' | 'weight'; price?: number; weight?: number };
};
