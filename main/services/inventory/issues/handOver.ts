/*
 * Moves the goods of a stock issue out of the store, into the destination warehouse, and back
 * again when they were not used. Hand-over, receipt and return each run in one transaction that
 * checks the status, works through the lines, and then updates the issue and the audit log. Goods
 * for a department leave Inventory in the ledger at the hand-over; goods for a warehouse stay in
 * it, and only a shortfall on arrival is written off. Quantities arrive in the line's unit and
 * become stock units before they are held against the line's limits. Movements carry the issue's
 * reference, through which receipts and returns find the batches that went.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { stockQuantity, tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, insertRow, updateRow } from '../../../db/rows.ts';
import { asSameAct } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { postJournal } from '../../ledger/posting.ts';
import { notify } from '../../notifications/notifications.ts';
import { mayOversell } from '../../settings/modules.ts';
import { weighReturnedStock } from '../averageCost.ts';
import { takeOffBackTwice } from '../backTwice.ts';
import { batchAt, recordArrival } from '../batches.ts';
import { bringBackSentWith } from '../bins/sentBefore.ts';
import { moveEntered } from '../counts/lateDocuments.ts';
import { stockCost } from '../goods.ts';
import { recordLateMovement } from '../lateMovement.ts';
import { actsOfLines, isMovedElsewhere } from '../movedTwice.ts';
import { recordMovement, type StockMovementRequest } from '../movements.ts';
import {
  type Portion,
  portionsBack,
  portionsToSend,
  recordPortions,
  sentByLine,
  settleBatches,
  stillInBatches,
  stillOutOfBatches,
  takenOut,
  withRest,
} from '../portions.ts';
import { landSerials, numbersOf, serialsSentWith, takeSerials } from '../serials.ts';
import { ISSUED_FOR_USE } from '../stockValue.ts';
import { fromStock } from '../units.ts';
import { assertIssuingOn, requirePermission } from './access.ts';
import { issueLines, needsApproval, requireIssue } from './issues.ts';
import type { IssueLine, IssueRow } from './records.ts';
import { collectorColumns, isBeforeHandOver } from './requests.ts';

const INVENTORY = '1200';
const SHRINKAGE = '5100';

/**
 * Passed unchanged to `moveEntered` by the hand-over, the receipt and the return, so one channel's
 * type stands for all three.
 */
type BeforeCount = Pick<ChannelData<'stockIssues.issue'>, 'before_count'>;

/** Stock units at their cost. */
type Costed = { quantity: number; unit_cost: number };

