/*
 * Picks out records that need a second look after a sync has brought in rows, and hands them to
 * the business areas that put them right. One table of rules, SETTLING, drives both halves.
 * noteToSettle takes the ids of arrived rows, tests them and the records they belong to in a
 * single SQL statement, and leaves a key in sync_state for each match. settleRecords later goes
 * through those keys with settleNoted, groups them by table and calls that table's settle
 * function. The two halves share nothing but these keys, so their form, prefix then table then id,
 * must stay the same in both.
 */
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { OF_AN_ACT } from '../../db/sameAct.ts';
import type { TableName } from '../../db/tables.ts';
import { KEEPS_BUSY, reportBookedTwice } from '../appointments/bookedTwice.ts';
import { settleMaterialBack } from '../atelier/stages.ts';
import { putBankedBack, TAKES_BANKING_BACK } from '../banking/banking.ts';
import { reportSharedBarcodes, SHARES_BARCODE } from '../catalogue/sharedBarcodes.ts';
import { bringBackUsedCategories } from '../expenses/categories.ts';
import { reportPaidTwice } from '../expenses/paidTwice.ts';
import { settlePostings } from '../expenses/postings.ts';
import { OVERSPENT, reportOverspent } from '../giftCards/overspent.ts';
import { PAID_APART, reportRunsPaidApart } from '../hr/pay/paidApart.ts';
import { isBackTwice, takeOffBackTwice } from '../inventory/backTwice.ts';
import {
  bringBackSoldElsewhere,
  bringBackTakenElsewhere,
  MAYBE_SENT_BEFORE,
} from '../inventory/bins/sentBefore.ts';
import {
  countSince,
  HAS_PICKS_SINCE,
  leaveArrivedCounts,
  settleSentTwice,
} from '../inventory/bins/soldPicks.ts';
import { MAYBE_COUNTED, reportCountedApart } from '../inventory/counts/countedApart.ts';
import { bringBackWithStock } from '../inventory/deletedGoods.ts';
import { settleBackInStore } from '../inventory/issues/handOver.ts';
import { postSentBeside } from '../inventory/shortfalls.ts';
import { clearUncounted, UNCOUNTED_STOCK } from '../inventory/typedCost.ts';
import { bringBackUsedAccounts } from '../ledger/accounts.ts';
import { bringBackWithDebt } from '../ledger/deletedDebts.ts';
import { settlePaidAndVoided } from '../onlineStore/orders/paidTwice.ts';
import { reportOrdersSoldElsewhere, SOLD_TOO_MANY } from '../onlineStore/orders/soldElsewhere.ts';
import { settleBatchMaterial } from '../production/lateMaterial.ts';
import { settleBatchPieces } from '../production/madeApart.ts';
import {
  BOOKED_APART,
  HAS_STOPPED_COUNTING,
  reportBookedApart,
  settleStoppedCounting,
} from '../purchasing/bookedApart.ts';
import { BOOKED_TWICE, settleBookedTwice } from '../purchasing/bookedTwice.ts';
import { MAYBE_PAID_TWICE, reportSuppliersPaidTwice } from '../purchasing/paidTwice.ts';
import { leaveVoidedToCount } from '../purchasing/payments.ts';
import { MAYBE_PAID_ONCE, reportPaidApart } from '../receivables/paidApart.ts';
import { settlePartsBack } from '../repair/parts.ts';
import { bringBackWithGuests } from '../restaurant/floor.ts';
import { bringLateGoodsBack, LACKS_GOODS_BACK } from '../sales/lateGoods.ts';
import { RETURNED_TWICE, settleReturnedTwice } from '../sales/returnedTwice.ts';
import {
  COLLECTED_LAYBY,
  followCollectedLaybys,
  followLostLaybys,
  OF_LOST_LAYBY,
} from '../sales/takenOverLaybys.ts';
import { maybeEnteredTwice, reportEnteredTwice } from './enteredTwice.ts';
import type { Pass } from './pass.ts';
import { settleNoted } from './settleNoted.ts';
import { TO_SETTLE } from './state.ts';

/**
 * Arrived rows by table name. The numbers are this database's own row ids, not uuids, since they
 * are compared with id columns.
 */
type Ids = ReadonlyMap<string, ReadonlySet<number>>;

