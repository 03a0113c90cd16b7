import type { ProductListRow } from '../../../../main/services/catalogue/records.ts';
import type { TillSettings } from '../../../../shared/settings/till.ts';
import { isCombo } from '../sale/lines.ts';

export type TileSize = TillSettings['tile_size'];

export const TILE_TARGET = { small: 6, medium: 5, large: 4 } as const;
const TILE_MIN = { small: 104, medium: 118, large: 150 } as const;
const TILE_MAX = { small: 240, medium: 300, large: 380 } as const;
const TILE_GAP = 12;
export const GRID_PADDING = 6;
const NARROW_BELOW = 150;
const USUAL_REORDER_LEVEL = 10;

/** The size's target, more where tiles would grow too wide, and fewer where they would get too narrow. */
export function tileColumns(width: number, size: TileSize = 'medium', gap = TILE_GAP): number {
  if (!Number.isFinite(width) || width <= 0) return 1;
  const most = Math.floor((width + gap) / (TILE_MIN[size] + gap));
  const wanted = Math.max(TILE_TARGET[size], Math.ceil((width + gap) / (TILE_MAX[size] + gap)));
  return Math.max(1, Math.min(most, wanted));
}

export function tileIsNarrow(width: number, columns: number, gap = TILE_GAP): boolean {
  return (width - gap * (columns - 1)) / columns < NARROW_BELOW;
}

/** "elsewhere": the stock is that of the product's variants or parts, and its own level of 0 must not block it. */
export function stockState(product: ProductListRow): 'untracked' | 'elsewhere' | 'out' | 'low' | 'enough' {
  if (isCombo(product)) return 'elsewhere';
  if (!product.track_stock) return 'untracked';
  if (product.variant_count > 0) return 'elsewhere';
  if (product.stock_on_hand <= 0) return 'out';
  return product.stock_on_hand <= (product.reorder_level ?? USUAL_REORDER_LEVEL) ? 'low' : 'enough';
}