/** The store hands the goods over. A department uses them up; to a warehouse they are in transit. */
export function issueStock(ctx: ServiceContext, input: ChannelData<'stockIssues.issue'>): void {
  const user = requirePermission(ctx, 'inventory.issue.issue');
  const { before_count } = input;
  const collector = collectorColumns(ctx, input.collector);
  assertIssuingOn(ctx);
  ctx.db.transaction(() => {
    const issue = requireIssue(ctx, input.id);
    const { id, issue_no, destination } = issue;
    if (needsApproval(ctx, id)) throw invalid(msg('errors.stock_issues.issue_approved_before_store_hands'));
    if (!isBeforeHandOver(issue))
      throw invalid(msg('errors.stock_issues.issue_already_been_handed_over_closed'));
    const lines = issueLines(ctx, issue);
    // Asks the movements themselves as well as the status, since two computers can work on the
    // same issue and the status alone may not show it.
    if (isMovedElsewhere(ctx.db, 'stock_issue', id, 'issue_out', 'issue_consume'))
      throw invalid(msg('errors.stock_issues.issue_already_been_handed_over_closed'));
    const entries = entriesByLine(lines, input.lines);
    // `acts[place]` belongs to the line at the same position, so `lines` must not be sorted or
    // filtered between here and the loop.
    const acts = actsOfLines(ctx.db, issue.uuid, lines, 'issue');
    bringBackSentWith(ctx, issue_no);
    // The `map` does the work: each call moves a line's stock and reports the quantity and cost
    // that it moved, so the total matches what was recorded.
    const { units, value } = totalOf(
      lines.map((line, place) =>
        asSameAct(ctx, acts[place]!, () =>
          handOverLine(ctx, issue, line, { ...entries.get(line.id), before_count }),
        ),
      ),
    );
    // Known only after the lines have moved; throwing here rolls all of it back. Quantities of 3
    // and 0 pass, 0 and 0 do not.
    if (units <= 0) throw invalid(msg('errors.stock_issues.hand_over_least_one_item_cancel'));

    const consumed = !issue.to_warehouse_id;
    const status = consumed ? 'consumed' : 'issued';
    const issued_at = now();
    // Used-up goods have no arrival to sign for, so they count as received at the moment of issue.
    // The collector's columns are written only if a collector was given, which leaves details
    // saved earlier in place.
    updateRow(ctx, 'stock_issues', id, {
      status,
      issued_by: user.id,
      issued_at,
      received_at: consumed ? issued_at : null,
      ...((collector.collected_by || collector.collector_name) && collector),
    });
    audit(ctx, `stock_issue.${status}`, 'stock_issue', id, null, {
      units,
      value,
      lines: input.lines ?? null,
    });
    // Only goods for a department touch the ledger here. Goods in transit still belong to
    // Inventory, and `receiveIssue` posts no more than what went missing.
    if (consumed) {
      asSameAct(ctx, [issue.uuid, 'issue'], () => postUsedUp(ctx, issue, value));
    } else {
      notify(ctx, {
        kind: 'stock_issue.in_transit',
        level: 'info',
        title: english('notifications.notice.issue_on_its_way', { number: issue_no, place: destination }),
        body: english('notifications.notice.issue_sign'),
        entity: 'stock_issue',
        entity_id: id,
        dedupe_key: `stock_issue:${id}:issued`,
      });
    }
  });
}

/**
 * Also called by `settleBackInStore`, to book a return that counted twice as used up again. Four
 * pieces at 2.50 debit ISSUED_FOR_USE and credit INVENTORY with 10.00.
 */
export function postUsedUp(
  ctx: ServiceContext,
  { id, issue_no, destination }: Pick<IssueRow, 'id' | 'issue_no' | 'destination'>,
  value: number,
): void {
  postJournal(ctx, {
    reference_type: 'stock_issue',
    reference_id: id,
    memo: english('finance.memo.issued_to', { place: destination, number: issue_no }),
    lines: [
      { account: ISSUED_FOR_USE, debit: value },
      { account: INVENTORY, credit: value },
    ],
  });
}

/**
 * Hands over one line and returns what it moved at which cost. With no quantity in the entry the
 * whole request goes; more than requested is refused. The cost is the current stock cost, or the
 * line's own where that is zero. Serials and batches are picked before the movement is recorded,
 * and the line is updated last with what really went.
 */
