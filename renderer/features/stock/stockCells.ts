import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { changeBy } from '../../../shared/inventory/corrections.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { StockReason } from './StockReasonField.tsx';

/** What the stock dialogs need to know of a product. */
export type StockProduct = Pick<
  ProductListRow,
  | 'id'
  | 'name'
  | 'sku'
  | 'track_stock'
  | 'track_serials'
  | 'has_variants'
  | 'stock_on_hand'
  | 'unit_abbreviation'
>;

/** Whether the quantities typed are what is there, or what comes and goes. */
export type StockMode = 'set' | 'change';

/** One product in one warehouse, with a quantity to type. */
export type StockCell = {
  key: string;
  product: StockProduct;
  /** None for the default place. */
  warehouseId: number | null;
  /** Named where several places are in play. */
  place?: string;
  /** Null while it is not known. */
  held: number | null;
};

export type TypedQuantities = ReadonlyMap<string, string>;

export type StockChange = StockCell & { quantity: number };

/** The cells whose quantity changes something, in their order. */
export function changesIn(
  cells: readonly StockCell[],
  typed: TypedQuantities,
  mode: StockMode,
): StockChange[] {
  return cells.flatMap((cell) => {
    const quantity = readNumber(typed.get(cell.key));
    if (quantity === null) return [];
    const changes = mode === 'set' ? quantity >= 0 && quantity !== cell.held : quantity !== 0;
    return changes ? [{ ...cell, quantity }] : [];
  });
}

/** Whether numbered pieces leave, so that somebody has to say which. */
export function takesSerials(
  { product, held, quantity }: StockChange,
  mode: StockMode,
  reason: StockReason,
): boolean {
  const change = changeBy({ quantity, set_to: mode === 'set', reason }, held ?? 0);
  return product.track_serials === 1 && change < 0;
}

/** Stock of a product with variants is kept for each variant. */
export function isAdjustable(product: StockProduct): boolean {
  return product.track_stock === 1 && product.has_variants === 0;
}
