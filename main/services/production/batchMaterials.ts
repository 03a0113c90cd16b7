import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { assertLink, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { type AddedStock, averageCost } from '../inventory/averageCost.ts';
import { batchFor } from '../inventory/batches.ts';
import { bringBackSentWith } from '../inventory/bins/sentBefore.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { goodsUuids, stockCost } from '../inventory/goods.ts';
import { postingTypedCost } from '../inventory/typedCost.ts';
import { putBack, requireMaterialToUse, takeStock } from '../materials/stock.ts';
import { checkedCost } from '../workforce/checkedCost.ts';
import { getBatch, materialsOf, openBatch } from './batches.ts';
import { unitCostOf } from './costing.ts';
import type { BatchDetail, BatchMaterial, ProductionBatch } from './records.ts';
import { assertVariantOf } from './variants.ts';

type Move = ChannelData<'production.material'>;
type Goods = Omit<Move, 'kind'>;

/** The part of a move that falls on one material row. A bill may name one material twice, so a move may have several. */
type Share = { row: BatchMaterial; quantity: number };

const COLUMN = { return: 'returned_qty', waste: 'wasted_qty' } as const;

/** Takes what is still planned from the store, at today's cost. If anything is short, it refuses. */
export function issuePlanned(
  ctx: ServiceContext,
  batch: ProductionBatch,
  workerId: number,
  before_count: BeforeCount['before_count'],
): void {
  let material_cost = batch.material_cost;
  bringBackSentWith(ctx, batch.batch_no);
  for (const [place, row] of materialsOf(ctx, batch.id).entries()) {
    const quantity = roundTo(row.planned_qty - row.used, 3);
    if (quantity <= 0) continue;
    const unit_cost = costToIssue(ctx, row);
    asSameAct(ctx, [batch.uuid, 'cut', String(place)], () =>
      takeStock(ctx, {
        ...movementOf(row),
        movement_type: 'production_issue',
        quantity,
        unit_cost,
        before_count,
        known_since: batch.created_at,
        note: english('finance.memo.cut_for', { number: batch.batch_no }),
      }),
    );
    const taken = withIssued(row, { quantity, unit_cost });
    updateRow(ctx, 'batch_materials', row.id, { ...taken, worker_id: row.worker_id ?? workerId }, false);
    material_cost += roundMoney(quantity * unit_cost);
  }
  updateRow(ctx, 'production_batches', batch.id, { material_cost: checkedCost(material_cost) });
}

/** What ran out, or is replaced by something else, stays in the store when the work begins. Once it has begun, it goes back. */
function leaveOut(ctx: ServiceContext, move: Goods): BatchDetail {
  return ctx.db.transaction(() => {
    const { batch_id, product_id, quantity } = move;
    if (openBatch(ctx, batch_id).status !== 'planned') return moveMaterial(ctx, { ...move, kind: 'return' });
    const { shares } = spread(quantity, rowsOf(ctx, move), (row) => row.planned_qty - row.used);
    for (const { row, quantity } of shares) {
      const planned_qty = tidyQuantity(row.planned_qty - quantity);
      updateRow(ctx, 'batch_materials', row.id, { planned_qty }, false);
    }
    // The material rows sync inside their batch.
    updateRow(ctx, 'production_batches', batch_id, {});
    audit(ctx, 'production.material_leave_out', 'production_batch', batch_id, null, { product_id, quantity });
    return getBatch(ctx, batch_id);
  });
}

/** Issues more material, takes leftovers back, or records waste. Waste left the store already, and stays in the cost. */
export function moveMaterial(ctx: ServiceContext, { kind, ...move }: Move): BatchDetail {
  requireUser(ctx);
  if (kind === 'leave_out') return leaveOut(ctx, move);
  const { batch_id, product_id, variant_id, worker_id, roll_id } = move;
  const quantity = tidyQuantity(move.quantity);
  if (!(quantity > 0)) throw invalid(msg('errors.atelier.enter_how_much'));
  return ctx.db.transaction(() => {
    const batch = openBatch(ctx, batch_id);
    if (batch.status === 'planned' && kind === 'waste') {
      throw invalid(msg('errors.production.nothing_been_cut_batch_yet'));
    }
    assertVariantOf(ctx, product_id, variant_id);
    if (roll_id) batchFor(ctx, roll_id, { product_id, variant_id });
    assertLink(ctx, 'users', worker_id, null, msg('errors.missing.worker'));

    const shares = kind === 'issue' ? sharesToIssue(ctx, move, quantity) : sharesHeld(ctx, move, quantity);
    let material_cost = batch.material_cost;
    for (const { row, quantity } of shares) {
      const unit_cost = kind === 'issue' ? costToIssue(ctx, row) : row.unit_cost;
      const movement = {
        ...movementOf(row),
        quantity,
        unit_cost,
        roll_id,
        before_count: move.before_count,
        note: move.note || batch.batch_no,
      };
      const counted =
        kind === 'issue'
          ? withIssued(row, { quantity, unit_cost })
          : { [COLUMN[kind]]: tidyQuantity(row[COLUMN[kind]] + quantity) };
      const offcutsOf = kind === 'waste' && worker_id ? { worker_id } : {};
      updateRow(ctx, 'batch_materials', row.id, { ...counted, ...offcutsOf }, false);
      if (kind === 'issue') {
        bringBackSentWith(ctx, batch.batch_no);
        takeStock(ctx, { ...movement, movement_type: 'production_issue' });
        material_cost += roundMoney(quantity * unit_cost);
      } else if (kind === 'return') {
        putBack(ctx, { ...movement, movement_type: 'production_return' });
        material_cost -= roundMoney(quantity * unit_cost);
      }
    }
    // Also after waste, which changes no cost: the material rows sync inside their batch.
    updateRow(ctx, 'production_batches', batch_id, { material_cost: checkedCost(material_cost) });
    audit(ctx, `production.material_${kind}`, 'production_batch', batch_id, null, { product_id, quantity });
    return getBatch(ctx, batch_id);
  });
}

/**
 * What a unit is worth in stock, so that the batch holds just what the store has lost. A part that nobody has given a cost
 * yet gets that of its own bill first.
 */
function costToIssue(ctx: ServiceContext, { product_id, variant_id, product_name }: BatchMaterial): number {
  const unit_cost = unitCostOf(ctx, product_id, variant_id);
  if (unit_cost !== stockCost(ctx, { product_id, variant_id })) {
    postingTypedCost(ctx, { product_id, name: product_name }, () =>
      updateRow(ctx, 'products', product_id, { cost_price: unit_cost }),
    );
  }
  return unit_cost;
}

/** Material that was taken at several costs comes back at their average. */
function withIssued({ issued_qty, used, unit_cost }: BatchMaterial, taken: AddedStock) {
  return {
    issued_qty: tidyQuantity(issued_qty + taken.quantity),
    unit_cost: averageCost({ quantity: used, unit_cost }, taken),
  };
}

function movementOf({ product_id, variant_id, batch_id }: BatchMaterial) {
  return { product_id, variant_id, reference_type: 'production_batch', reference_id: batch_id };
}

function rowsOf(ctx: ServiceContext, { batch_id, product_id, variant_id = null }: Goods): BatchMaterial[] {
  return materialsOf(ctx, batch_id).filter(
    (row) => row.product_id === product_id && row.variant_id === variant_id,
  );
}

/** An issue counts against what is still planned; the rest goes to the first row, or to a new, unplanned one. */
function sharesToIssue(ctx: ServiceContext, move: Goods, quantity: number): Share[] {
  const { batch_id, product_id, variant_id, worker_id } = move;
  if (rowsOf(ctx, move).length === 0) {
    requireMaterialToUse(ctx, product_id);
    const unit_cost = unitCostOf(ctx, product_id, variant_id);
    const row = { batch_id, product_id, variant_id, unit_cost, worker_id };
    // Two computers that both add a material to the batch add one row.
    const act = [uuidOf(ctx.db, 'production_batches', batch_id), 'material', ...goodsUuids(ctx.db, move)];
    asSameAct(ctx, act, () => insertRow(ctx, 'batch_materials', row, false));
  }
  const { shares, left } = spread(quantity, rowsOf(ctx, move), (row) => row.planned_qty - row.issued_qty);
  return shares
    .map((share, place) =>
      place === 0 ? { ...share, quantity: tidyQuantity(share.quantity + left) } : share,
    )
    .filter((share) => share.quantity > 0);
}

/** Only what the batch still holds can be returned or wasted. */
function sharesHeld(ctx: ServiceContext, move: Goods, quantity: number): Share[] {
  const rows = rowsOf(ctx, move);
  if (rows.length === 0) throw invalid(msg('errors.production.material_not_gone_batch'));
  const { shares, left } = spread(quantity, rows, (row) => row.used - row.wasted_qty);
  if (left > 0) {
    throw invalid(
      msg('errors.production.only_onhand_still_batch', { onHand: String(roundTo(quantity - left, 3)) }),
    );
  }
  return shares.filter((share) => share.quantity > 0);
}

/** Fills each row up to its room, in order. `left` is what found no room. */
function spread(quantity: number, rows: BatchMaterial[], room: (row: BatchMaterial) => number) {
  let left = quantity;
  const shares = rows.map((row): Share => {
    const share = Math.min(left, Math.max(0, tidyQuantity(room(row))));
    left = tidyQuantity(left - share);
    return { row, quantity: share };
  });
  return { shares, left };
}