function handOverLine(
  ctx: ServiceContext,
  issue: IssueRow,
  line: IssueLine,
  entry: BeforeCount & { quantity?: number; batch_id?: number | null; serials?: readonly string[] },
): Costed {
  const quantity = inStockUnits(line, entry.quantity, line.quantity_requested);
  if (quantity < 0) throw invalid(msg('errors.stock_issues.quantities_handed_over_cannot_less_than'));
  if (quantity > line.quantity_requested) {
    throw invalid(msg('errors.stock_issues.more_name_than_asked_cannot_handed', { it_name: line.name }));
  }
  // A batch picked at the hand-over wins over the one named on the request. Either way it has to
  // be in the issuing store.
  const chosen = entry.batch_id ?? line.batch_id;
  if (chosen) assertBatchInStore(ctx, issue, line, chosen);
  // Not the batch's own cost: Inventory holds all batches at their average.
  const unit_cost = stockCost(ctx, line) || line.unit_cost;
  const consumed = !issue.to_warehouse_id;
  const movement = { ...movementOf(ctx, issue, line), warehouse_id: issue.from_warehouse_id, unit_cost };
  const serials = entry.serials ?? [];
  // A department's pieces are finished with, while those for a warehouse wait in transit until
  // `receiveLine` lands them.
  takeSerials(ctx, { ...movement, quantity }, serials, consumed ? 'written_off' : 'in_transit');
  // A chosen batch supplies the whole quantity as one portion; otherwise `portionsToSend` picks
  // the batches, and there may be several.
  const portions = chosen ? withRest([], quantity, chosen) : portionsToSend(ctx, { ...movement, quantity });
  const note = english('finance.memo.issue_to', { number: issue.issue_no, place: issue.destination });
  const movement_type = consumed ? 'issue_consume' : 'issue_out';
  // Leaving stock is negative: handing over 7 records -7.
  const sent = { ...movement, movement_type, quantity: -quantity, note } as const;
  moveEntered(ctx, sent, entry, (goods) => recordPortions(ctx, goods, takenOut(portions)));
  // The line has room for one batch only. If 3 came from one batch and 4 from another, `batch_id`
  // is null, and `portionsAt` later reads the split from the movements. Used-up goods count as
  // received in full, as nobody signs for them.
  const handed = {
    quantity_issued: quantity,
    quantity_received: consumed ? quantity : 0,
    batch_id: portions.length === 1 ? portions[0]!.batch_id : null,
    unit_cost,
    serials_json: numbersOf(serials),
  };
  updateRow(ctx, 'stock_issue_items', line.id, handed, false);
  return { quantity, unit_cost };
}

/**
 * A batch that names no variant fits every variant of its product. An unknown id finds no row,
 * fails the first comparison and is refused like a batch of another store.
 */
function assertBatchInStore(ctx: ServiceContext, issue: IssueRow, line: IssueLine, batchId: number): void {
  const batch = findRow(ctx, 'product_batches', batchId);
  if (
    batch?.product_id === line.product_id &&
    batch.warehouse_id === issue.from_warehouse_id &&
    (!batch.variant_id || batch.variant_id === line.variant_id)
  ) {
    return;
  }
  throw invalid(msg('errors.stock_issues.batch_name_not_store_being_issued', { it_name: line.name }));
}

/** The destination signs for what arrived. What is missing is written off. */
export function receiveIssue(ctx: ServiceContext, input: ChannelData<'stockIssues.receive'>): void {
  const user = requirePermission(ctx, 'inventory.issue.receive');
  ctx.db.transaction(() => {
    const issue = requireIssue(ctx, input.id);
    const warehouseId = issue.to_warehouse_id;
    // `issueStock` gives the status `issued` only when there is a destination warehouse; the
    // second test also rules out null for the code below.
    if (issue.status !== 'issued' || !warehouseId) {
      throw invalid(msg('errors.stock_issues.only_stock_way_warehouse_signed'));
    }
    const lines = issueLines(ctx, issue);
    if (isMovedElsewhere(ctx.db, 'stock_issue', issue.id, 'issue_in'))
      throw invalid(msg('errors.stock_issues.only_stock_way_warehouse_signed'));
    const entries = entriesByLine(lines, input.lines);
    const source = { ...referenceTo(issue), warehouse_id: issue.from_warehouse_id };
    // Read for all lines before the first arrival is recorded. The result is used by position, so
    // it has to keep the order of `lines`.
    const sent = sentByLine(
      ctx,
      source,
      lines.map((line) => ({ ...line, quantity: line.quantity_issued })),
    );
    const acts = actsOfLines(ctx.db, issue.uuid, lines, 'receive');
    const short: ShortLine[] = [];
    for (const [place, line] of lines.entries()) {
      // A line without an entry is taken as fully arrived, so the receiver needs to enter only the
      // differences.
      const received = inStockUnits(line, entries.get(line.id)?.quantity, line.quantity_issued);
      asSameAct(ctx, acts[place]!, () =>
        receiveLine(ctx, issue, line, {
          warehouse_id: warehouseId,
          quantity: received,
          sent: sent[place]!,
          before_count: input.before_count,
        }),
      );
      settleBatches(ctx, { ...line, warehouse_id: warehouseId });
      // Tidied so that a floating-point remainder does not pass for missing goods. With 10 issued
      // and 8 received, 2 are short at the line's cost.
      const quantity = tidyQuantity(line.quantity_issued - received);
      if (quantity > 0) short.push({ line, received, quantity, unit_cost: line.unit_cost });
    }
    // The note explains a discrepancy, so it is dropped when everything arrived, and a blank one
    // becomes null.
    const note = (short.length > 0 && input.note?.trim()) || null;
    const receipt = { status: 'received', received_by: user.id, received_at: now(), discrepancy_note: note };
    updateRow(ctx, 'stock_issues', issue.id, receipt);
    if (short.length > 0) writeOffShortfall(ctx, issue, short, note);
    audit(ctx, 'stock_issue.received', 'stock_issue', issue.id, null, { short: totalOf(short).units });
  });
}

