import { isSet } from '../../../../shared/catalogue/goods.ts';
import { isPlainObject } from '../../../../shared/settings/merge.ts';
import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver, SqlRow, SqlValue } from '../../../db/driver.ts';
import { localId } from '../../../db/links.ts';
import { linkCorrections } from '../../../db/migrations/0126-correctedRuns.ts';
import { linkVoids } from '../../../db/migrations/0149-voidedCustomerPayments.ts';
import type { TableName } from '../../../db/tables.ts';
import { parseJson } from '../../../json.ts';
import { keepWhatWasPaid } from '../../appointments/paidApart.ts';
import { withdrawSwitchedOffElsewhere } from '../../approvals/engine.ts';
import { nextVersion, numberVersions } from '../../atelier/measurements/numbers.ts';
import { followGarmentMoves } from '../../atelier/mergedStages.ts';
import { bookPaidAfterAll } from '../../banking/chequePostings.ts';
import { takeBackLateDepreciation } from '../../banking/lateDepreciation.ts';
import { hasMovedMoney } from '../../banking/moneyMoved.ts';
import { bookCashPaidTwice } from '../../cash/paidTwice.ts';
import { goOnWithShifts } from '../../cash/shifts.ts';
import { dropOldFiles } from '../../catalogue/imports/keptFiles.ts';
import { renewSearchText } from '../../catalogue/searchText.ts';
import { forgetArrived, takeBackMessagesHere } from '../../customers/privacy.ts';
import { CARD_ENTRY } from '../../giftCards/movements.ts';
import { noteCardsOpened } from '../../giftCards/opening.ts';
import { followPaidMembership } from '../../gym/soldTwice.ts';
import { keepSettledAdjustments } from '../../hr/pay/adjustments.ts';
import { releaseWithdrawn } from '../../hr/pay/discardRun.ts';
import { followArrivedCosts, followCostCuts, settleCost } from '../../inventory/averageCost.ts';
import { followDocumentNumber } from '../../inventory/bins/documents.ts';
import { isCountCorrection, takeOutOfCount } from '../../inventory/counts/lateMovements.ts';
import { addUpArrivedBatch, applyArrivedMovement } from '../../inventory/movements.ts';
import { noteOpenedTwice } from '../../inventory/openingStock.ts';
import { takeBackShortfalls } from '../../inventory/shortfalls.ts';
import { addArrivedMovement, takeOffPosted } from '../../inventory/valueApart.ts';
import { followArrivedCode } from '../../ledger/accountCodes.ts';
import { settleMaterial } from '../../materials/lostMaterial.ts';
import { noteArrived } from '../../onlineStore/connections.ts';
import { followArrivedOrders } from '../../onlineStore/orders/arrivedOrders.ts';
import { takeBackExtraPayments, takeBackPaidAtTill } from '../../onlineStore/orders/paidTwice.ts';
import { followArrivedReturns, followArrivedSales } from '../../pharmacy/register.ts';
import { keepReceiptPrinter } from '../../printing/printers.ts';
import { collectionsOfPromotions, endReplacedMarkdowns } from '../../readyToWear/markdowns.ts';
import { settleParts } from '../../repair/parts.ts';
import { bookDepositsGivenBackTwice } from '../../sales/missingDeposits.ts';
import { keepReplacedPress, settleArrivedHours } from '../../staff/timeClock.ts';
import { freeTablesOfClosedAccounts } from '../../waiters/assignments.ts';
import { freeValue } from './freeValue.ts';
import type { Payload } from './shapes.ts';

/** What single tables need on arrival beyond the general rules. A domain adds its table to one of the lists. */

type ByTable<Step> = { readonly [Table in TableName]?: Step };

/** Changes an arriving row before it is written. A column that is taken out keeps its local value, or its default. */
export const ADJUST_ROW: ByTable<(row: SqlRow) => void> = {
  // Saving a variant sets the flag without sending the product, so an empty one only says that the sender is behind.
  products(row) {
    if (!row.has_variants) delete row.has_variants;
    if (isSet({ product_type: String(row.product_type) })) row.track_stock = 0;
  },
};

