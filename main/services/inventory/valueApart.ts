import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { parseJson } from '../../json.ts';
import { stockCost } from './goods.ts';
import { postStockValue, type Revalued, raisesInventory, type ValueChange } from './stockValue.ts';

/**
 * Every computer posts what it does to the value of the stock. What several did apart may come to another value once all
 * of it is known: goods were sold at the old cost while somebody typed a new one, or a cost was typed on both. So each of
 * them adds up, by product, what arriving records make the stock worth beyond what was posted for it. The computer that
 * moved the goods last posts the sum, and its entry brings the sums of the others back to nothing.
 */

type Unposted = {
  value: number;
  /** Where it belongs, if not on the cost of sales. */
  kind?: keyof ValueChange;
};

const SUM = 'unposted_value:';
/** Products whose sum or cost has changed, until nothing is left to post. */
export const TO_POST = 'post_value:';
/**
 * Set once this computer has read what there was when it joined, or got it in a copy. Until then its sums mean nothing.
 */
export const HAS_READ_ALL = 'has_read_values';

export function addUnposted(db: NodeSqliteDriver, uuid: string, { value, kind }: Unposted): void {
  const write = db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)');
  const before = unpostedOf(db, uuid);
  write.run(`${SUM}${uuid}`, JSON.stringify({ value: before.value + value, kind: kind ?? before.kind }));
  write.run(`${TO_POST}${uuid}`, null);
}

function unpostedOf(db: NodeSqliteDriver, uuid: string): Unposted {
  const stored = db.prepare<{ value: string }>('SELECT value FROM sync_state WHERE key = ?');
  return (parseJson(stored.get(`${SUM}${uuid}`)?.value) ?? { value: 0 }) as Unposted;
}

/** Goods that moved elsewhere at another cost than they have here. `before` is the movement as it was known until now. */
export function addArrivedMovement(ctx: ServiceContext, moved: SqlRow, before?: SqlRow): void {
  const unposted = ({ quantity, unit_cost, product_id, variant_id, reference_type }: SqlRow) => {
    // Goods that only change their batch post nothing. Their cost here may change between the one movement and the other.
    const posted = reference_type === 'putaway' ? 0 : unit_cost;
    if (typeof quantity !== 'number' || typeof posted !== 'number') return 0;
    const cost = stockCost(ctx, { product_id: Number(product_id), variant_id: Number(variant_id) });
    return quantity * (cost - posted);
  };
  const value = unposted(moved) - (before ? unposted(before) : 0);
  if (value === 0) return;
  const product = ctx.db
    .prepare<{ uuid: string; cost_set_at: string | null }>(
      'SELECT uuid, cost_set_at FROM products WHERE id = ?',
    )
    .get(moved.product_id);
  if (!product) return;
  // Whoever typed a cost since has posted it for these goods too.
  const isRetyped = String(moved.created_at) < (product.cost_set_at ?? '');
  const kind = moved.unit_cost === 0 ? 'opening' : 'corrected';
  addUnposted(ctx.db, product.uuid, isRetyped ? { value, kind } : { value });
}

/** What another computer has posted beyond what its movements say. */
export function takeOffPosted(db: NodeSqliteDriver, posted: SqlRow, before?: SqlRow): void {
  const add = (revalued: unknown, sign: 1 | -1) => {
    if (typeof revalued !== 'string') return;
    const changes = (parseJson(revalued) ?? {}) as Revalued;
    for (const [uuid, change] of Object.entries(changes)) {
      const [kind] = Object.keys(change) as (keyof ValueChange)[];
      addUnposted(db, uuid, { value: sign * raisesInventory(change), kind });
    }
  };
  add(posted.revalued, -1);
  add(before?.revalued, 1);
}

type Goods = { id: number; name: string; on_hand: number; mover: string | null };

const GOODS = `SELECT id, name, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) AS on_hand,
    (SELECT device_id FROM stock_movements WHERE product_id = p.id ORDER BY created_at DESC, uuid DESC LIMIT 1) AS mover
  FROM products p WHERE uuid = ?`;

/** Call it once nothing more is on its way. False while another computer has to post it. */
export function postUnposted(ctx: ServiceContext, uuid: string): boolean {
  const { value, kind = 'sold' } = unpostedOf(ctx.db, uuid);
  const goods = ctx.db.prepare<Goods>(GOODS).get(uuid);
  if (!goods?.mover) return true;
  // Where computers worked apart, an average cost is rounded otherwise for each piece in stock.
  const rounding = hasReadValues(ctx.db) ? Math.abs(goods.on_hand) : 0;
  if (Math.abs(value) <= Math.max(1, rounding)) return true;
  if (!isMadeHere(ctx, goods.mover)) return false;
  const change = { [kind]: roundMoney(kind === 'sold' ? -value : value) };
  const memo = english('finance.memo.cost_changed', goods);
  // Another one that has moved them since may post the same before it hears of this.
  asSameAct(ctx, [uuid, 'value', JSON.stringify(change)], () =>
    postStockValue(ctx, change, memo, [[goods.id, change]]),
  );
  ctx.db.prepare('DELETE FROM sync_state WHERE key = ?').run(`${SUM}${uuid}`);
  return true;
}

export function hasReadValues(db: NodeSqliteDriver): boolean {
  return db.prepare('SELECT 1 FROM sync_state WHERE key = ?').get(HAS_READ_ALL) !== undefined;
}

/** What is no more than rounding, which every computer leaves as it is. */
const ROUNDING = `ABS(value ->> '$.value') <= (SELECT MAX(1, ABS(TOTAL(quantity))) FROM inventory_levels
  WHERE product_id = (SELECT id FROM products WHERE uuid = substr(key, ${SUM.length + 1})))`;

/**
 * From now on the ledger is taken to hold what the stock is worth, as after a data reset. A computer that joins keeps the
 * rounding that the others have, or their sums would never be the same.
 */
export function forgetUnposted(db: NodeSqliteDriver, { isJoining = false } = {}): void {
  db.prepare(`DELETE FROM sync_state WHERE key GLOB ? ${isJoining ? `AND NOT ${ROUNDING}` : ''}`).run(
    `${SUM}*`,
  );
  db.prepare('DELETE FROM sync_state WHERE key GLOB ?').run(`${TO_POST}*`);
  db.prepare('INSERT OR REPLACE INTO sync_state (key) VALUES (?)').run(HAS_READ_ALL);
}