/**
 * Books one line into the destination. The quantity must lie between zero and what was handed
 * over; a refusal on any line undoes the whole receipt. The arrival carries the line's cost, which
 * the hand-over wrote, and not the present stock cost.
 */
function receiveLine(
  ctx: ServiceContext,
  issue: IssueRow,
  line: IssueLine,
  {
    warehouse_id,
    quantity,
    sent,
    before_count,
  }: BeforeCount & { warehouse_id: number; quantity: number; sent: readonly Portion[] },
): void {
  if (quantity < 0) throw invalid(msg('errors.stock_issues.quantities_received_cannot_less_than'));
  if (quantity > line.quantity_issued) {
    throw invalid(msg('errors.stock_issues.more_name_than_handed_over_cannot', { it_name: line.name }));
  }
  const { issue_no: number, from_warehouse_name: place } = issue;
  const note = english('finance.memo.issue_from', { number, place });
  const arrival = { ...movementOf(ctx, issue, line), warehouse_id, quantity, note };
  moveEntered(
    ctx,
    { ...arrival, movement_type: 'issue_in' },
    { before_count, sent_at: issue.issued_at },
    (goods) => recordArrival(ctx, goods, sent),
  );
  // The receiver enters no serial numbers: the candidates are those that went out under this
  // issue's reference.
  landSerials(ctx, { ...line, warehouse_id, quantity }, serialsSentWith(ctx, referenceTo(issue), line));
  updateRow(ctx, 'stock_issue_items', line.id, { quantity_received: quantity }, false);
}

/** `quantity` is what is missing. */
type ShortLine = Costed & { line: IssueLine; received: number };

/**
 * No stock movement is needed here: the goods left the store at the hand-over, and `receiveLine`
 * recorded only what arrived. What remains is their value in Inventory, so 2 missing at 3.00 move
 * 6.00 to SHRINKAGE.
 */
function writeOffShortfall(
  ctx: ServiceContext,
  issue: IssueRow,
  short: ShortLine[],
  note: string | null,
): void {
  const { id, issue_no } = issue;
  const { value } = totalOf(short);
  const lines = short.map(({ line, received }) => ({
    item_id: line.id,
    name: line.name,
    issued: line.quantity_issued,
    received,
    issued_words: inUnitWords(line, line.quantity_issued),
    received_words: inUnitWords(line, received),
  }));
  asSameAct(ctx, [issue.uuid, 'receive'], () =>
    postJournal(ctx, {
      ...referenceTo(issue),
      memo: english('finance.memo.short_on_arrival', { number: issue_no }),
      lines: [
        { account: SHRINKAGE, debit: value },
        { account: INVENTORY, credit: value },
      ],
    }),
  );
  audit(ctx, 'stock_issue.shortfall', 'stock_issue', id, null, { lines, value, note });
  notify(ctx, {
    kind: 'stock_issue.shortfall',
    level: 'warning',
    title: english('notifications.notice.issue_short', { number: issue_no }),
    body: lines
      .map(({ name, received_words: received, issued_words: issued }) =>
        english('notifications.notice.issue_short_line', { name, received, issued }),
      )
      .join(', '),
    entity: 'stock_issue',
    entity_id: id,
    dedupe_key: `stock_issue:${id}:short`,
  });
}

