import type { Tables } from '../../db/tables.ts';

/** What the catalogue's channels answer. */
export interface CatalogueAnswers {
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
