/** A part leaves stock, and its cost is posted, when it is fitted. The bill at the till does neither. */

import { setProblem } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { madeHere } from '../../db/madeHere.ts';
import { findRow, insertRow, markForSync, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { memberPriceWithTax } from '../customers/groupPrices.ts';
import { takeOffBackTwice } from '../inventory/backTwice.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { assertWholeUnits, requireGoods, stockCost } from '../inventory/goods.ts';
import type { StockMovementRequest } from '../inventory/movements.ts';
import { placeToWorkFrom } from '../inventory/placeToTakeFrom.ts';
import { moveStock, stillOutOfBatches } from '../inventory/portions.ts';
import type { SoldSerial } from '../inventory/records.ts';
import { handOverSerials, isInStock, serialsOf, takeSerials, unfitSerials } from '../inventory/serials.ts';
import { postStockValue } from '../inventory/stockValue.ts';
import { postJournal } from '../ledger/posting.ts';
import { mayOversell } from '../settings/modules.ts';
import { requirePriceRight } from '../users/priceRights.ts';
import { getJob, recalcJob, requireOpenJob } from './jobs.ts';
import type { JobDetail, RepairPart } from './records.ts';

const NO_PART = msg('errors.missing.part');

export function addPart(ctx: ServiceContext, input: ChannelData<'repair.addPart'>): JobDetail {
  const { job_id, product_id } = input;
  const quantity = tidyQuantity(input.quantity);
  if (quantity <= 0) throw invalid(msg('errors.restaurant.quantity_must_positive'));
  return ctx.db.transaction(() => {
    const { job_no, customer_group_id } = requireOpenJob(ctx, job_id);
    const goods = product_id
      ? requireGoods(ctx, { product_id, variant_id: input.variant_id }, NO_PART)
      : undefined;
    const problem = goods && setProblem(goods.product);
    if (problem) throw invalid(problem);
    const name = input.name?.trim() || goods?.name;
    if (!name) throw invalid(msg('errors.repair.part_name_required'));
    if (goods) assertWholeUnits(ctx, { product_id: goods.product.id, name }, quantity);
    const usual_price = goods && memberPriceWithTax(ctx, goods, customer_group_id);
    const unit_price = roundMoney(input.unit_price ?? usual_price ?? 0);
    const list_price = usual_price ?? unit_price;
    const given = Math.max(0, list_price - unit_price) * quantity;
    const authorized_by = requirePriceRight(ctx, { given }, input.authorized_by);
    const unit_cost = goods?.cost_price ?? roundMoney(input.unit_cost ?? 0);
    let stock_movement_id: number | null = null;
    let serials_json: string | null = null;
    if (goods?.product.track_stock) {
      const taken = { product_id: goods.product.id, variant_id: goods.variant?.id, quantity };
      const warehouse_id = placeToWorkFrom(ctx, taken, input.serials);
      // Where goods may be sold before they are entered, parts may be fitted.
      const stock = { ...taken, warehouse_id, allow_negative: mayOversell(ctx.db) };
      const part = { job_id, job_no, quantity, unit_cost };
      stock_movement_id = takeFromStock(ctx, stock, part, input);
      const serials = takeSerials(ctx, stock, input.serials ?? [], 'sold');
      if (serials.length > 0) serials_json = JSON.stringify(serials);
    }
    const line_total = roundMoney(unit_price * quantity);
    const part = {
      job_id,
      product_id,
      name,
      quantity,
      unit_price,
      unit_cost,
      line_total,
      stock_movement_id,
      serials_json,
      list_price: goods && memberPriceWithTax(ctx, goods, null),
      approved_by: given > 0 ? (authorized_by ?? requireUser(ctx).id) : null,
    };
    const id = insertRow(ctx, 'repair_job_parts', part, false);
    if (stock_movement_id) postPartCost(ctx, { ...part, id }, job_no, 'fitted');
    recalcJob(ctx, job_id);
    audit(ctx, 'repair.part_added', 'repair_job', job_id, null, {
      name,
      quantity,
      price: unit_price,
      ...(given > 0 && { list_price, authorized_by }),
    });
    return getJob(ctx, job_id);
  });
}

function takeFromStock(
  ctx: ServiceContext,
  stock: Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'warehouse_id' | 'allow_negative'>,
  part: Pick<RepairPart, 'job_id' | 'quantity' | 'unit_cost'> & { job_no: string },
  { before_count }: BeforeCount = {},
): number {
  const fitted: StockMovementRequest = {
    ...stock,
    movement_type: 'repair_part',
    quantity: -part.quantity,
    unit_cost: part.unit_cost,
    reference_type: 'repair_job',
    reference_id: part.job_id,
    note: part.job_no,
  };
  return moveEntered(ctx, fitted, { before_count }, (goods) => moveStock(ctx, goods));
}

export function removePart(ctx: ServiceContext, partId: number): JobDetail {
  return ctx.db.transaction(() => {
    const part = requireRow(ctx, 'repair_job_parts', partId, NO_PART);
    const { id, job_no } = requireOpenJob(ctx, part.job_id);
    returnPart(ctx, part, job_no, english('finance.memo.repair_part_removed', { number: job_no }));
    recalcJob(ctx, id);
    audit(ctx, 'repair.part_removed', 'repair_job', id, { name: part.name, quantity: part.quantity }, null);
    return getJob(ctx, id);
  });
}

/** Takes a part off its job. One from stock goes back into the warehouse that it came from. */
export function returnPart(ctx: ServiceContext, part: RepairPart, jobNo: string, note: string): void {
  const taken = part.stock_movement_id ? findRow(ctx, 'stock_movements', part.stock_movement_id) : undefined;
  const act = taken && [taken.uuid, 'return'];
  // What another computer put back may be here before the job says so.
  if (act && !isDoneElsewhere(ctx, act)) asSameAct(ctx, act, () => putOnShelf(ctx, taken, part, jobNo, note));
  ctx.db.prepare('DELETE FROM repair_job_parts WHERE id = ?').run(part.id);
}

function putOnShelf(
  ctx: ServiceContext,
  taken: Tables['stock_movements'],
  part: RepairPart,
  jobNo: string,
  note: string,
): void {
  const goods = {
    product_id: taken.product_id,
    variant_id: taken.variant_id,
    warehouse_id: taken.warehouse_id,
    reference_type: 'repair_job',
    reference_id: part.job_id,
  } as const;
  const movement = {
    ...goods,
    movement_type: 'return',
    quantity: part.quantity,
    unit_cost: part.unit_cost,
    note,
    // The level may have been oversold since, and still be below zero with the part back.
    allow_negative: true,
  } as const;
  moveStock(ctx, movement, stillOutOfBatches(ctx, goods));
  unfitSerials(ctx, taken, serialsOf(part));
  postPartCost(ctx, part, jobNo, 'returned');
}

type SoldLine = Pick<Tables['sale_items'], 'name' | 'note' | 'unit_price'> & { had: number };
type Returned = SoldLine & Pick<Tables['sale_returns'], 'return_no' | 'restock'> & { back: number };

/** The part that a line sold, of which the customer still had so many pieces. */
function partOfLine(
  parts: readonly RepairPart[],
  { name, note, unit_price, had }: SoldLine,
  least = had,
): RepairPart | undefined {
  const alike = parts.filter((one) => one.name === name && one.quantity >= least);
  const same = alike.filter((one) => one.unit_price === unit_price && one.quantity === had);
  const noted = new Set(note?.replace('S/N ', '').split(', '));
  // Some of the numbers may have come back since.
  const isNoted = (part: RepairPart) =>
    note ? part.serials_json && serialsOf(part).every((serial) => noted.has(serial)) : !part.serials_json;
  // Another computer may have taken some of them back meanwhile.
  return same.find(isNoted) ?? same[0] ?? alike[0];
}

/** The numbers that the customer still has of a sale's parts. */
export function serialsOfSoldParts(ctx: ServiceContext, jobId: number, saleId: number): SoldSerial[] {
  const parts = ctx.db
    .prepare<RepairPart>(
      `SELECT p.* FROM repair_jobs j JOIN repair_job_parts p ON p.job_id = j.id
       WHERE j.id = ? AND j.sale_id = ? ORDER BY p.id`,
    )
    .all(jobId, saleId);
  const lines = ctx.db
    .prepare<SoldLine & { id: number }>(
      `SELECT i.id, i.name, i.note, i.unit_price, ROUND(i.quantity - i.returned_quantity, 6) AS had
       FROM sale_items i JOIN repair_jobs j ON j.uuid = i.source_uuid
       WHERE i.sale_id = ? AND j.id = ? AND i.quantity > i.returned_quantity ORDER BY i.id`,
    )
    .all(saleId, jobId);
  return lines.flatMap((line) => {
    const part = partOfLine(parts, line);
    const serials = part ? serialsOf(part) : [];
    if (!part?.product_id || serials.length > line.had) return [];
    const { product_id } = part;
    return serials.map((serial) => ({ serial, product_id, sale_item_id: line.id }));
  });
}

/**
 * The customer brought parts of a repair back, and perhaps keeps the rest. They leave the job, which would charge them once
 * more if the rest came back too, and those from stock are on the shelf again unless the return says otherwise. Pieces
 * whose numbers are named come back first.
 */
export function takeBackSoldParts(
  ctx: ServiceContext,
  jobId: number,
  returnId: number,
  named: readonly string[] = [],
): void {
  const { uuid, job_no } = getJob(ctx, jobId);
  const returned = ctx.db
    .prepare<Returned>(
      `SELECT r.return_no, r.restock, i.name, i.note, i.unit_price, TOTAL(l.quantity) AS back,
         ROUND(i.quantity - i.returned_quantity + TOTAL(l.quantity), 6) AS had
       FROM sale_returns r JOIN sale_return_items l ON l.return_id = r.id JOIN sale_items i ON i.id = l.sale_item_id
       WHERE r.id = ? AND i.source_uuid = ? GROUP BY i.id ORDER BY i.id`,
    )
    .all(returnId, uuid);
  for (const { return_no, restock, back, ...line } of returned) {
    const part = partOfLine(getJob(ctx, jobId).parts, line, back);
    if (!part) continue;
    const left = tidyQuantity(part.quantity - back);
    const serials = serialsOf(part);
    const kept = serials.filter((serial) => !named.includes(serial)).slice(0, left);
    const cameBack = JSON.stringify(serials.filter((serial) => !kept.includes(serial)));
    const taken = part.stock_movement_id
      ? findRow(ctx, 'stock_movements', part.stock_movement_id)
      : undefined;
    const pieces = { ...part, quantity: back, serials_json: cameBack };
    if (taken && restock) {
      const shelve = () => putOnShelf(ctx, taken, pieces, job_no, return_no);
      // Another computer may have taken the whole part off the job, or sold it too: it came back once.
      if (left > 0) shelve();
      else asSameAct(ctx, [taken.uuid, 'return'], shelve);
    } else if (taken) postPartCost(ctx, pieces, return_no, 'not_restocked');
    keepPieces(ctx, part, left, kept);
  }
  recalcJob(ctx, jobId);
}

function keepPieces(
  ctx: ServiceContext,
  part: RepairPart,
  quantity: number,
  serials: readonly string[],
): void {
  if (quantity > 0) {
    const line_total = roundMoney(part.unit_price * quantity);
    const serials_json = serials.length > 0 ? JSON.stringify(serials) : null;
    updateRow(ctx, 'repair_job_parts', part.id, { quantity, line_total, serials_json }, false);
  } else ctx.db.prepare('DELETE FROM repair_job_parts WHERE id = ?').run(part.id);
}

type FittedPart = RepairPart & {
  taken: string;
  goods: string;
  /** How many pieces of these goods are out of stock for the job. */
  out: number;
};

/** Those of which pieces came back are named first. */
const FITTED = `
  SELECT p.*, t.uuid AS taken, t.product_id || ' ' || COALESCE(t.variant_id, '') AS goods,
    (SELECT ROUND(-SUM(quantity), 6) FROM stock_movements
      WHERE reference_type = 'repair_job' AND reference_id = p.job_id AND +product_id = t.product_id AND variant_id IS t.variant_id) AS out
  FROM repair_job_parts p JOIN stock_movements t ON t.id = p.stock_movement_id
  WHERE p.job_id = ? ORDER BY p.quantity < -t.quantity DESC, p.uuid`;

/**
 * What was fitted here of parts that another computer took off the job meanwhile, unless a return has written pieces off. It
 * put back what had been taken before a part was fitted again, or nothing where news of that hadn't arrived.
 */
const TAKEN_OFF = `
  SELECT f.* FROM stock_movements f JOIN repair_jobs j ON j.id = f.reference_id
  WHERE f.reference_type = 'repair_job' AND f.reference_id = ? AND f.movement_type = 'repair_part' AND f.unit_cost IS NOT NULL
    AND ${madeHere('f.device_id')}
    AND NOT EXISTS (SELECT 1 FROM repair_job_parts WHERE job_id = j.id AND stock_movement_id = f.id)
    AND NOT EXISTS (SELECT 1 FROM sale_items i JOIN sale_returns r ON r.sale_id = i.sale_id AND r.restock = 0
      WHERE i.source_uuid = j.uuid)
    AND (SELECT SUM(quantity) FROM stock_movements WHERE reference_type = 'repair_job' AND reference_id = j.id
        AND +product_id = f.product_id AND variant_id IS f.variant_id)
      + (SELECT TOTAL(p.quantity) FROM repair_job_parts p JOIN stock_movements t ON t.id = p.stock_movement_id
        WHERE p.job_id = j.id AND t.product_id = f.product_id AND t.variant_id IS f.variant_id) <= f.quantity
  ORDER BY f.quantity, f.uuid`;

function putBackTakenOff(ctx: ServiceContext, jobId: number): void {
  const next = () => ctx.db.prepare<Tables['stock_movements']>(TAKEN_OFF).get(jobId, ctx.deviceId);
  for (let fitted = next(); fitted; fitted = next()) {
    if (writtenInAct(ctx.db, 'stock_movements', [fitted.uuid, 'return'])) return;
    const { uuid, product_id, variant_id, warehouse_id, quantity, unit_cost, note } = fitted;
    const goods = { product_id, variant_id, warehouse_id, unit_cost, note };
    const memo = english('finance.memo.repair_part_removed', { number: note ?? '' });
    asSameAct(ctx, [uuid, 'return'], () => {
      moveStock(ctx, {
        ...{ ...goods, movement_type: 'return', quantity: -quantity, allow_negative: true },
        ...{ reference_type: 'repair_job', reference_id: jobId },
      });
      postStockValue(ctx, { sold: roundMoney(quantity * unit_cost!) }, memo);
    });
  }
}

/**
 * Two computers may each have taken back some pieces of a part, of which the job knows only the later. What both took back
 * is on the shelf once, and the job keeps the rest.
 */
export function settlePartsBack(ctx: ServiceContext, jobIds: readonly number[]): void {
  const fitted = ctx.db.prepare<FittedPart>(FITTED);
  for (const id of jobIds) {
    // A computer that had cancelled the job will fit again what it put on the shelf.
    const isBack = ({ taken }: FittedPart) => writtenInAct(ctx.db, 'stock_movements', [taken, 'return']);
    if (findRow(ctx, 'repair_jobs', id)?.status !== 'cancelled' && fitted.all(id).some(isBack)) continue;
    putBackTakenOff(ctx, id);
    takeOffBackTwice(ctx, 'repair_job', id, ({ quantity, unit_cost, note }) =>
      postStockValue(ctx, { sold: roundMoney(quantity * unit_cost) }, note ?? ''),
    );
    for (const parts of Map.groupBy(fitted.all(id), ({ goods }) => goods).values()) {
      let back = parts.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), -parts[0]!.out);
      for (const part of parts) {
        if (back <= 0) break;
        const left = tidyQuantity(Math.max(0, part.quantity - back));
        back = tidyQuantity(back - part.quantity + left);
        const serials = serialsOf(part).filter((serial) => !isInStock(ctx, part.product_id!, serial));
        keepPieces(ctx, part, left, serials);
        recalcJob(ctx, id);
      }
    }
  }
}