/** Unused goods come back. The status stays, so returns can follow each other until nothing is left. */
export function returnToStore(ctx: ServiceContext, input: ChannelData<'stockIssues.returnToStore'>): void {
  // Needs the store's issuing permission, not the receiver's, because the store takes the goods
  // back.
  const user = requirePermission(ctx, 'inventory.issue.issue');
  const note = input.note?.trim() || null;
  ctx.db.transaction(() => {
    const issue = requireIssue(ctx, input.id);
    // Goods still in transit cannot be returned; they have to be received first.
    if (issue.status !== 'received' && issue.status !== 'consumed') {
      throw invalid(msg('errors.stock_issues.only_stock_arrived_been_issued_use'));
    }
    // A working copy that the loop updates, so that a second entry for a line sees the first. Of
    // 10 received, an entry of 4 leaves 6, and a following entry of 7 is refused.
    const lines = new Map(issueLines(ctx, issue).map((line) => [line.id, line]));
    const returned: Costed[] = [];
    for (const entry of input.lines) {
      // Lines with zero are passed over, so an input may list lines that are not coming back. If
      // all are zero, the total check after the loop refuses the return.
      if (tidyQuantity(entry.quantity) === 0) continue;
      if (entry.quantity < 0) throw invalid(msg('errors.stock_issues.quantities_returned_cannot_less_than'));
      const line = lines.get(entry.item_id);
      if (!line) throw notFound(msg('errors.missing.line'));
      const quantity = returnLine(ctx, issue, line, { ...entry, before_count: input.before_count }, note);
      // A return may name a line twice.
      const quantity_returned = tidyQuantity(line.quantity_returned + quantity);
      lines.set(line.id, { ...line, quantity_returned });
      updateRow(ctx, 'stock_issue_items', line.id, { quantity_returned }, false);
      // `unit_cost` is the line's cost from the hand-over, so the ledger takes back the same cost
      // per unit that `postUsedUp` booked.
      const { issue_id, product_id, variant_id, name, unit_cost } = line;
      const row = {
        issue_id,
        product_id,
        variant_id,
        name,
        quantity,
        note,
        user_id: user.id,
        created_at: now(),
      };
      insertRow(ctx, 'stock_issue_returns', row, false);
      returned.push({ quantity, unit_cost });
    }
    const { units, value } = totalOf(returned);
    if (units <= 0) throw invalid(msg('errors.stock_issues.say_how_much_something_coming_back'));
    // Lines and returns sync inside their issue.
    updateRow(ctx, 'stock_issues', issue.id, {});
    // Mirrors `postUsedUp` with the sides swapped. A return between two warehouses has nothing to
    // reverse, as its value never left Inventory.
    if (issue.status === 'consumed') {
      postJournal(ctx, {
        ...referenceTo(issue),
        reverses: referenceTo(issue),
        memo: english('finance.memo.returned_to_store', { number: issue.issue_no }),
        lines: [
          { account: INVENTORY, debit: value },
          { account: ISSUED_FOR_USE, credit: value },
        ],
      });
    }
    audit(ctx, 'stock_issue.returned', 'stock_issue', issue.id, null, {
      units,
      value,
      lines: input.lines,
      note,
    });
  });
}

