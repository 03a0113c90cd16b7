import { english } from '../../../../shared/i18n/english.ts';
import { decimalText } from '../../../../shared/money.ts';
import { UNDOING_STATUSES } from '../../../../shared/onlineStore/onlineStore.ts';
import { findRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { packInstead } from '../../inventory/bins/picks.ts';
import { notify } from '../../notifications/notifications.ts';
import { deliverInstead } from '../../sales/deliveries.ts';
import { getSale } from '../../sales/queries.ts';
import { voidSale } from '../../sales/voids.ts';
import { today } from '../../settings/clock.ts';
import { nullOn } from '../api/errors.ts';
import type { StoreOrder } from '../api/types.ts';
import { secondsBefore } from '../api/values.ts';
import { deleteLink, linkByRemote, saveLink } from '../links.ts';
import { hearFromOthers } from '../otherComputers.ts';
import { knowOrderTax } from '../products/priceTax.ts';
import { pullProduct } from '../products/reconcile.ts';
import { lostSales, makeWayFor } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import { takeBackSent } from './countedBefore.ts';
import { customerForOrder } from './customers.ts';
import { earlierReturns, hasWhatIsLeft, returnEarlier, sumsOf, wasDeleted } from './earlierReturns.ts';
import {
  assertSameCurrency,
  goodsSold,
  type ImportedSale,
  importedSale,
  importOrder,
  isCollectedHere,
  isFromImportDay,
  isOff,
  orderedTotals,
  paidToStore,
  payImportedOrder,
  recogniseDeleted,
  recogniseOrder,
  recogniseParts,
  salesOfOrder,
  secondReturned,
  secondSale,
  toldTwice,
  wasCleared,
  wasClearedElsewhere,
  wasCollectedBefore,
  wasPaidHere,
  wasRungUp,
} from './importOrder.ts';
import { type MappedOrder, type MappedRefund, mapWooOrder, withPaid } from './mapping.ts';
import { holdsGoods, sendStockOf } from './openOrders.ts';
import { keepPaymentOfVoided, oweWhatCameTwice, takeBackKeptPayment } from './paidTwice.ts';
import {
  hasLostGoods,
  knownFrom,
  leftBesideGoods,
  recordRefunds,
  refundsOf,
  returnRest,
  sentTwice,
  stillOwed,
  takeBackRest,
  undoneAt,
  unrecorded,
} from './refunds.ts';
import { about, tell } from './tell.ts';
import { bookedTwice, undoneInStore } from './voidReasons.ts';

/** As the store has it by now: an older copy, such as a late webhook's, would book a cancelled order, or void a paid one. */
export async function pullOrder(run: StoreRun, remoteId: number): Promise<void> {
  if (run.connection.options.orders !== 'pull') return;
  const stored = await run.client.get<StoreOrder>(`orders/${remoteId}`).catch(nullOn(404));
  if (stored) return handleOrder(run, stored);
  // One that was deleted there keeps its sale, but only one.
  voidSecondSale(run, { remote_id: remoteId, number: String(remoteId), status: 'trash' });
}

/** Deals with a store order as it now stands: imports it once, voids its sale, or reports a part refund. */
export async function handleOrder(run: StoreRun, stored: StoreOrder): Promise<void> {
  const { ctx, connection } = run;
  const order = mapWooOrder(stored, run.decimals);
  if (isCollectedHere(run, order)) order.paid_total = 0;
  recogniseOrder(run, order);
  voidSecondSale(run, order, lostSales(run, order));
  makeWayFor(run, order);
  voidSecondSale(run, order);
  recogniseDeleted(run, order);
  recogniseParts(run, order);
  let imported = importedSale(run, order.remote_id);
  if (imported && order.status === 'trash') order.status = statusInTrash(run, order, imported);
  const isBookedAnew = imported !== undefined && wasChanged(run, stored, order, imported);
  const refunds = await refundsOf(run, stored, order, isBookedAnew);
  imported = importedSale(run, order.remote_id);
  if (!imported) {
    if (!connection.options.order_statuses.some((status) => status === order.status)) return;
    if (!isFromImportDay(run, order.created_at) || wasCleared(run, order.remote_id)) return;
    await hearFromOthers(run, stored);
    imported = importedSale(run, order.remote_id);
  }
  const changed = imported && wasChanged(run, stored, order, imported) ? imported : undefined;
  if (imported && !changed) return ctx.db.transaction(() => followOrder(run, order, imported, refunds));
  const isRungUp = !changed && wasRungUp(run, order);
  if (isRungUp) {
    const message = english('errors.stored.store_order_rung_up', { number: order.number });
    run.log({ entity: 'order', remote_id: order.remote_id, level: 'warn', event: 'order.left_out', message });
  }
  // A link without a sale keeps it out from now on.
  if (isRungUp || (!changed && wasClearedElsewhere(run, order)))
    return saveLink(run, 'order', -order.remote_id, order.remote_id);

  assertSameCurrency(ctx, order);
  if (order.tax_total === 0) await knowOrderTax(run);
  // Ordered goods can't wait until the other computers are reached.
  const atOnce: StoreRun = { ...run, heard: { until: '', all: true }, exchange: async () => true };
  for (const line of order.lines) {
    const id = line.remote_product_id;
    if (id && !goodsSold(run, line)) await pullProduct(atOnce, id).catch(nullOn(404));
  }
  if (!changed && wasCollectedBefore(run, order)) order.paid_total = order.total;
  const owing = changed ? paidSoFar(run, order, changed).order : order;
  const buyer = changed && findRow(ctx, 'sales', changed.id)?.customer_id;
  const customerId = buyer || (await customerForOrder(run, owing));
  await run.yieldToTill();
  ctx.db.transaction(() => {
    if (changed) return bookAnew(run, order, changed, customerId, refunds);
    const booked = importOrder(run, order, customerId);
    const { sale } = booked;
    announceOrder(run, order, booked);
    followOrder(run, order, sale, refunds);
  });
}

/**
 * The store no longer says what had become of an order before somebody moved it to the trash. Nothing comes of one that was neither
 * paid nor sent. Others may only be tidied away.
 */
function statusInTrash({ ctx }: StoreRun, order: MappedOrder, sale: ImportedSale): string {
  if (order.refunded > 0 && order.refunded === order.total) return 'refunded';
  const isPaid = order.paid_total > 0 || paidToStore(ctx, sale.id) > 0 || wasPaidHere(ctx, sale.id);
  return isPaid || order.sent_at || sale.sent_at ? 'trash' : 'deleted';
}

/** The store takes an order out of its other statuses while its goods are changed. */
const isInTheMaking = ({ connection }: StoreRun, { status }: MappedOrder) =>
  ['pending', 'on-hold'].includes(status) &&
  !connection.options.order_statuses.some((counting) => counting === status);

const goodsOf = ({ goods }: MappedOrder) => `goods:${goods}`;

const isGoods = (state: string) => state.startsWith('goods:');

/** What the order's link says: which goods were booked, and what the shop was told. */
const knownStates = (run: StoreRun, { remote_id }: MappedOrder): string[] =>
  linkByRemote(run, 'order', remote_id)?.remote_hash?.split(' ') ?? [];

/**
 * Whether a booked order was changed, such as for a customer who phoned, and its sale can follow it. It can't where the shop
 * was told to record that itself. Nobody has told it of an unpaid sale that another computer booked.
 */
function wasChanged(run: StoreRun, stored: StoreOrder, order: MappedOrder, sale: ImportedSale): boolean {
  const { ctx } = run;
  const known = knownStates(run, order);
  const goods = known.find(isGoods);
  if (UNDOING_STATUSES.includes(order.status) || isInTheMaking(run, order)) return false;
  if (!['completed', 'partially_refunded'].includes(sale.status) || wasPaidHere(ctx, sale.id)) return false;
  if (!goods && paidToStore(ctx, sale.id) > 0) return false;
  // A store that was restored has an older order, which lacks refunds.
  const { remote_modified_at } = linkByRemote(run, 'order', order.remote_id) ?? {};
  const isNewer = (order.modified_at ?? '') > (remote_modified_at ?? '');
  if (isNewer && getSale(ctx, sale.id).returns.some((one) => wasDeleted(run, order, one))) return true;
  const sums = orderedTotals(ctx, sale);
  if (isWhatIsLeft(order, sums) && hasWhatIsLeft(run, order, sale.id)) return false;
  if (sums.ordered === order.total)
    return goods !== undefined && goods !== goodsOf(order) && holdsGoods(run, stored);
  return !known.includes(`total:${order.total}`);
}

/** What came back was taken out of the order too. */
const isWhatIsLeft = ({ total }: MappedOrder, { ordered, returned }: ReturnType<typeof orderedTotals>) =>
  returned > 0 && total === ordered - returned;

/**
 * A changed order with what was paid for its sale. That holds; nobody knows yet of what was added to it. `followOrder` books what
 * was first paid since.
 */
function paidSoFar(run: StoreRun, order: MappedOrder, { id }: ImportedSale) {
  const returned = earlierReturns(run, order, getSale(run.ctx, id));
  const paid_total = paidToStore(run.ctx, id);
  return { returned, order: withPaid({ ...order, paid_total }, sumsOf(returned)) };
}

/** The sale of an order that was changed gives way to one of what it has now. */
function bookAnew(
  run: StoreRun,
  order: MappedOrder,
  sale: ImportedSale,
  customerId: number | null,
  refunds: readonly MappedRefund[],
): void {
  const { ctx } = run;
  const { number } = order;
  const stored = findRow(ctx, 'sales', sale.id);
  const reason = english('errors.stored.store_order_changed', { number });
  // Somebody may have touched it while the store was asked.
  if (!stored || stored.status !== sale.status) return;
  const { returned, order: paid } = paidSoFar(run, order, sale);
  const { returns, payments } = getSale(ctx, sale.id);
  // What came back of a sale keeps its payment where it was, and gives the rest back now. Returns of the new one are later.
  const paidAt = returns.length > 0 ? secondsBefore(now(), 1) : payments[0]?.created_at;
  if (returns.length === 0) voidSale(ctx, { id: sale.id, reason, authorized_by: ctx.user?.id });
  else if (!takeBackRest(run, sale, { reason })) {
    followOrder(run, order, sale, refunds);
    return;
  }
  sendStockOf(run, sale.id);
  updateRow(ctx, 'sales', sale.id, { idempotency_key: `exchanged:${stored.uuid}` });
  const link = linkByRemote(run, 'order', order.remote_id);
  if (link) deleteLink(run, link);
  // Its goods leave the stock now, whatever was counted since it was sent.
  const booked = importOrder(run, { ...paid, completed_at: null }, customerId, today(ctx), paidAt);
  returnEarlier(run, booked.sale.id, returned);
  followOrder(run, order, booked.sale, refunds);
  deliverInstead(ctx, sale.id, booked.sale.id);
  const lists = packInstead(ctx, sale, booked.sale);
  const receipts = { before: sale.receipt_no, receipt: booked.sale.receipt_no };
  const rest = findRow(ctx, 'sales', booked.sale.id)!.balance_due;
  const { toPayBack } = orderedTotals(ctx, booked.sale);
  const message = [
    english('errors.stored.store_order_booked_anew', { number, ...receipts }),
    ...(paid.paid_total > 0 && rest > 0
      ? [english('errors.stored.store_order_rest_owed', { amount: decimalText(rest, run.decimals) })]
      : []),
    ...(toPayBack > 0
      ? [english('errors.stored.store_order_overpaid', { amount: decimalText(toPayBack, run.decimals) })]
      : []),
    ...lists.map((list) => english('errors.stored.store_order_repack', { list })),
    ...booked.elsewhere,
    ...booked.warnings,
  ].join(' · ');
  tell(run, order, booked.sale, 'order.edited', message);
}

function announceOrder(
  run: StoreRun,
  order: MappedOrder,
  { sale, elsewhere, warnings }: ReturnType<typeof importOrder>,
): void {
  const { number } = order;
  if (order.on_delivery && !isCollectedHere(run, order)) askWhoCollects(run);
  notify(run.ctx, {
    kind: 'online.order',
    level: 'info',
    title: english('notifications.notice.online_order', { number }),
    body: [
      english('notifications.notice.online_order_items', { count: String(order.lines.length) }),
      ...elsewhere,
      ...warnings,
    ].join(' · '),
    entity: 'sale',
    entity_id: sale.id,
    dedupe_key: `online.order:${run.connection.id}:${order.remote_id}:${order.created_at}`,
    route: `/sales/${sale.id}`,
  });
  const record = about(order, sale);
  run.log({
    ...record,
    event: 'order.imported',
    message: english('errors.stored.store_order_imported', { number, receipt: sale.receipt_no }),
  });
  for (const warning of warnings) {
    run.log({ ...record, level: 'warn', event: 'order.warning', message: warning });
  }
  run.ctx.db.afterCommit(run.salesChanged);
}

/** Once for each website, before anybody brings its first such order: most shops never change who takes that money. */
function askWhoCollects({ ctx, connection }: StoreRun): void {
  notify(ctx, {
    kind: 'online.order',
    title: english('notifications.notice.online_cash_on_delivery'),
    body: english('notifications.notice.online_cash_on_delivery_help'),
    dedupe_key: `online.cash_on_delivery:${connection.id}`,
    route: '/settings/online-store',
  });
}

/**
 * What an order's later changes mean for its sale. What the shop has to do itself, such as to record which goods came
 * back, is reported once: the order's link keeps what was.
 */
function followOrder(
  run: StoreRun,
  order: MappedOrder,
  sale: ImportedSale,
  refunds: readonly MappedRefund[],
): void {
  const { number, status, refunded, total } = order;
  const receipt = sale.receipt_no;
  const known = knownStates(run, order);
  const states: string[] = [];
  const booked = known.find(isGoods);
  const isChanging = isInTheMaking(run, order);
  const report = (state: string, event: string, message: string) => {
    states.push(state);
    if (!known.includes(state)) tell(run, order, sale, event, message);
  };

  const second = secondReturned(salesOfOrder(run, order.remote_id));
  if (second?.status === 'partially_refunded') {
    const about = { number, receipt: second.receipt_no };
    const message = english('errors.stored.store_order_twice_returned', about);
    report(toldTwice(second), 'order.partial_refund', message);
  }
  if (UNDOING_STATUSES.includes(status)) {
    states.push('undone');
    const owed = stillOwed(run.ctx, order, sale);
    for (const { id } of salesOfOrder(run, order.remote_id))
      takeBackKeptPayment(run.ctx, id, order.modified_at ?? now());
    if (sale.status === 'completed' && wasPaidHere(run.ctx, sale.id)) {
      const message = english('errors.stored.store_order_paid_here', { number, status, receipt });
      report('paid-here', 'order.partial_refund', message);
    } else if (sale.status === 'completed' && owed === 0 && !refunds.some(hasLostGoods))
      voidImportedOrder(run, order, sale, undoneAt(order, refunds));
    else if (
      sale.status !== 'voided' &&
      (known.includes('half-returned') || !returnRest(run, order, sale, refunds))
    ) {
      const left = leftBesideGoods(run, sale);
      const message =
        left > 0
          ? english('errors.stored.store_order_rest_kept', {
              ...{ number, receipt },
              amount: decimalText(left, run.decimals),
            })
          : english('errors.stored.store_order_half_returned', { number, status, receipt });
      report('half-returned', 'order.partial_refund', message);
    } else if (owed > 0) {
      const amount = decimalText(owed, run.decimals);
      const message = english('errors.stored.store_order_overpaid', { amount });
      report('overpaid', 'order.partial_refund', `${undoneInStore(number, status)} · ${message}`);
    }
    // Where the shop was told to record the rest itself, nobody knows how it did.
    const twice = states.includes('half-returned') ? 0 : sentTwice(run, sale, refunds);
    if (twice > 0) {
      oweWhatCameTwice(run.ctx, sale.id, { amount: twice, sent_at: undoneAt(order, refunds) });
      const amount = decimalText(twice, run.decimals);
      const message = english('errors.stored.store_order_sent_twice', { number, receipt, amount });
      report('sent-twice', 'order.partial_refund', message);
    }
  } else if (isOff(run, sale)) {
    const message =
      sale.status === 'voided'
        ? english('errors.stored.store_order_restored', { number, receipt })
        : english('errors.stored.store_order_restored_returned', { number, receipt });
    if (status !== 'trash') report('restored', 'order.restored', message);
  } else {
    // What the shop was told to record stays with it.
    const isLeftToShop =
      known.includes('unpaid') ||
      (isCollectedHere(run, order)
        ? status === 'completed'
        : order.paid_total > 0 && !payImportedOrder(run, order, sale));
    if (order.sent_at && !sale.sent_at) updateRow(run.ctx, 'sales', sale.id, { sent_at: order.sent_at });
    for (const { message, hasGoods } of recordRefunds(run, order, sale, refunds)) {
      if (hasGoods) tell(run, order, sale, 'order.partial_refund', message);
      else run.log({ ...about(order, sale), event: 'order.partial_refund', message });
    }
    // A part may have been refused at the door.
    const current = findRow(run.ctx, 'sales', sale.id)!;
    if (isLeftToShop && current.balance_due > 0) {
      const amount = decimalText(current.balance_due, run.decimals);
      report(
        'unpaid',
        'order.unpaid',
        english('errors.stored.store_order_unpaid', { number, receipt, amount }),
      );
    }
    const isDone = current.status === 'refunded' || (current.balance_due === 0 && current.sent_at);
    if (status === 'trash' && !isDone)
      report('trashed', 'order.trashed', english('errors.stored.store_order_trashed', { number, receipt }));
    const { amount: left } = unrecorded(run, order, sale, knownFrom(refunds));
    if (left > 0) {
      const amount = decimalText(left, run.decimals);
      const message = english('errors.stored.store_order_part_refunded', { number, receipt, amount });
      report(`refunded:${refunded}`, 'order.partial_refund', message);
    }
    const sums = orderedTotals(run.ctx, sale);
    if (isChanging || isWhatIsLeft(order, sums)) {
      // The sale has it as it is, or will once the store is done.
    } else if (total !== sums.ordered) {
      const message = english('errors.stored.store_order_edited', {
        ...{ number, receipt },
        total: decimalText(total, run.decimals),
        before: decimalText(sums.ordered, run.decimals),
      });
      report(`total:${total}`, 'order.edited', message);
    } else if (booked && booked !== goodsOf(order)) {
      const message = english('errors.stored.store_order_exchanged', { number, receipt });
      tell(run, order, sale, 'order.edited', message);
    }
  }
  states.push((isChanging && booked) || goodsOf(order), `key:${order.key}`);
  saveLink(run, 'order', sale.id, order.remote_id, {
    remote_modified_at: order.modified_at,
    remote_hash: states.join(' ').trim() || null,
  });
}

/** Sync settles it when both computers void the sale. */
function voidSecondSale(
  run: StoreRun,
  { remote_id, number, status }: Pick<MappedOrder, 'remote_id' | 'number' | 'status'>,
  sales = salesOfOrder(run, remote_id),
): void {
  const second = secondSale(sales);
  if (!second) return;
  const { id, receipt_no: receipt, off } = second;
  const message = bookedTwice(number, receipt);
  run.ctx.db.transaction(() => {
    voidSale(run.ctx, { id, reason: message, authorized_by: run.ctx.user?.id });
    // Whoever voided an unpaid sale has given no money back, and neither has the store.
    if (off?.paid_total === 0 && !UNDOING_STATUSES.includes(status)) keepPaymentOfVoided(run.ctx, id);
    run.log({ entity: 'order', local_id: id, remote_id, event: 'order.voided', message });
    run.ctx.db.afterCommit(run.salesChanged);
  });
}

function voidImportedOrder(run: StoreRun, order: MappedOrder, sale: ImportedSale, voided_at: string): void {
  const { number, status } = order;
  const reason = undoneInStore(number, status);
  const authorized_by = run.ctx.user?.id;
  takeBackSent(run, order, sale, voided_at, (said) =>
    voidSale(run.ctx, { ...said, id: sale.id, reason, voided_at, authorized_by }),
  );
  const message = english('errors.stored.store_order_voided', { number, status });
  const sql = `SELECT 1 FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ?`;
  if ((sale.sent_at ?? order.sent_at) && run.ctx.db.prepare(sql).get(sale.id)) {
    const wasSent = english('errors.stored.store_order_was_sent');
    tell(run, order, sale, 'order.voided', `${message} · ${wasSent}`);
  } else run.log({ ...about(order, sale), event: 'order.voided', message });
  run.ctx.db.afterCommit(run.salesChanged);
}
