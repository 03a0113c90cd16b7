/*
 * Moves the garments of open orders through the workshop's stages and keeps each order's material,
 * labour and cost in step. A scan finds the garments, moves each line and, from the cut onwards,
 * takes the line's fabric from stock; issues by hand, returns and finished tasks change the same
 * costs. These paths end in settleOrderStage, which works out the order's stage and cost from its
 * lines and gives notice when it becomes ready. Line changes and settling belong in one
 * transaction, since the order's row is out of date in between.
 */
import type { FashionSettings } from '../../../shared/fashion/settings.ts';
import {
  DELIVERED_STAGE,
  type FashionStage,
  isCut,
  nextStage,
  normaliseStages,
  orderStage,
  READY_STAGE,
} from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { decimalText, roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { takeOffBackTwice } from '../inventory/backTwice.ts';
import { stockCost } from '../inventory/goods.ts';
import { putBack, requireMaterialToUse, takeStock } from '../materials/stock.ts';
import { notify } from '../notifications/notifications.ts';
import { getSettings } from '../settings/settings.ts';
import { onOrderEvent } from './events.ts';
import { assertVariantOf } from './lines.ts';
import {
  addHistory,
  getOrder,
  lookupPrinted,
  materialCost,
  openOrder,
  readOrder,
  scanChoices,
} from './orders.ts';
import { stageBoard } from './overviews.ts';
import type {
  AtelierAnswers,
  AtelierOrderDetail,
  FoundCode,
  OrderLine,
  OrderMaterial,
  OrderWithNames,
} from './records.ts';
import { fashionOf, stageLabel } from './settings.ts';

/** A stage at which garments of open orders stand can't be taken out of the workshop. */
export function assertStagesEmpty(ctx: ServiceContext, kept: readonly FashionStage[]): void {
  const codes = new Set(normaliseStages(kept).map(({ code }) => code));
  // The board counts a garment whose stage is no longer in the list under the first stage, so such
  // a garment doesn't block a change that keeps that stage.
  for (const { code, label, garments } of stageBoard(ctx)) {
    if (garments > 0 && !codes.has(code))
      throw invalid(msg('errors.atelier.stage_in_use', { stage: label, count: garments }));
  }
}

/** A garment's code moves that garment. An order's number moves its least advanced garments. */
export function scanStage(
  ctx: ServiceContext,
  scan: ChannelData<'atelier.scan'>,
): AtelierAnswers['atelier.scan'] {
  const user = requireUser(ctx);
  const settings = fashionOf(ctx);
  const found = scannedGarment(ctx, scan);

  return ctx.db.transaction(() => {
    const order = openOrder(ctx, found.order_id);
    // An order's number gives no line_id, so the lines at the order's own stage are taken. With
    // garments at 'received', 'received' and 'sewing' the order stands at 'received', and the
    // first two move.
    const lines = linesOf(ctx, order.id).filter((line) =>
      found.line_id ? line.id === found.line_id : line.stage === order.stage,
    );
    // An unknown worker is refused like an inactive one, before any garment moves. Without a
    // worker in the scan, the moves are booked to the signed-in user.
    if (scan.worker_id && !findRow(ctx, 'users', scan.worker_id)?.is_active) {
      throw notFound(msg('errors.missing.worker'));
    }
    let moved = 0;
    for (const line of lines) {
      const to = targetStage(settings, line, scan.to_stage);
      // A garment already at the stage is passed over without a history entry. The scan is refused
      // only if that was so for all of them.
      if (to === line.stage) continue;
      moveLine(ctx, order, line, to, scan.worker_id ?? user.id, scan.note, scan.photo_path, settings);
      moved += 1;
    }
    if (moved === 0) throw invalid(msg('errors.atelier.already_stage'));
    // `order` was read before the moves. settleOrderStage needs that old stage to see whether the
    // order has only now become ready.
    settleOrderStage(ctx, order, settings);
    return { ...getOrder(ctx, order.id), moved };
  });
}

function scannedGarment(ctx: ServiceContext, { code, order_id }: ChannelData<'atelier.scan'>): FoundCode {
  const scan_code = code.trim();
  const fitting = lookupPrinted(ctx, code).filter((found) => !order_id || found.order_id === order_id);
  // One printed code may fit several orders. The refusal then carries the choices, and a new scan
  // with order_id narrows the search to one order.
  const [found, another] = fitting;
  if (!found) throw notFound(msg('errors.atelier.nothing_matches_scan_code', { scan_code }));
  if (!another) return found;
  throw invalid(msg('errors.atelier.printed_twice', { scan_code }), { choices: scanChoices(ctx, fitting) });
}

function linesOf(ctx: ServiceContext, orderId: number): OrderLine[] {
  return ctx.db
    .prepare<OrderLine>('SELECT * FROM atelier_order_lines WHERE order_id = ? ORDER BY sort_order, id')
    .all(orderId);
}

function targetStage({ stages }: FashionSettings, line: OrderLine, asked: string | null | undefined): string {
  // An empty stage counts as none asked for, and the garment goes to the next one. After the last
  // stage there is none, which is refused below with its own message.
  const to = asked || nextStage(stages, line.stage);
  if (!to || !stages.some(({ code }) => code === to)) {
    throw invalid(
      asked
        ? msg('errors.atelier.there_no_stage_stage', { to_stage: asked })
        : msg('errors.atelier.no_stage_after_this'),
    );
  }
  // Tested after the target is known, so it stops both a request for delivery and the plain next
  // step from 'ready'. Only the handover sets that stage, as it also settles the money.
  if (to === DELIVERED_STAGE) throw invalid(msg('errors.atelier.garment_delivered_handing_over_where'));
  return to;
}

/** Call it inside a transaction, and settle the order afterwards. */
function moveLine(
  ctx: ServiceContext,
  order: OrderWithNames,
  line: OrderLine,
  to: string,
  workerId: number,
  note: string | null | undefined,
  photo: string | null | undefined,
  settings: FashionSettings,
): void {
  // Only the row changes. `line` keeps the old stage, which the history and audit entries below
  // record as the one it came from.
  updateRow(ctx, 'atelier_order_lines', line.id, { stage: to }, false);
  addHistory(ctx, {
    order_id: order.id,
    line_id: line.id,
    from_stage: line.stage,
    to_stage: to,
    user_id: workerId,
    note: note || null,
    photo_path: photo || null,
  });
  if (photo) {
    insertRow(ctx, 'atelier_attachments', {
      entity: 'atelier_order_line',
      entity_id: line.id,
      kind: 'progress',
      path: photo,
      caption: `${line.work_order_code} · ${stageLabel(settings, to)}`,
      user_id: workerId,
    });
  }

  // This holds for the cut and for stages past it, so cloth also leaves when the cut is skipped.
  // It is reached again on later moves, and issueLineFabric must see for itself that the cloth was
  // taken.
  if (isCut(settings.stages, to)) issueLineFabric(ctx, order, line);

  audit(
    ctx,
    'atelier.stage',
    'atelier_order_line',
    line.id,
    { stage: line.stage },
    { stage: to, worker: workerId },
  );
}

/** Takes a garment's in-house fabric from stock, once in its life, unless it was issued by hand before. */
function issueLineFabric(ctx: ServiceContext, order: Pick<OrderWithNames, 'id'>, line: OrderLine): void {
  if (line.fabric_source !== 'in_house' || !line.fabric_product_id || line.fabric_qty <= 0) return;
  const goods = { product_id: line.fabric_product_id, variant_id: line.fabric_variant_id };
  // Counts the garments of the order with a lower id: 0 for the first, 2 for the third.
  const { place } = ctx.db
    .prepare<{ place: number }>(
      'SELECT COUNT(*) AS place FROM atelier_order_lines WHERE order_id = ? AND id < ?',
    )
    .get(order.id, line.id)!;
  // Names the garment by its order's uuid and its place, not by its row id, so that the same cut
  // can be recognised on another computer.
  const act = [uuidOf(ctx.db, 'atelier_orders', order.id), 'cut', String(place)];
  // What another computer took for it may be here before the order says so.
  const isTaken = writtenInAct(ctx.db, 'stock_movements', act) !== undefined;
  // Cloth that was issued by hand may all have gone back, as when the client put the order off.
  if (hasFabric(ctx, line) && (isTaken || heldMaterial(ctx, { ...goods, order_id: order.id }).held > 0))
    return;

  // The planned length is for one piece: 3.5 for each of 2 kaftans makes 7.
  const quantity = tidyQuantity(line.fabric_qty * line.quantity);
  const fabric = { ...goods, quantity, unit_cost: stockCost(ctx, goods) };
  // Two cases get here. With no stock movement for this cut, the cloth is taken and booked on the
  // garment. With one already there but no fabric on the garment, only the booking is added, so
  // stock doesn't fall twice.
  asSameAct(ctx, act, () => {
    if (!isTaken)
      takeStock(ctx, {
        ...fabric,
        movement_type: 'bespoke_issue',
        reference_type: 'atelier_order',
        reference_id: order.id,
        note: line.work_order_code,
      });
    addFabric(ctx, line, fabric);
  });
}

/**
 * A return is a row of its own and leaves the fabric row in place. This therefore stays true after
 * all the cloth has gone back, which is why issueLineFabric also asks what is still held.
 */
const hasFabric = (ctx: ServiceContext, { id, order_id }: OrderLine): boolean =>
  ctx.db
    .prepare(`SELECT 1 FROM atelier_order_materials WHERE order_id = ? AND line_id = ? AND kind = 'fabric'`)
    .get(order_id, id) !== undefined;

type Material = Pick<OrderMaterial, 'product_id' | 'quantity' | 'unit_cost'> &
  Partial<Pick<OrderMaterial, 'variant_id' | 'description'>>;

/**
 * The new cost builds on the material_cost of the line passed in, not on the stored one. Pass a
 * line just read: a second call with the same object would overwrite what the first one added.
 */
function addFabric(ctx: ServiceContext, { id, order_id, material_cost }: OrderLine, fabric: Material): void {
  const row = { ...fabric, order_id, line_id: id, kind: 'fabric', created_at: now() };
  insertRow(ctx, 'atelier_order_materials', row, false);
  const cost = material_cost + roundMoney(fabric.unit_cost * fabric.quantity);
  updateRow(ctx, 'atelier_order_lines', id, { material_cost: cost }, false);
}

/**
 * Somebody has said only now what the garment is sewn from. What it was given of that cloth by hand is its fabric. Otherwise
 * that leaves stock by the cut, or at once where the garment is cut already.
 */
export function supplyChosenFabric(ctx: ServiceContext, orderId: number, lineId: number): void {
  // Read by a function because the row is needed twice. The cost is updated in between, and
  // issueLineFabric adds to the cost of the line that it is given. No transaction is opened here,
  // so the caller should hold one.
  const garment = () => requireRow(ctx, 'atelier_order_lines', lineId, msg('errors.missing.garment'));
  const { fabric_product_id, fabric_variant_id, material_cost, stage } = garment();
  // Takes trims booked on this garment or on none; those of another garment stay there. IS also
  // matches where both variants are null, which = would not.
  const given = ctx.db
    .prepare<Material & { id: number }>(
      `SELECT * FROM atelier_order_materials WHERE order_id = ? AND product_id = ? AND variant_id IS ?
         AND kind = 'trim' AND (line_id IS NULL OR line_id = ?)`,
    )
    .all(orderId, fabric_product_id, fabric_variant_id, lineId);
  for (const { id } of given)
    updateRow(ctx, 'atelier_order_materials', id, { line_id: lineId, kind: 'fabric' }, false);
  // Starts from the cost that the garment already has. With 1000 there, and 2 units at 500 found,
  // it becomes 2000.
  const cost = given.reduce(
    (sum, cloth) => sum + roundMoney(cloth.quantity * cloth.unit_cost),
    material_cost,
  );
  updateRow(ctx, 'atelier_order_lines', lineId, { material_cost: cost }, false);
  const order = readOrder(ctx, orderId);
  // If cloth was found above and the order still holds some, issueLineFabric sees it as this
  // garment's fabric and takes nothing more.
  if (isCut(fashionOf(ctx).stages, stage)) issueLineFabric(ctx, order, garment());
  settleOrderStage(ctx, order);
}

/** Works out the order's stage and cost again. `order` is the order as it was before the change. */
function settleOrderStage(ctx: ServiceContext, order: OrderWithNames, settings = fashionOf(ctx)): void {
  const lines = linesOf(ctx, order.id);
  const stage = orderStage(
    settings.stages,
    lines.map((line) => line.stage),
  );
  // Written even when the stage is the same, since a change of material or labour alters only the
  // cost.
  updateRow(ctx, 'atelier_orders', order.id, { stage, actual_cost: actualCost(ctx, order.id, lines) });
  // Notice is given only on the change to ready. Material issued to an order that is ready already
  // changes its cost without a second notice.
  if (stage === order.stage || stage !== READY_STAGE) return;

  const balance = decimalText(order.balance_due, getSettings(ctx.db).decimal_places);
  notify(ctx, {
    kind: 'atelier_ready',
    title: english('notifications.notice.order_ready_for', {
      number: order.order_no,
      name: order.customer_name,
    }),
    body:
      order.balance_due > 0
        ? english('notifications.notice.balance_to_collect', { amount: balance })
        : english('notifications.notice.paid_in_full'),
    level: 'success',
    entity: 'atelier_order',
    entity_id: order.id,
    dedupe_key: `atelier_ready:${order.id}`,
  });
  onOrderEvent(ctx, 'order_ready', order.id);
}

function actualCost(ctx: ServiceContext, orderId: number, lines: readonly OrderLine[]): number {
  const { rework } = ctx.db
    .prepare<{ rework: number }>(
      'SELECT TOTAL(cost) AS rework FROM rework_log WHERE order_id = ? AND deleted_at IS NULL',
    )
    .get(orderId)!;
  const labour = lines.reduce((sum, { labour_cost }) => sum + labour_cost, 0);
  // materialCost covers the whole order, with fabric and with trims that belong to no garment. The
  // lines' own material_cost must not be added, or the fabric would count twice.
  return materialCost(ctx, orderId) + labour + rework;
}

/** Issues material to an order by hand, or takes it back into stock. */
export function issueMaterial(
  ctx: ServiceContext,
  input: ChannelData<'atelier.issueMaterial'>,
): AtelierOrderDetail {
  requireUser(ctx);
  const { order_id, line_id, product_id, variant_id } = input;
  const quantity = tidyQuantity(input.quantity);
  // Written as a negation so that NaN is refused too, along with an amount that rounds to 0.
  if (!(quantity > 0)) throw invalid(msg('errors.atelier.enter_how_much'), { field: 'quantity' });

  return ctx.db.transaction(() => {
    const order = openOrder(ctx, order_id);
    const product = input.return
      ? requireRow(ctx, 'products', product_id, msg('errors.missing.material'))
      : requireMaterialToUse(ctx, product_id);
    assertVariantOf(ctx, product_id, variant_id);
    // A garment that doesn't exist and one of another order get the same refusal.
    if (line_id && findRow(ctx, 'atelier_order_lines', line_id)?.order_id !== order_id) {
      throw notFound(msg('errors.missing.garment'));
    }

    // An issue is valued at the present stock cost, a return at what the held material cost on
    // average. heldCost also refuses too large a return, so it must run before stock is changed.
    const unit_cost = input.return ? heldCost(ctx, input, product.name) : stockCost(ctx, input);
    const material = { product_id, variant_id, quantity, unit_cost };
    const move = {
      ...material,
      before_count: input.before_count,
      reference_type: 'atelier_order',
      reference_id: order_id,
      note: input.note || order.order_no,
    };
    if (input.return) putBack(ctx, { ...move, movement_type: 'return' });
    else takeStock(ctx, { ...move, movement_type: 'bespoke_issue' });
    const described = { ...material, description: input.note || null };
    // Own fabric counts only for an issue. If no garment is sewn from this product and variant,
    // the list is empty and the material is booked as a trim.
    const garments = input.own_fabric && !input.return ? garmentsOf(ctx, input) : [];
    if (garments.length > 0) shareFabric(ctx, garments, described);
    else {
      const kind = input.return ? 'return' : 'trim';
      const row = { ...described, order_id, line_id, kind, created_at: now() };
      insertRow(ctx, 'atelier_order_materials', row, false);
    }

    settleOrderStage(ctx, order);
    const action = input.return ? 'atelier.material_returned' : 'atelier.material_issued';
    audit(ctx, action, 'atelier_order', order_id, null, { product_id, quantity });
    return getOrder(ctx, order_id);
  });
}

/** What two computers both took back beyond what the order had is still its material. */
export function settleMaterialBack(ctx: ServiceContext, orderIds: readonly number[]): void {
  for (const order_id of orderIds)
    takeOffBackTwice(ctx, 'atelier_order', order_id, ({ product_id, variant_id, quantity, unit_cost }) => {
      // The extra row makes up for a return that was booked twice. After an issue of 2 and two
      // returns of 2 the order would hold -2, and a trim of 2 brings that to 0.
      const material = { product_id, variant_id, quantity, unit_cost, kind: 'trim', created_at: now() };
      insertRow(ctx, 'atelier_order_materials', { ...material, order_id }, false);
      settleOrderStage(ctx, readOrder(ctx, order_id));
    });
}

/** Those that are sewn from this fabric: one garment, or all of the order's. */
function garmentsOf(
  ctx: ServiceContext,
  { order_id, line_id, product_id, variant_id }: ChannelData<'atelier.issueMaterial'>,
): OrderLine[] {
  // A garment without a variant has null there, so a missing or zero variant in the request is
  // turned into null before comparing.
  return linesOf(ctx, order_id).filter(
    (line) =>
      (!line_id || line.id === line_id) &&
      line.fabric_product_id === product_id &&
      line.fabric_variant_id === (variant_id || null),
  );
}

/** Each garment gets its part of the cloth by the length that it was planned to take. */
function shareFabric(ctx: ServiceContext, garments: readonly OrderLine[], fabric: Material): void {
  let left = fabric.quantity;
  let planned = garments.reduce((sum, line) => sum + line.fabric_qty * line.quantity, 0);
  for (const line of garments) {
    const length = line.fabric_qty * line.quantity;
    // The last garment gets what is left, so the parts add up to the whole despite rounding. For
    // 3.3 over lengths 2 and 1, the first gets 3.3 x 2 / 3 = 2.2 and the second the other 1.1.
    // This branch also avoids dividing by a planned length of 0.
    const quantity = planned > length ? tidyQuantity((left * length) / planned) : left;
    addFabric(ctx, line, { ...fabric, quantity });
    left = tidyQuantity(left - quantity);
    planned -= length;
  }
}

type Held = Pick<ChannelData<'atelier.issueMaterial'>, 'order_id' | 'product_id' | 'variant_id'>;

/** What an order was given of a material and hasn't sent back, and what that cost. */
function heldMaterial(ctx: ServiceContext, { order_id, product_id, variant_id }: Held) {
  // Returns count as negative, fabric and trims as positive. Rounding to six places removes what
  // floating point leaves behind: 0.1 + 0.2 - 0.3 would otherwise be just above 0 and look like
  // cloth still held.
  return ctx.db
    .prepare<{ held: number; cost: number }>(
      `SELECT ROUND(TOTAL(sign * quantity), 6) AS held, TOTAL(sign * quantity * unit_cost) AS cost FROM (
         SELECT *, iif(kind = 'return', -1, 1) AS sign FROM atelier_order_materials
         WHERE order_id = ? AND product_id = ? AND variant_id IS ?)`,
    )
    .get(order_id, product_id, variant_id || null)!;
}

/** What a unit of the material cost that the order holds. Refuses the return of more than that. */
function heldCost(ctx: ServiceContext, input: ChannelData<'atelier.issueMaterial'>, p_name: string): number {
  const { held, cost } = heldMaterial(ctx, input);
  if (tidyQuantity(input.quantity) > held)
    throw invalid(msg('errors.atelier.only_issued_p_name_went_order', { issued: String(held), p_name }), {
      field: 'quantity',
    });
  // The quantity is above 0 and not above `held`, so this can't divide by 0. With 2 units at 500
  // and 1 at 800 held, a unit comes back at 1800 / 3 = 600.
  return roundMoney(cost / held);
}

/** Books a finished task's earnings on a garment, in the caller's transaction. */
export function addLabourCost(ctx: ServiceContext, lineId: number, amount: number | null | undefined): void {
  const line = findRow(ctx, 'atelier_order_lines', lineId);
  // An unknown garment, or an amount of null or 0, changes nothing and raises no error.
  if (!line || !amount) return;
  ctx.db.transaction(() => {
    updateRow(
      ctx,
      'atelier_order_lines',
      lineId,
      { labour_cost: line.labour_cost + roundMoney(amount) },
      false,
    );
    // Labour doesn't move a garment, but it is part of the order's actual cost, which has to be
    // worked out again from the updated line.
    settleOrderStage(ctx, readOrder(ctx, line.order_id));
  });
}