/** What two computers both returned is back in the store once, and gone once from where it came. */
export function settleBackInStore(ctx: ServiceContext, issueIds: readonly number[]): void {
  for (const id of issueIds) {
    const issue = requireIssue(ctx, id);
    takeOffBackTwice(ctx, 'stock_issue', id, (goods) => {
      // A department's surplus return is booked as used up again: 2 at 5.00 post 10.00. For a
      // warehouse a late movement is recorded instead, in which the later spreads replace the
      // warehouse and sign that `goods` brings along.
      const { quantity, unit_cost } = goods;
      if (!issue.to_warehouse_id) postUsedUp(ctx, issue, roundMoney(quantity * unit_cost));
      else
        recordLateMovement(ctx, {
          ...{ ...goods, ...referenceTo(issue), movement_type: 'issue_return' },
          ...{ warehouse_id: issue.from_warehouse_id, quantity: -quantity },
        });
    });
  }
}

/**
 * Moves a quantity in the line's unit back to the store, and returns it in stock units. The numbers of pieces that a
 * department had used up are registered again by hand.
 */
function returnLine(
  ctx: ServiceContext,
  issue: IssueRow,
  line: IssueLine,
  {
    quantity: inUnit,
    serials = [],
    before_count,
  }: BeforeCount & { quantity: number; serials?: readonly string[] },
  note: string | null,
): number {
  const { issue_no, to_warehouse_id } = issue;
  // Only what arrived can come back from a warehouse, so pieces written off as short are excluded.
  // With 10 issued, 8 received and 3 already returned, 5 are left.
  const arrived = to_warehouse_id ? line.quantity_received : line.quantity_issued;
  const left = tidyQuantity(arrived - line.quantity_returned);
  const quantity = inStockUnits(line, inUnit, left);
  if (quantity > left) {
    const limit = { left: inUnitWords(line, left), it_name: line.name };
    throw invalid(msg('errors.stock_issues.only_left_name_come_back_what', limit));
  }
  // Goods from a warehouse go back at the present stock cost. Goods from a department go back at
  // the cost they were used up at, in line with the ledger entry that takes them out of
  // ISSUED_FOR_USE.
  const unit_cost = to_warehouse_id ? stockCost(ctx, line) : line.unit_cost;
  const movement = { ...movementOf(ctx, issue, line), unit_cost, movement_type: 'issue_return' } as const;
  // A return has no separate receipt, so the pieces leave the destination and land in the store in
  // the same transaction.
  if (to_warehouse_id) {
    takeSerials(ctx, { ...line, warehouse_id: to_warehouse_id, quantity }, serials, 'in_transit');
    landSerials(ctx, { ...line, warehouse_id: issue.from_warehouse_id, quantity }, serials);
  }
  // For a department there is no destination stock to look at, so the batches are read from what
  // left the store.
  const moved = portionsAt(ctx, issue, line, to_warehouse_id ?? issue.from_warehouse_id, quantity);
  // What came may have been sold since, and the pieces that go back be of another batch.
  const portions = to_warehouse_id
    ? portionsToSend(ctx, { ...line, warehouse_id: to_warehouse_id, quantity }, moved)
    : moved;
  const record = (goods: StockMovementRequest) => recordMovement(ctx, goods);
  // Each portion gets its own movements so that its batch stays traceable. Returning 5 as 3 of one
  // batch and 2 of another records -3, +3, -2, +2 between warehouses, and just +3, +2 from a
  // department.
  for (const portion of portions) {
    if (to_warehouse_id) {
      // A batch row belongs to one warehouse, so the portion's batch is looked up anew for each
      // side of the move.
      const taken = {
        ...movement,
        warehouse_id: to_warehouse_id,
        batch_id: batchAt(ctx, portion.batch_id, to_warehouse_id),
        quantity: -portion.quantity,
        note: english('finance.memo.issue_back', { number: issue_no }),
        skip_reorder_check: true,
      };
      moveEntered(ctx, taken, { before_count }, record);
    }
    const source = english('finance.memo.issue_from', { number: issue_no, place: issue.destination });
    // Where the store has no matching batch, the line's own batch is used. The user's note follows
    // the standard text and does not replace it.
    const back = {
      ...movement,
      warehouse_id: issue.from_warehouse_id,
      batch_id: batchAt(ctx, portion.batch_id, issue.from_warehouse_id) ?? line.batch_id,
      quantity: portion.quantity,
      note: note ? `${source} — ${note}` : source,
    };
    moveEntered(ctx, back, { before_count }, record);
    // Between two warehouses nothing left Inventory.
    if (!to_warehouse_id)
      weighReturnedStock(ctx, { ...line, ...referenceTo(issue), quantity: portion.quantity });
  }
  settleBatches(ctx, { ...line, warehouse_id: issue.from_warehouse_id });
  return quantity;
}