/** The numbers of a part's pieces, as the customer's receipt names them. */
export function serialsNote(part: RepairPart): string | null {
  const serials = serialsOf(part);
  return serials.length > 0 ? `S/N ${serials.join(', ')}`.slice(0, 1000) : null;
}

/** The customer takes the numbered parts home, and their warranty begins. */
export function handOverParts(
  ctx: ServiceContext,
  { customer_id, parts }: Pick<JobDetail, 'customer_id'> & { parts: readonly RepairPart[] },
): void {
  for (const part of parts)
    if (part.product_id) handOverSerials(ctx, part.product_id, serialsOf(part), customer_id);
}

type EndedPart = RepairPart &
  Pick<JobDetail, 'job_no' | 'customer_id'> & { taken: string; cancelled: number; fitted_here: number };

/**
 * For jobs that another computer has ended. One that it cancelled keeps no part that was fitted here meanwhile. One that
 * it handed over took its parts along, though they went back on the shelf here.
 */
export function settleParts(ctx: ServiceContext, jobIds: Iterable<number>): void {
  const parts = ctx.db
    .prepare<EndedPart>(
      `SELECT p.*, m.uuid AS taken, j.job_no, j.customer_id, j.status = 'cancelled' AS cancelled, ${madeHere('m.device_id')} AS fitted_here
       FROM repair_job_parts p JOIN repair_jobs j ON j.id = p.job_id JOIN stock_movements m ON m.id = p.stock_movement_id
       WHERE p.job_id IN (SELECT value FROM json_each(?)) ORDER BY p.id`,
    )
    .all(ctx.deviceId, JSON.stringify([...jobIds]));
  const returnedHere = ctx.db.prepare<{ quantity: number }>(
    `SELECT quantity FROM stock_movements WHERE id = ? AND ${madeHere('device_id')}`,
  );
  for (const part of parts) {
    const { job_id, job_no, cancelled, fitted_here } = part;
    const taken = lastReturned(ctx, part.taken);
    const returned = writtenInAct(ctx.db, 'stock_movements', [taken, 'return']);
    if (cancelled && fitted_here && !returned)
      returnPart(ctx, part, job_no, english('finance.memo.job_cancelled', { number: job_no }));
    else {
      const back = !cancelled && returned ? returnedHere.get(returned, ctx.deviceId) : undefined;
      if (!back) continue;
      fitAgain(ctx, { ...part, taken }, back.quantity);
    }
    markForSync(ctx, 'repair_jobs', job_id);
  }
}

