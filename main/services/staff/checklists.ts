/*
 * Records the opening and closing checklists that staff work through, and lists them for a period.
 * The items are stored as one JSON text in `checklist_runs`, written by `recordChecklist` and
 * parsed again by `listChecklists`, so both must agree on its form.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import type { ChecklistItem, ChecklistRun, RecordedChecklist, StaffPeriod } from './records.ts';

/** Items that were not done are audited, never refused. Runs stay on this device. */
export function recordChecklist(
  ctx: ServiceContext,
  { kind, items }: { kind: 'opening' | 'closing'; items: ChecklistItem[] },
  shiftId: number | null,
): RecordedChecklist {
  const user = requireUser(ctx);
  // An empty list would have no missed items and so would look like a checklist that was done
  // completely.
  if (items.length === 0) throw invalid(msg('errors.staff.there_nothing_list'));
  // Of "Count the float" (done) and "Lock the back door" (not done), only the second label ends up
  // here, for both the audit and the answer.
  const missed = items.filter(({ done }) => !done).map(({ label }) => label);
  // The run and its audit entry are written in one transaction, so neither is kept without the
  // other.
  return ctx.db.transaction(() => {
    const run = {
      shift_id: shiftId,
      kind,
      items_json: JSON.stringify(items),
      user_id: user.id,
      created_at: now(),
    };
    const id = insertRow(ctx, 'checklist_runs', run, false);
    audit(ctx, `checklist.${kind}`, 'checklist_run', id, undefined, { missed });
    return { id, missed };
  });
}

/** Newest first. Production's quality checks share the table; they have a reference and are left out. */
export function listChecklists(ctx: ServiceContext, { from, to }: StaffPeriod): ChecklistRun[] {
  // The end is exclusive: a run at the very moment that `endOf` gives falls outside. The inner
  // join also drops a run whose user has no row.
  return ctx.db
    .prepare<Omit<ChecklistRun, 'items'>>(
      `SELECT r.*, u.full_name FROM checklist_runs r JOIN users u ON u.id = r.user_id
       WHERE r.reference_type IS NULL AND r.created_at >= ? AND r.created_at < ?
       ORDER BY r.id DESC`,
    )
    .all(beginningOf(ctx, from), endOf(ctx, to))
    .map((run) => ({ ...run, items: JSON.parse(run.items_json) }));
}
