import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { besideAct } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { dayOf, today } from '../../settings/clock.ts';
import { storedGoods } from '../goods.ts';
import type { StockMovementRequest } from '../movements.ts';
import { settleBatches } from '../portions.ts';
import { postUntilEntered } from '../stockValue.ts';
import { correctedSince, countedAfterMonths, type Moved, maybeSeenSince } from './corrections.ts';
import { isByHand, takeOutOfCount } from './lateMovements.ts';
import { moveInPlaceOf, openedStock, timesMovedByHand } from './movedByHand.ts';
import { type BeforeCount, saidOf, whetherOthersSeen, whetherSeen } from './questions.ts';

/**
 * Whether a count has found far more than a customer brings back. Then those came from elsewhere, such as a delivery that is still to be
 * entered. What is voided was mostly rung up by mistake, and may be among them.
 */
export const isFarMoreThanReturned = (
  found: number,
  { movement_type, quantity }: Pick<StockMovementRequest, 'movement_type' | 'quantity'>,
) => movement_type === 'return' && found > 2 * quantity;

/**
 * No count before `known_since` can have found them: when goods that a void or a return brings back had been rung up, or when
 * the batch that takes material was planned.
 */
type Entered = BeforeCount &
  Pick<Moved, 'whole' | 'sent_at'> & { received_on?: string; known_since?: string };

/**
 * Books goods that somebody says have come or gone. Where that is entered after their shelf was counted, they may have moved
 * before that, and the stock stays as it was counted. No figure tells that for sure, so the person is asked where a count has
 * found about as many too much or missing. The same goes for goods that somebody has added or taken off by hand before their
 * document was here. Returns the id of the movement.
 */
export function moveEntered(
  ctx: ServiceContext,
  request: StockMovementRequest,
  { before_count, received_on = today(ctx), known_since, whole, sent_at }: Entered,
  record: (request: StockMovementRequest) => number,
): number {
  if (before_count === undefined) return record(request);
  // Whoever says that they moved after it has been asked, which the computer that counted must know.
  const recordAsked = () => record({ ...request, moved_at: now() });
  if (before_count === false) return recordAsked();
  const { opened, since } = known_since
    ? { since: known_since }
    : maybeSeenSince(ctx, { ...request, sent_at }, received_on, today(ctx));
  // Who counts once a year finds the losses of a year beside the last delivery, and so only a part of that. A quarter is enough
  // to ask then, and also where the delivery is dated back.
  const yearly = countedAfterMonths(ctx, request, since);
  const countedOn = yearly && dayOf(ctx, yearly);
  const share = yearly || received_on < today(ctx) ? 0.25 : 0.5;
  const corrected = correctedSince(ctx, { ...request, whole }, since, share);
  // What comes back from a customer was in stock before, and who corrects the stock knows what was corrected.
  const isPaper = !known_since && !isByHand(request);
  const byHand = isPaper && corrected.find(({ is_count }) => !is_count);
  if (byHand) {
    // Who moves a delivery or transfer by hand moves all of it, but another day's goods may be others.
    const times = timesMovedByHand(ctx, request, since, byHand);
    const asked = [...new Set(times.map((at) => dayOf(ctx, at)))].join(' ');
    const isSame = saidOf(before_count, asked);
    if (isSame === undefined) throw whetherSeen(ctx, request, byHand, asked, times);
    if (isSame) return moveInPlaceOf(ctx, request, byHand.at, record);
  }
  const counts = corrected.filter(({ is_count }) => is_count);
  const [first, last] = [counts[0], counts.at(-1)];
  if (first && last) {
    // Other goods of the document may have been counted on another day, before they moved.
    const asked = `count ${dayOf(ctx, last.at)}`;
    // A delivery that is dated before the day of the count says so itself. Only what moved after the last of them is in none.
    const isSure = !yearly && received_on < dayOf(ctx, first.at) && first.found / request.quantity > 0.5;
    const isOther = counts.every(({ found }) => isFarMoreThanReturned(found, request));
    const isSeen = saidOf(before_count, asked) ?? (isSure || (isOther ? false : undefined));
    if (isSeen === undefined) throw whetherSeen(ctx, request, last, asked);
    if (isSeen) return moveBeforeCount(ctx, request, first.at, record);
  } else if (yearly && countedOn) {
    // The losses of a year may hide these goods. The day on which they came tells, or somebody who was asked about others.
    const isDatedBefore = received_on < countedOn;
    const said = saidOf(before_count, `count ${countedOn}`);
    const asked = `others ${countedOn}`;
    // Where some goods of a document were there, others may still have been in their boxes.
    const isSeen = said && !isDatedBefore ? saidOf(before_count, asked) : (said ?? isDatedBefore);
    if (isSeen === undefined) throw whetherOthersSeen(storedGoods(ctx, request).name, yearly, asked);
    if (isSeen) return moveBeforeCount(ctx, request, yearly, record);
  } else if (opened && request.movement_type === 'purchase') {
    const asked = `count ${dayOf(ctx, opened)}`;
    const isSeen = received_on < dayOf(ctx, opened) || saidOf(before_count, asked);
    if (isSeen === undefined) throw whetherSeen(ctx, request, { at: opened, found: 0, is_count: 1 }, asked);
    return isSeen ? moveBeforeCount(ctx, request, opened, record) : recordAsked();
  } else if (request.movement_type === 'purchase') {
    const stock = openedStock(ctx, request, since, share * request.quantity);
    if (stock) {
      const asked = `count ${dayOf(ctx, stock.at)} typed`;
      // A list may be typed for days, and what came meanwhile may not be in it.
      const isSeen = received_on < dayOf(ctx, stock.begun_at) || saidOf(before_count, asked);
      if (isSeen === undefined)
        throw whetherSeen(ctx, request, { at: stock.at, found: 0, is_count: 1 }, asked);
      if (isSeen) return moveInPlaceOf(ctx, request, stock.at, record, stock.quantity);
    }
  }
  return byHand || first ? recordAsked() : record(request);
}

function moveBeforeCount(
  ctx: ServiceContext,
  request: StockMovementRequest,
  at: string,
  record: (request: StockMovementRequest) => number,
): number {
  // The count has corrected the batches too, so what is moved by hand changes only one that somebody names.
  const { batch_id = isByHand(request) ? null : undefined } = request;
  const id = record({ ...request, batch_id, moved_at: at, allow_negative: true });
  const moved = findRow(ctx, 'stock_movements', id)!;
  besideAct(ctx.db, () => {
    // What is moved by hand is posted on the day of the count already.
    if (!isByHand(request)) postUntilEntered(ctx, request, at, moved.created_at);
    takeOutOfCount(ctx, { ...moved, quantity: request.quantity, created_at: at, device_id: '' }, true);
    settleBatches(ctx, request);
  });
  return id;
}