/**
 * The texts in a rule become part of a larger query. In "when", bare column names belong to the
 * rule's own table; a subquery on another table has to write names such as expenses.id in full, or
 * id would mean its own. A "documents" expression is evaluated on the document's row instead, and
 * gives NULL where that row belongs to no record of this table.
 */
type Settling = {
  /** SQL for which of the table's records have something to settle. */
  when: string;
  /** Also those whose documents arrive, by the table of these: its column with the record's id. */
  documents?: { readonly [Table in TableName]?: string };
  /**
   * Gets the ids that were noted, whichever part of "when" matched and whichever document led
   * there. The condition is not tested again before the call, so the record may have changed since
   * it was noted.
   */
  settle: (ctx: ServiceContext, ids: number[]) => void;
};

/**
 * A deleted record keeps its row, which is what lets a settle function bring it back. Fits only
 * tables that have a deleted_at column.
 */
const DELETED = 'deleted_at IS NOT NULL';

/**
 * What is settled once nothing more is on its way. A deleted record that owes or holds something, or that another names,
 * comes back: news of the deletion may arrive before that of the payment or the stock movement which it followed. An
 * expense that was recorded, corrected or deleted on several computers, or before its entry had arrived, keeps one entry
 * at most. Goods that two computers took back come off the customer's debt once, and people are told of them.
 */