/** Of what was taken for a part and fitted again after it had come back, the last that came back. */
function lastReturned(ctx: ServiceContext, taken: string): string {
  const again = writtenInAct(ctx.db, 'stock_movements', [taken, 'fit again']);
  const uuid = again && uuidOf(ctx.db, 'stock_movements', again);
  return uuid && writtenInAct(ctx.db, 'stock_movements', [uuid, 'return']) ? lastReturned(ctx, uuid) : taken;
}

/** `quantity` is what went back on the shelf here. The customer may have brought some of it back since, as a return. */
function fitAgain(ctx: ServiceContext, part: EndedPart, quantity: number): void {
  const { id, taken, job_no, customer_id, stock_movement_id } = part;
  const act = [taken, 'fit again'];
  const fit = () => {
    const { product_id, variant_id, warehouse_id } = findRow(ctx, 'stock_movements', stock_movement_id!)!;
    // Back on the shelf, it was worth what the others there are.
    const fitted = { ...part, quantity, unit_cost: stockCost(ctx, { product_id, variant_id }) };
    // The customer has it, whatever the level says.
    const movement = takeFromStock(
      ctx,
      { product_id, variant_id, warehouse_id, allow_negative: true },
      fitted,
    );
    handOverParts(ctx, { customer_id, parts: [part] });
    postPartCost(ctx, fitted, job_no, 'fitted');
    return movement;
  };
  const movement = writtenInAct(ctx.db, 'stock_movements', act) ?? asSameAct(ctx, act, fit);
  updateRow(ctx, 'repair_job_parts', id, { stock_movement_id: movement }, false);
}

/** What each event debits and credits, and what the entry says. */
const PART_COSTS = {
  fitted: ['5000', '1200', 'finance.memo.repair_part_fitted'],
  returned: ['1200', '5000', 'finance.memo.repair_part_returned'],
  not_restocked: ['5100', '5000', 'finance.memo.return_not_restocked'],
} as const;

function postPartCost(
  ctx: ServiceContext,
  part: Pick<RepairPart, 'id' | 'unit_cost' | 'quantity'>,
  number: string,
  event: keyof typeof PART_COSTS,
): void {
  const cost = roundMoney(part.unit_cost * part.quantity);
  if (cost <= 0) return;
  const [debited, credited, memo] = PART_COSTS[event];
  const reference = { reference_type: 'repair_job_part', reference_id: part.id } as const;
  postJournal(ctx, {
    ...reference,
    memo: english(memo, { number }),
    reverses: event === 'fitted' ? undefined : reference,
    lines: [
      { account: debited, debit: cost },
      { account: credited, credit: cost },
    ],
  });
}
