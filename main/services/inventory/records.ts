/** What the stock channels answer. */
export interface InventoryAnswers {
  'productUnits.for': Record<number, ProductUnit[]>;
  'productUnits.table': ProductUnitsRow[];
  'productUnits.save': ProductUnit[];
}

/** A unit that a product is handled in; its factor says how many stock units one holds. */
export type ProductUnit = {
  /** Empty for the stock unit of a product that has none. */
  unit_id: number | null;
  name: string;
  abbreviation: string | null;
  factor: number;
  is_stock: boolean;
  is_purchase_default: boolean;
  is_issue_default: boolean;
  allow_decimal: boolean;
};

export type ProductUnitsRow = { product_id: number; name: string; sku: string | null; units: ProductUnit[] };
