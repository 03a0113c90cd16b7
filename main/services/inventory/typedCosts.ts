import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import type { Tables } from '../../db/tables.ts';
import { reverseEntries } from '../ledger/posting.ts';
import { settleCost } from './averageCost.ts';
import { stockCost } from './goods.ts';
import { postStockValue, stockValue, TYPED_HERE } from './stockValue.ts';

/**
 * A typed cost is posted as what it makes of the stock that this computer knows. What another computer had moved or typed
 * by then arrives later. The computer where the cost that counts was typed then posts the difference, dated as that cost,
 * so that a third one, where a later cost was typed, takes it back like the rest.
 */

type Typed = { uuid: string; name: string; set_cost: number; cost_set_at: string; on_hand: number };

/** The goods whose cost that counts was typed here. */
const typedHere = (table: 'products' | 'product_variants') => `
  SELECT g.uuid, g.name, g.set_cost, g.cost_set_at, (SELECT TOTAL(quantity) FROM inventory_levels
    WHERE product_id = ${table === 'products' ? 'g.id' : 'g.product_id'}) AS on_hand FROM ${table} g
  CROSS JOIN sync_state s ON s.key = '${TYPED_HERE}' || g.uuid AND s.value = g.cost_set_at`;

const COST_OF_MOVED = `${typedHere('product_variants')} WHERE g.id = ?1 AND g.set_cost > 0
  UNION ALL ${typedHere('products')} WHERE g.id = ?2
    AND NOT EXISTS (SELECT 1 FROM product_variants WHERE id = ?1 AND cost_price > 0)`;
const COST_OF_NAMED = `${typedHere('products')} WHERE g.uuid = ?1
  UNION ALL ${typedHere('product_variants')} WHERE g.uuid = ?1`;

/**
 * Goods that had moved elsewhere before the cost was typed were valued here as if they hadn't. What was sold there
 * afterwards left at the old cost, and the rest of the stock bears the difference, if any is left and its cost was known.
 */
export function correctTypedCost(ctx: ServiceContext, moved: SqlRow): void {
  const { product_id, variant_id, movement_type, quantity, unit_cost, created_at, uuid } =
    moved as Tables['stock_movements'];
  // Goods go back to the supplier at his price, which isn't what they cost in stock.
  if (unit_cost === null || movement_type === 'supplier_return') return;
  const typed = ctx.db.prepare<Typed>(COST_OF_MOVED).get(variant_id, product_id);
  if (!typed) return;
  const post = (value: Parameters<typeof postStockValue>[1]) => {
    const heading = headingFor(ctx, typed, uuid);
    if (heading) postStockValue(ctx, value, heading.memo, heading);
  };
  if (created_at < typed.cost_set_at) {
    const value = roundMoney(quantity * (typed.set_cost - unit_cost));
    post(unit_cost === 0 ? { opening: value } : { corrected: value });
    return;
  }
  const goods = { product_id, variant_id };
  const posted = stockValue(ctx, product_id) + quantity * (unit_cost - stockCost(ctx, goods));
  settleCost(ctx.db, 'products', product_id);
  if (variant_id) settleCost(ctx.db, 'product_variants', variant_id);
  const sold = roundMoney(posted) - stockValue(ctx, product_id);
  // An average cost is rounded for each piece in stock.
  if (quantity < 0 && Math.abs(sold) > Math.abs(typed.on_hand)) post({ sold });
}

const REPLACED_COST = `SELECT uuid, reference_uuid, created_at FROM journal_entries
  WHERE id = ? AND reference_type = 'stock_value' AND reference_uuid IS NOT NULL AND NOT ${madeHere('device_id')}`;

/** A cost that was typed elsewhere, and replaced here by somebody who hadn't heard of it, never changed any stock. */
export function takeBackReplacedCost(ctx: ServiceContext, entryId: number): void {
  const entry = ctx.db
    .prepare<{ uuid: string; reference_uuid: string; created_at: string }>(REPLACED_COST)
    .get(entryId, ctx.deviceId);
  const typed = entry && ctx.db.prepare<Typed>(COST_OF_NAMED).get(entry.reference_uuid);
  if (!typed || entry.created_at >= typed.cost_set_at) return;
  const heading = headingFor(ctx, typed, entry.uuid);
  if (heading) reverseEntries(ctx, [entryId], heading);
}

/** Nothing when the correction has been posted, as by this computer before it was restored from a backup. */
function headingFor(ctx: ServiceContext, { uuid: reference_uuid, name, cost_set_at }: Typed, late: string) {
  const uuid = identityUuid('typed-cost', [reference_uuid, cost_set_at, late]);
  if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) return undefined;
  return {
    uuid,
    memo: english('finance.memo.cost_changed', { name }),
    reference_type: 'stock_value',
    reference_uuid,
    created_at: cost_set_at,
  } as const;
}