/** For values that are worked out once everything has arrived: until then the row takes any that is free. */
export const FREE_VALUE: ByTable<(db: NodeSqliteDriver, row: SqlRow) => void> = {
  measurement_versions(db, row) {
    row.version_no = nextVersion(db, Number(row.profile_id));
  },
};

type Siblings = {
  parentId: number;
  /** The parent as it was sent. */
  parent: Payload;
  /** The row that had its place. */
  former: SqlRow | undefined;
};

/**
 * Whether the record that is here stands as a whole, though the arriving copy was edited later. It is then sent again, and
 * the sender must not find that its own copy stands.
 */
export const STANDS: ByTable<(db: NodeSqliteDriver, id: number, arriving: Payload) => boolean> = {
  customer_payments: (db, id, copy) => wasPaidBefore(db, 'customer_payments', id, copy),
  deposit_receipts: (db, id, copy) => isUntouched(copy) && wasPaidBefore(db, 'deposit_receipts', id, copy),
  journal_entries(db, id, copy) {
    const larger = largerCardValue(db, id, copy);
    if (larger !== 0) return larger > 0;
    return (
      hasMovedMoney(db, id, copy.lines) ||
      (['customer_payment', 'deposit_receipt'].includes(String(copy.reference_type)) &&
        wasPaidBefore(db, 'journal_entries', id, copy))
    );
  },
};

/**
 * A payment that two computers recorded keeps the number and the day of the first receipt. One may have entered it late, with
 * the day on which the money came: its entry has that day too.
 */
function wasPaidBefore(
  db: NodeSqliteDriver,
  table: TableName,
  id: number,
  { created_at, entry_date = '' }: Payload,
): boolean {
  const paidAt = table === 'journal_entries' ? 'entry_date || created_at' : 'created_at';
  return (
    typeof created_at === 'string' &&
    db
      .prepare(`SELECT 1 FROM ${table} WHERE id = ? AND ${paidAt} < ?`)
      .get(id, `${entry_date}${created_at}`) !== undefined
  );
}

/**
 * By how much more this entry puts on a gift card than the arriving copy. Two computers that did the same to a card keep the larger
 * amount of its movement: of two store credits the higher one, and of two cancelled rests the one from which more had been spent.
 * The entry follows, whatever else it says, or what is owed on cards would be another amount than is on them.
 */
function largerCardValue(db: NodeSqliteDriver, id: number, { lines }: Payload): number {
  const ownValue = db.prepare<{ value: number }>(
    `SELECT l.credit - l.debit AS value FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '2350'
     WHERE e.id = ? AND e.uuid GLOB '${CARD_ENTRY}-*'`,
  );
  const own = ownValue.get(id);
  const sent = (Array.isArray(lines) ? lines : []).find((line) => line?.posted_as === '2350');
  return own && sent ? own.value - (Number(sent.credit) - Number(sent.debit)) : 0;
}

/** Whether nothing of a deposit was given back or kept where its copy comes from. */
function isUntouched({ status, lines }: Payload): boolean {
  const isWhole = (line: unknown) => isPlainObject(line) && !line.paid_back && !line.released;
  return status !== 'voided' && Array.isArray(lines) && lines.every(isWhole);
}

/** Changes an arriving child row before it is written. True when the other computers need that too. */
export const ADJUST_CHILD: ByTable<
  (db: NodeSqliteDriver, row: SqlRow, siblings: Siblings) => boolean | undefined
> = {
  // The two bank accounts of a transfer may have been reconciled on two computers.
  journal_lines(_db, row, { former }) {
    if (row.reconciled_at || !former?.reconciled_at || former.account_id !== row.account_id) return false;
    row.reconciled_at = former.reconciled_at;
    row.reconciliation_id = former.reconciliation_id!;
    return true;
  },
  // The laundry's price list doesn't sync, so only the names mean something here.
  laundry_ticket_items(db, row) {
    row.garment_type_id = idByName(db, 'garment_types', row.garment_name);
    row.service_id = idByName(db, 'laundry_services', row.service_name);
  },
  // The order may have got another number here. Its garments follow, and never replace those of another order.
  atelier_order_lines(db, row, { parentId, parent }) {
    const order = db
      .prepare<{ order_no: string; uuid: string }>('SELECT order_no, uuid FROM atelier_orders WHERE id = ?')
      .get(parentId)!;
    const sent = String(row.work_order_code);
    const sentPrefix = `${parent.order_no}-`;
    const code = sent.startsWith(sentPrefix) ? `${order.order_no}-${sent.slice(sentPrefix.length)}` : sent;
    const holder = db.prepare('SELECT 1 FROM atelier_order_lines WHERE work_order_code = ?');
    row.work_order_code = holder.get(code) ? freeValue(code, order.uuid, (free) => !holder.get(free)) : code;
  },
};

