/*
 * Finds work that was charged on more than one computer and raises a warning for each later sale
 * that comes from another device than the first. The work uuids arrive as a JSON array, one query
 * looks up the sales that still pay for them in order of time, and each list is then compared by
 * device. No sale is changed here.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { WORK_TABLES } from '../../db/references.ts';
import { SYNCED_COLUMNS, stillPays } from '../../db/syncedColumns.ts';
import { notify } from '../notifications/notifications.ts';
import { billsPaidTwice } from '../restaurant/paidTwice.ts';

type Charge = { work: string; id: number; uuid: string; receipt_no: string; device_id: string };

/**
 * Two computers that worked apart may each have charged the same work. Only people know whether both were paid, so both
 * sales stay until somebody voids one, which puts the goods back too.
 */
export function reportChargedTwice(ctx: ServiceContext, workUuids: string): void {
  for (const [kind, table] of Object.entries(WORK_TABLES)) {
    for (const charges of Map.groupBy(chargesOf(ctx, table, kind, workUuids), ({ work }) => work).values())
      report(ctx, charges);
  }
  // The bills of one entry may be different works, so they are compared as one list. Grouping them
  // by work would part them.
  for (const bills of billsPaidTwice(ctx, workUuids))
    report(ctx, chargesOf(ctx, 'restaurant_orders', 'restaurant_order', bills));
}

/**
 * A sale with several lines of the same work comes out once. The uuid settles equal times, so the
 * same sales give the same first one wherever they are read.
 */
function chargesOf(ctx: ServiceContext, table: string, kind: string, workUuids: string): Charge[] {
  const { sold } = SYNCED_COLUMNS[table]!;
  if (!sold?.states) return [];
  return ctx.db
    .prepare<Charge>(
      `SELECT i.source_uuid AS work, s.id, s.uuid, s.receipt_no, s.device_id
       FROM sale_items i JOIN sales s ON s.id = i.sale_id
       WHERE i.source_uuid IN (SELECT value FROM json_each(?)) AND i.source_kind = ? AND ${stillPays(sold, 'i.source_uuid')}
       GROUP BY i.source_uuid, s.id ORDER BY s.created_at, s.uuid`,
    )
    .all(workUuids, kind);
}

function report(ctx: ServiceContext, [first, ...later]: readonly Charge[]): void {
  for (const { id, uuid, receipt_no, device_id } of later) {
    // With charges from devices A, B and A, only the second is reported.
    if (device_id === first!.device_id) continue;
    const numbers = { first: first!.receipt_no, second: receipt_no };
    notify(ctx, {
      kind: 'sale_charged_twice',
      title: english('notifications.notice.charged_twice', numbers),
      body: english('notifications.notice.charged_twice_help'),
      level: 'warning',
      entity: 'sale',
      entity_id: id,
      dedupe_key: `charged-twice-${uuid}`,
      push: isMadeHere(ctx, device_id),
    });
  }
}
