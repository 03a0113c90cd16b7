import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { writtenInAct } from '../../db/sameAct.ts';
import { reverseEntries } from '../ledger/posting.ts';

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