function idByName(db: NodeSqliteDriver, table: TableName, name: SqlValue | undefined): number | null {
  return (
    db.prepare<{ id: number }>(`SELECT id FROM ${table} WHERE name = ? ORDER BY id`).get(name)?.id ?? null
  );
}

type Written = { id: number; row: SqlRow; isNew: boolean; before?: SqlRow };

const GOODS_MOVED = ['product_id', 'variant_id', 'warehouse_id', 'batch_id', 'quantity', 'created_at'];

/** Brings up to date what is derived from an arrived row. */
export const AFTER_WRITE: ByTable<(db: NodeSqliteDriver, written: Written, ctx: ServiceContext) => void> = {
  accounts(db, { row, before }) {
    if (before && row.code !== undefined && row.code !== before.code)
      followArrivedCode(db, String(before.code), String(row.code));
  },
  customers: (db, { row, before }) => takeBackMessagesHere({ db }, row, before),
  gym_memberships: (_db, { id, before }, ctx) => followPaidMembership(ctx, id, before),
  journal_entries(db, { row, before }) {
    takeOffPosted(db, row, before);
    if (!before) noteCardsOpened(db, row);
  },
  printer_profiles(db, { id, before }, ctx) {
    mapPrinterCategories(db, id);
    keepReceiptPrinter(ctx, id, before);
  },
  product_batches(db, { id, isNew }) {
    if (isNew) addUpArrivedBatch(db, id);
  },
  product_files: (db) => dropOldFiles(db),
  products(db, { id, row }) {
    if ('cost_set_at' in row) settleCost(db, 'products', id);
    renewSearchText(db, id);
  },
  product_variants(db, { id, row }) {
    if ('cost_set_at' in row) settleCost(db, 'product_variants', id);
    db.prepare('UPDATE products SET has_variants = 1 WHERE id = ?').run(row.product_id);
  },
  // A movement that arrives again has been counted, unless another computer wrote it for the same act in its own order.
  stock_movements(db, { id, row: written, before }, ctx) {
    // Without what is kept of the movement that was here.
    const row = { ...before, ...written };
    if (before) noteOpenedTwice(ctx, id, row, before);
    if (!row.deleted_at) addArrivedMovement(ctx, row, before);
    const isCounted =
      row.deleted_at || (before && GOODS_MOVED.every((column) => before[column] === row[column]));
    const undone = before ? [{ ...before, quantity: -Number(before.quantity) }] : [];
    for (const moved of isCounted ? [] : [...undone, row]) {
      applyArrivedMovement(db, moved);
      if (!isCountCorrection(row)) takeOutOfCount(ctx, moved);
    }
    // A new cost is posted for all that is in stock, so the levels come first.
    if (before && before.unit_cost !== row.unit_cost) {
      settleCost(db, 'products', Number(row.product_id));
      if (row.variant_id) settleCost(db, 'product_variants', Number(row.variant_id));
    }
  },
  time_clock: (_db, { row, before }, ctx) => keepReplacedPress(ctx, before, row),
};

