/*
 * Describes the filters of two stock views, levels and movements, and gives each a constant that
 * narrows nothing: the search is empty, and the other fields are null or 'all'.
 */
import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';

export type LevelFilter = {
  search: string;
  /** None for all places. */
  warehouseId: number | null;
  stock: 'all' | 'low' | 'out';
};

export const ALL_LEVELS: LevelFilter = { search: '', warehouseId: null, stock: 'all' };

export type MovementFilter = {
  search: string;
  type: StockMovementType | null;
  warehouseId: number | null;
  userId: number | null;
  /** Days, both included. */
  from: string | null;
  to: string | null;
};

export const ALL_MOVEMENTS: MovementFilter = {
  search: '',
  type: null,
  warehouseId: null,
  userId: null,
  from: null,
  to: null,
};