/**
 * The line keeps one batch at most, but its movements keep them all: this reads which batches a quantity went through
 * at a warehouse, less what has come back since. The last ones come first, as the oldest goods are used first.
 */
function portionsAt(
  ctx: ServiceContext,
  issue: IssueRow,
  { product_id, variant_id, batch_id }: IssueLine,
  warehouse_id: number,
  quantity: number,
): Portion[] {
  // At the destination warehouse the goods are still in their batches; for a department they are
  // out of the store's batches. The two cases need opposite readings of the same movements.
  const read = warehouse_id === issue.to_warehouse_id ? stillInBatches : stillOutOfBatches;
  const moved = read(ctx, { ...referenceTo(issue), product_id, variant_id, warehouse_id });
  // Whatever the movements do not account for is put on the line's own batch, so the portions
  // still cover the full quantity.
  return withRest(portionsBack(moved, quantity), quantity, batch_id);
}

/** An entry for a line that is gone, as after the request was changed, must not pass as "everything". */
function entriesByLine<Entry extends { item_id: number }>(
  lines: readonly IssueLine[],
  entries: readonly Entry[] | null | undefined,
): Map<number, Entry> {
  const ids = new Set(lines.map((line) => line.id));
  if (entries?.some((entry) => !ids.has(entry.item_id))) throw notFound(msg('errors.missing.line'));
  // No entries give an empty map, which the hand-over and the receipt read as the whole of every
  // line. If a line is named twice, the last entry counts; `returnToStore` adds such entries up
  // and so does not use this.
  return new Map(entries?.map((entry) => [entry.item_id, entry]));
}

/** No quantity means the whole. */
function inStockUnits(line: IssueLine, inUnit: number | undefined, whole: number): number {
  // Only a missing quantity means the whole. An explicit 0 stays 0, which is how a line is left
  // out of a hand-over.
  return inUnit === undefined ? whole : stockQuantity(inUnit, line.unit_factor, whole, line);
}

/**
 * For messages and notices: 24 pieces in a unit of 12 called box read "2 box". Without a unit the
 * trim leaves the bare number.
 */
function inUnitWords(line: IssueLine, quantity: number): string {
  return `${fromStock(quantity, line.unit_factor)} ${line.unit ?? ''}`.trim();
}

/**
 * Rounds once, after adding up. With two decimals, two lines of 1 at 0.125 give 0.25, whereas
 * rounding each line first could give 0.26.
 */
function totalOf(parts: readonly Costed[]): { units: number; value: number } {
  return {
    units: tidyQuantity(parts.reduce((sum, part) => sum + part.quantity, 0)),
    value: roundMoney(parts.reduce((sum, part) => sum + part.quantity * part.unit_cost, 0)),
  };
}

/**
 * The pair under which movements, serials and journals of an issue are stored and found again, so
 * writers and readers both take it from here.
 */
function referenceTo({ id }: IssueRow) {
  return { reference_type: 'stock_issue', reference_id: id } as const;
}

/**
 * The part that the movements of a line share. Callers add the warehouse, quantity and type, and
 * those that need another cost spread theirs after it to override the line's.
 */
function movementOf(ctx: ServiceContext, issue: IssueRow, { product_id, variant_id, unit_cost }: IssueLine) {
  const allow_negative = mayOversell(ctx.db);
  return { ...referenceTo(issue), product_id, variant_id, unit_cost, allow_negative };
}