const SETTLING: { readonly [Table in TableName]?: Settling } = {
  accounts: { when: DELETED, settle: bringBackUsedAccounts },
  appointments: { when: KEEPS_BUSY, settle: reportBookedTwice },
  atelier_orders: {
    when: `status <> 'cancelled' AND ${isBackTwice('atelier_order')}`,
    documents: { stock_movements: `iif(reference_type = 'atelier_order', reference_id, NULL)` },
    settle: settleMaterialBack,
  },
  consignments: {
    when: isBackTwice('consignment'),
    documents: { stock_movements: `iif(reference_type = 'consignment', reference_id, NULL)` },
    // takeOffBackTwice handles one record at a time, so the ids are looped over. Its reference
    // type is the same text as in "when" and "documents" above.
    settle: (ctx, ids) => {
      for (const id of ids) takeOffBackTwice(ctx, 'consignment', id);
    },
  },
  customers: {
    when: `${DELETED} OR ${MAYBE_PAID_ONCE}`,
    documents: { customer_payments: 'customer_id' },
    // Both calls get all the ids: a customer noted for a deletion also reaches reportPaidApart,
    // and one noted for a payment also reaches bringBackWithDebt.
    settle: (ctx, ids) => {
      bringBackWithDebt(ctx, 'customers', ids);
      reportPaidApart(ctx, ids);
    },
  },
  expense_categories: { when: DELETED, settle: bringBackUsedCategories },
  expenses: {
    when: `${OF_AN_ACT} OR ${DELETED} OR 1 < (SELECT COUNT(*) FROM journal_entries
      WHERE reference_type IN ('expense', 'expense_reversal') AND reference_id = expenses.id)
      OR ${maybeEnteredTwice('expenses')}`,
    documents: {
      journal_entries: `iif(reference_type IN ('expense', 'expense_reversal'), reference_id, NULL)`,
    },
    // reportPaidTwice takes no ids, so it isn't told which expenses were noted; the calls around
    // it are.
    settle: (ctx, ids) => {
      settlePostings(ctx, ids);
      reportPaidTwice(ctx);
      reportEnteredTwice(ctx, 'expenses', ids);
    },
  },
  gift_cards: {
    when: OVERSPENT,
    documents: { gift_card_transactions: 'card_id' },
    settle: reportOverspent,
  },
  journal_entries: {
    when: `${maybeEnteredTwice('journal_entries')} OR ${OF_LOST_LAYBY} OR ${TAKES_BANKING_BACK}`,
    // An entry that matches just one of the three conditions still goes through all three calls.
    settle: (ctx, ids) => {
      putBankedBack(ctx, ids);
      reportEnteredTwice(ctx, 'journal_entries', ids);
      followLostLaybys(ctx, ids);
    },
  },
  payroll_runs: { when: PAID_APART, settle: reportRunsPaidApart },
  production_batches: {
    when: `status = 'completed' OR status <> 'cancelled' AND ${isBackTwice('production_batch')}`,
    documents: { stock_movements: `iif(reference_type = 'production_batch', reference_id, NULL)` },
    // AND binds tighter than OR in the condition above: a completed batch is noted whatever its
    // movements, any other only if it isn't cancelled and isBackTwice holds.
    settle: (ctx, ids) => {
      settleBatchMaterial(ctx, ids);
      settleBatchPieces(ctx, ids);
    },
  },
  products: {
    when: `${DELETED} OR ${UNCOUNTED_STOCK} OR ${SHARES_BARCODE}`,
    documents: { stock_movements: 'product_id' },
    // The calls run one after the other, so clearUncounted and reportSharedBarcodes see the
    // products as bringBackWithStock leaves them.
    settle: (ctx, ids) => {
      bringBackWithStock(ctx, ids);
      clearUncounted(ctx, ids);
      reportSharedBarcodes(ctx, ids);
    },
  },
  purchase_orders: {
    when: `${BOOKED_TWICE} OR ${BOOKED_APART} OR ${HAS_STOPPED_COUNTING}`,
    documents: {
      supplier_returns: 'purchase_order_id',
      goods_receipts: 'purchase_order_id',
      stock_movements: `iif(reference_type = 'goods_receipt',
        (SELECT purchase_order_id FROM goods_receipts WHERE id = reference_id), NULL)`,
    },
    // A stock movement reaches its order in two steps. One of type goods_receipt with reference_id
    // 8 leads to receipt 8, and if that has purchase_order_id 3, order 3 is tested. Without such a
    // receipt the result is NULL and nothing is noted.
    settle: (ctx, ids) => {
      settleBookedTwice(ctx, ids);
      reportBookedApart(ctx, ids);
      settleStoppedCounting(ctx, ids);
    },
  },
  repair_jobs: {
    when: `EXISTS (SELECT 1 FROM stock_movements WHERE reference_type = 'repair_job' AND reference_id = repair_jobs.id AND movement_type = 'return')
      OR EXISTS (SELECT 1 FROM removed_lines WHERE record_uuid = repair_jobs.uuid)`,
    documents: { stock_movements: `iif(reference_type = 'repair_job', reference_id, NULL)` },
    settle: settlePartsBack,
  },
  restaurant_tables: {
    when: DELETED,
    documents: { restaurant_orders: 'table_id' },
    settle: bringBackWithGuests,
  },
  sales: {
    when: `status = 'voided' AND source = 'woocommerce' OR ${RETURNED_TWICE} OR ${isBackTwice('sale')} OR ${MAYBE_SENT_BEFORE}
      OR ${LACKS_GOODS_BACK} OR ${COLLECTED_LAYBY}`,
    documents: {
      journal_entries: `iif(reference_type IN ('sale', 'sale_reversal'), reference_id, NULL)`,
      sale_returns: 'sale_id',
      stock_movements: `CASE reference_type WHEN 'sale' THEN reference_id
        WHEN 'sale_return' THEN (SELECT sale_id FROM sale_returns WHERE id = reference_id) END`,
      customer_payments: 'iif(amount < 0, sale_id, NULL)',
    },
    // The reference_id of a sale_return movement is the id of the return, not of the sale, hence
    // the lookup in sale_returns above. A customer payment leads to its sale only when its amount
    // is negative. followCollectedLaybys takes no ids, unlike the five calls before it.
    settle: (ctx, ids) => {
      settlePaidAndVoided(ctx, ids);
      bringLateGoodsBack(ctx, ids);
      settleReturnedTwice(ctx, ids);
      settleSentTwice(ctx, ids);
      bringBackSoldElsewhere(ctx, ids);
      followCollectedLaybys(ctx);
    },
  },
  stock_counts: {
    when: `status <> 'cancelled' AND ${HAS_PICKS_SINCE}`,
    documents: { stock_movements: countSince('stock_movements') },
    settle: leaveArrivedCounts,
  },
  stock_issues: {
    when: `status IN ('received', 'consumed') OR ${MAYBE_SENT_BEFORE}`,
    documents: { stock_movements: `iif(reference_type = 'stock_issue', reference_id, NULL)` },
    // The first two calls are shared with stock_transfers and are told the table by name;
    // settleBackInStore is for issues alone.
    settle: (ctx, ids) => {
      bringBackTakenElsewhere(ctx, 'stock_issues', ids);
      postSentBeside(ctx, 'stock_issues', ids);
      settleBackInStore(ctx, ids);
    },
  },
  stock_movements: {
    when: `${MAYBE_COUNTED} OR ${SOLD_TOO_MANY}`,
    // Here the movements themselves are the records to settle. For most other tables they are
    // documents that lead to a record, so one arrived movement can be noted here and also cause a
    // sale or product to be noted.
    settle: (ctx, ids) => {
      reportCountedApart(ctx, ids);
      reportOrdersSoldElsewhere(ctx, ids);
    },
  },
  stock_transfers: {
    when: `status = 'received' OR ${MAYBE_SENT_BEFORE}`,
    documents: { stock_movements: `iif(reference_type = 'stock_transfer', reference_id, NULL)` },
    settle: (ctx, ids) => {
      bringBackTakenElsewhere(ctx, 'stock_transfers', ids);
      postSentBeside(ctx, 'stock_transfers', ids);
    },
  },
  supplier_payments: { when: 'voids_uuid IS NOT NULL', settle: leaveVoidedToCount },
  suppliers: {
    when: `${DELETED} OR ${MAYBE_PAID_TWICE}`,
    documents: { supplier_payments: 'supplier_id' },
    // The same pattern as for customers, with the table name telling bringBackWithDebt whose debts
    // to look at.
    settle: (ctx, ids) => {
      bringBackWithDebt(ctx, 'suppliers', ids);
      reportSuppliersPaidTwice(ctx, ids);
    },
  },
};

