import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { asSameAct, OF_AN_ACT, writtenInAct } from '../../db/sameAct.ts';
import { reverseEntries } from '../ledger/posting.ts';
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

/** What this computer received of a transfer, and at what cost some of it never arrived. */
const LOST = `
  SELECT t.uuid, t.transfer_no AS number, ROUND(SUM(m.missing * m.unit_cost)) AS lost, COUNT(*) AS goods
  FROM stock_transfers t JOIN (
    SELECT reference_id, -SUM(quantity) AS missing, MAX(iif(movement_type = 'transfer_out', unit_cost, NULL)) AS unit_cost,
      MAX(movement_type = 'transfer_in' AND ${OF_AN_ACT} AND ${madeHere('device_id')}) AS is_ours
    FROM stock_movements
    WHERE reference_type = 'stock_transfer' AND reference_id = ? AND movement_type IN ('transfer_out', 'transfer_in')
    GROUP BY product_id, variant_id
  ) m ON m.reference_id = t.id
  WHERE t.status = 'received' GROUP BY t.id HAVING MAX(m.is_ours)`;

const POSTED = `SELECT TOTAL(l.credit - l.debit) AS value FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
  WHERE e.id IN (SELECT value FROM json_each(?)) AND l.posted_as = '1200'`;

/**
 * Another computer may have sent more for a transfer than this one knew of when it received it. What it sent besides
 * arrives nowhere, like any shortfall. Call it once nothing more is on its way.
 */
export function writeOffSentBeside(ctx: ServiceContext, transferIds: readonly number[]): void {
  const read = ctx.db.prepare<Received & { lost: number; goods: number }>(LOST);
  for (const id of transferIds) {
    const found = read.get(ctx.deviceId, id);
    if (!found) continue;
    const { uuid, number, lost, goods } = found;
    const acts = [
      [uuid, 'receive'],
      [uuid, 'receive', 'sent beside'],
    ];
    const entries = acts.map((act) => writtenInAct(ctx.db, 'journal_entries', act));
    const free = acts[entries.indexOf(undefined)];
    const { value } = ctx.db.prepare<{ value: number }>(POSTED).get(JSON.stringify(entries))!;
    // Each of the goods may have been rounded.
    if (!free || lost - value <= goods / 2) continue;
    const memo = english('finance.memo.short_on_arrival', { number });
    asSameAct(ctx, free, () => postStockValue(ctx, { corrected: value - lost }, memo));
  }
}