/** Follows a table's records once all changes of a transaction have been applied. */
export const AFTER_ALL: ByTable<(ctx: ServiceContext, ids: ReadonlySet<number>) => void> = {
  business_settings: (ctx) => withdrawSwitchedOffElsewhere(ctx),
  collections: endReplacedMarkdowns,
  customer_payments(ctx, ids) {
    linkVoids(ctx.db, ids);
    takeBackPaidAtTill(ctx, ids);
  },
  customers: noteArrived('customers'),
  deposit_receipts: bookDepositsGivenBackTwice,
  journal_entries: bookCashPaidTwice,
  measurement_versions: ({ db }, ids) => numberVersions(db, ids),
  payroll_adjustments(ctx) {
    keepSettledAdjustments(ctx);
    linkCorrections(ctx.db);
  },
  payroll_remittances: releaseWithdrawn,
  payroll_runs(ctx) {
    keepSettledAdjustments(ctx);
    linkCorrections(ctx.db);
    releaseWithdrawn(ctx);
  },
  product_batches: noteArrived('product_batches'),
  product_variants: noteArrived('product_variants'),
  products: noteArrived('products'),
  promotions: (ctx, ids) => endReplacedMarkdowns(ctx, collectionsOfPromotions(ctx, ids)),
  sale_returns: followArrivedReturns,
  sales(ctx, ids) {
    takeBackExtraPayments(ctx, ids);
    followArrivedOrders(ctx, ids);
    followArrivedSales(ctx, [...ids]);
  },
  stock_movements(ctx, ids) {
    followArrivedCosts(ctx.db, ids);
    takeBackShortfalls(ctx, ids);
  },
  supplier_returns: followCostCuts,
  tax_rates: noteArrived('tax_rates'),
  time_clock: settleArrivedHours,
  users: (ctx) => freeTablesOfClosedAccounts(ctx),
  warehouses: noteArrived('warehouses'),
};

/**
 * The same for records that another computer has ended, or ended in a way that counts more than what happened to them
 * here: work that was cancelled here and handed over there.
 */
export const AFTER_STATE: typeof AFTER_ALL = {
  atelier_orders: (ctx, ids) => settleMaterial(ctx, 'atelier_order', ids),
  cash_shifts: goOnWithShifts,
  cheques: bookPaidAfterAll,
  customers: forgetArrived,
  production_batches: (ctx, ids) => settleMaterial(ctx, 'production_batch', ids),
  repair_jobs: settleParts,
};

/** The same, once the figures that follow from the arrived documents are worked out, and for the records that have them. */
export const AFTER_SUMS: typeof AFTER_ALL = {
  appointments: keepWhatWasPaid,
  fixed_assets: takeBackLateDepreciation,
};

/** For a record to which both computers had something to add, before it is sent again. */
export const AFTER_MERGE: ByTable<(ctx: ServiceContext, id: number) => void> = {
  atelier_orders: followGarmentMoves,
};

function mapPrinterCategories(db: NodeSqliteDriver, id: number): void {
  const printer = db.prepare<{ category_uuids: string | null }>(
    'SELECT category_uuids FROM printer_profiles WHERE id = ?',
  );
  const uuids = parseJson(printer.get(id)?.category_uuids);
  const ids = (Array.isArray(uuids) ? uuids : []).flatMap((uuid) =>
    typeof uuid === 'string' ? (localId(db, { target: 'categories', uuid }) ?? []) : [],
  );
  db.prepare('UPDATE printer_profiles SET category_ids = ? WHERE id = ?').run(
    ids.length > 0 ? JSON.stringify(ids) : null,
    id,
  );
}

/** Follows a local row's loss of its unique value to a record of another device. */
export const AFTER_RENAME: ByTable<
  (db: NodeSqliteDriver, id: number, change: { column: string; from: SqlValue; to: SqlValue }) => void
> = {
  accounts(db, _id, { column, from, to }) {
    if (column === 'code') followArrivedCode(db, String(from), String(to));
  },
  atelier_orders(db, id, { column, from, to }) {
    if (column !== 'order_no') return;
    db.prepare(
      `UPDATE atelier_order_lines SET work_order_code = ? || substr(work_order_code, length(?) + 1)
       WHERE order_id = ? AND instr(work_order_code, ? || '-') = 1`,
    ).run(to, from, id, from);
  },
  consignments: followDocumentNumber,
  production_batches: followDocumentNumber,
  products: renewSearchText,
  stock_issues: followDocumentNumber,
  stock_transfers: followDocumentNumber,
  supplier_returns: followDocumentNumber,
};

/** A stock count that this computer is applying is neither overwritten nor sent: it leaves when it is done. */
export function isBeingWorkedOn(db: NodeSqliteDriver, table: string, id: number): boolean {
  if (table !== 'stock_counts') return false;
  return db.prepare(`SELECT 1 FROM stock_counts WHERE id = ? AND status = 'running'`).get(id) !== undefined;
}
