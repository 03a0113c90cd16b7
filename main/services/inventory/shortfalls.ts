import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { asSameAct, OF_AN_ACT, writtenInAct } from '../../db/sameAct.ts';
import { reverseEntries } from '../ledger/posting.ts';
import { postUsedUp } from './issues/handOver.ts';
import { postStockValue } from './stockValue.ts';

type Received = { uuid: string; number: string };

/** The transfers and issues that the movements belong to, and of which all that was sent has arrived. */
const COMPLETE = `
  SELECT COALESCE(t.uuid, i.uuid) AS uuid, COALESCE(t.transfer_no, i.issue_no) AS number FROM (
    SELECT DISTINCT reference_type AS type, reference_id AS id FROM stock_movements
    WHERE id IN (SELECT value FROM json_each(?)) AND movement_type IN ('transfer_in', 'issue_in')
  ) d
  LEFT JOIN stock_transfers t ON d.type = 'stock_transfer' AND t.id = d.id
  LEFT JOIN stock_issues i ON d.type = 'stock_issue' AND i.id = d.id
  WHERE NOT EXISTS (
    SELECT 1 FROM stock_movements m WHERE m.reference_type = d.type AND m.reference_id = d.id
      AND m.movement_type IN ('transfer_out', 'transfer_in', 'issue_out', 'issue_in')
    GROUP BY m.product_id, m.variant_id HAVING ABS(SUM(m.quantity)) > 5e-7)`;

/**
 * Goods that one computer received short may have been received in full on another, whose later receipt is the one that
 * counts. It has no loss to post, so the computer that posted one takes it back.
 */
export function takeBackShortfalls(ctx: ServiceContext, movementIds: ReadonlySet<number>): void {
  const lostHere = ctx.db.prepare(`SELECT 1 FROM journal_entries WHERE id = ? AND ${madeHere('device_id')}`);
  for (const { uuid, number } of ctx.db.prepare<Received>(COMPLETE).all(JSON.stringify([...movementIds]))) {
    const lost = writtenInAct(ctx.db, 'journal_entries', [uuid, 'receive']);
    if (!lost || !lostHere.get(lost, ctx.deviceId)) continue;
    const found = identityUuid('nothing-short', [uuid]);
    if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(found)) continue;
    const memo = english('finance.memo.stock_corrected', { number });
    reverseEntries(ctx, [lost], { uuid: found, memo, reference_type: 'stock_value' });
  }
}

type Document = 'stock_transfers' | 'stock_issues';

const RECORDS: Record<Document, string> = {
  stock_transfers: `SELECT id, uuid, 'stock_transfer' AS type, transfer_no AS number, NULL AS department
    FROM stock_transfers WHERE status = 'received'`,
  stock_issues: `SELECT id, uuid, 'stock_issue' AS type, issue_no AS number, iif(status = 'consumed', department, NULL) AS department
    FROM stock_issues WHERE status IN ('received', 'consumed')`,
};

/** What left for a document that this computer ended and arrived nowhere, at cost. */
const missingOf = (table: Document) => `
  SELECT t.*, ROUND(SUM(m.missing * m.unit_cost)) AS missing, COUNT(*) AS goods
  FROM (${RECORDS[table]}) t JOIN (
    SELECT reference_type, reference_id, -SUM(quantity) AS missing, MAX(iif(quantity < 0, unit_cost, NULL)) AS unit_cost,
      MAX(movement_type IN ('transfer_in', 'issue_in', 'issue_consume') AND ${OF_AN_ACT} AND ${madeHere('device_id')}) AS is_ours
    FROM stock_movements
    WHERE reference_id = ? AND movement_type IN ('transfer_out', 'transfer_in', 'issue_out', 'issue_in', 'issue_consume')
    GROUP BY reference_type, product_id, variant_id
  ) m ON m.reference_id = t.id AND m.reference_type = t.type
  GROUP BY t.id HAVING MAX(m.is_ours)`;

type Missing = Received & { id: number; department: string | null; missing: number; goods: number };

const POSTED = `SELECT TOTAL(l.credit - l.debit) AS value FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
  WHERE e.id IN (SELECT value FROM json_each(?)) AND l.posted_as = '1200'`;

/**
 * Another computer may have sent more for a transfer or an issue than this one knew of when it ended it. A department has
 * used that up too, and anywhere else it arrives as little as any shortfall. Call it once nothing more is on its way.
 */
export function postSentBeside(ctx: ServiceContext, table: Document, ids: readonly number[]): void {
  const read = ctx.db.prepare<Missing>(missingOf(table));
  for (const id of ids) {
    const found = read.get(ctx.deviceId, id);
    if (!found) continue;
    const { uuid, number, department, missing, goods } = found;
    const act = department === null ? 'receive' : 'issue';
    const acts = [
      [uuid, act],
      [uuid, act, 'sent beside'],
    ];
    const entries = acts.map((one) => writtenInAct(ctx.db, 'journal_entries', one));
    const free = acts[entries.indexOf(undefined)];
    const { value: posted } = ctx.db.prepare<{ value: number }>(POSTED).get(JSON.stringify(entries))!;
    const value = missing - posted;
    // Each of the goods may have been rounded.
    if (!free || value <= goods / 2) continue;
    const memo = english('finance.memo.short_on_arrival', { number });
    asSameAct(ctx, free, () =>
      department === null
        ? postStockValue(ctx, { corrected: -value }, memo)
        : postUsedUp(ctx, { id, issue_no: number, destination: department }, value),
    );
  }
}