/**
 * The numbered ?1 lets every subquery read the same JSON parameter, so the statement takes one
 * value however many tables there are.
 */
const arrivedOf = (table: string) => `SELECT value FROM json_each(?1, '$.${table}')`;

/**
 * Built once, when the module loads. Each table gives one SELECT for its own arrivals and one for
 * each kind of document: customers give two, purchase_orders four. The brackets around "when"
 * matter, because without them an OR inside it would escape the id filter and note records that
 * have nothing to do with the arrivals. A NULL from a document matches no id. A record found by
 * several routes gives the same key each time, which OR IGNORE lets pass.
 */
const NOTE = `INSERT OR IGNORE INTO sync_state (key) ${Object.entries(SETTLING)
  .flatMap(([table, { when, documents = {} }]) => {
    const theirs = Object.entries(documents).map(
      ([source, column]) => `SELECT ${column} FROM ${source} WHERE id IN (${arrivedOf(source)})`,
    );
    return [arrivedOf(table), ...theirs].map(
      (ids) => `SELECT '${TO_SETTLE}${table}:' || id FROM ${table} WHERE id IN (${ids}) AND (${when})`,
    );
  })
  .join('\n  UNION ALL ')}`;
/**
 * Names such as stock_movements occur here many times; they fall together when noteToSettle makes
 * an object of them.
 */
const TABLES = Object.entries(SETTLING).flatMap(([table, { documents = {} }]) => [
  table,
  ...Object.keys(documents),
]);

/** Notes which of the arrived records, or of those whose documents arrived, have something to settle. */
export function noteToSettle(db: NodeSqliteDriver, arrived: Ids): void {
  // The sets are spread into arrays because JSON.stringify would write a Set as {}. A table
  // without arrivals gets an empty list.
  const ids = TABLES.map((table) => [table, [...(arrived.get(table) ?? [])]]);
  // With {"customers":[],"customer_payments":[9]} and payment 9 belonging to customer 4, customer
  // 4 is tested, and noted under a key ending in "customers:4" if the condition holds.
  db.prepare(NOTE).run(JSON.stringify(Object.fromEntries(ids)));
}

export function settleRecords(pass: Pass): Promise<void> {
  return settleNoted(pass, TO_SETTLE, (names, changed) => {
    // The cast checks nothing: the table may be one that SETTLING lacks, and the id is still text
    // until Number converts it below.
    const noted = names.map((name) => name.split(':') as [TableName, string]);
    // Grouping gives each table one call with all its ids from this round, in the order in which
    // the tables first appear among the names.
    for (const [table, records] of Map.groupBy(noted, ([table]) => table)) {
      // An older version may have noted others.
      SETTLING[table]?.settle(
        pass.ctx,
        records.map(([, id]) => Number(id)),
      );
      // Added even if the settling altered no row, or if the table has no rule.
      changed.add(table);
    }
  });
}
