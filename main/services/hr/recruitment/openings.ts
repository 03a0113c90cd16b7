/*
 * Lists, reads and saves job openings. One shared SELECT adds the names and applicant counts, so
 * the list and a single opening have the same shape. Hiring relies on those counts through
 * `getOpening` to tell when the last position is taken. Saving checks the input first, then the
 * linked department and manager inside the transaction that writes the row.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { optionalDay } from '../input.ts';
import type { JobOpening } from './records.ts';

const missing = () => msg('errors.missing.job_opening');

/**
 * The left joins keep openings that have no department or hiring manager. Both counts leave out
 * deleted applicants, and `applicants` includes those already hired. Each caller adds its own
 * WHERE and must exclude deleted openings there.
 */
const OPENING_SELECT = `
  SELECT o.*, d.name AS department_name, m.full_name AS hiring_manager_name,
    (SELECT COUNT(*) FROM applicants WHERE opening_id = o.id AND deleted_at IS NULL) AS applicants,
    (SELECT COUNT(*) FROM applicants WHERE opening_id = o.id AND stage = 'hired' AND deleted_at IS NULL) AS hired
  FROM job_openings o LEFT JOIN departments d ON d.id = o.department_id LEFT JOIN users m ON m.id = o.hiring_manager_id`;

/** Open ones first, then the newest. */
export function listOpenings(
  ctx: ServiceContext,
  filter: ChannelData<'recruitment.openings'> = {},
): JobOpening[] {
  const { conditions, params, where } = filters('o.deleted_at IS NULL');
  if (filter.status) where('o.status = ?', filter.status);
  // `o.status <> 'open'` is 0 for open ones and 1 for the rest, so ascending order puts the open
  // ones on top. Within each group the highest id comes first.
  return ctx.db
    .prepare<JobOpening>(
      `${OPENING_SELECT} WHERE ${conditions.join(' AND ')} ORDER BY o.status <> 'open', o.id DESC`,
    )
    .all(...params);
}

/**
 * Treats a deleted opening like one that never existed, so applicants can't be saved to it or
 * hired for it.
 */
export function getOpening(ctx: ServiceContext, id: number): JobOpening {
  const opening = ctx.db
    .prepare<JobOpening>(`${OPENING_SELECT} WHERE o.id = ? AND o.deleted_at IS NULL`)
    .get(id);
  if (!opening) throw notFound(missing());
  return opening;
}

/** Replaces the whole record: a field that is left out takes its default. */
export function saveOpening(ctx: ServiceContext, input: ChannelData<'recruitment.saveOpening'>): number {
  requireUser(ctx);
  const {
    title,
    status = 'open',
    salary_from = null,
    salary_to = null,
    department_id,
    hiring_manager_id,
  } = input;
  if (!title) throw invalid(msg('errors.recruitment.name_the_job'), { field: 'title' });
  // A range with only one end passes, and so do equal ends. From 3000 to 2000 is refused, with the
  // error placed on the upper end.
  if (salary_from !== null && salary_to !== null && salary_to < salary_from) {
    throw invalid(msg('errors.recruitment.salary_range'), { field: 'salary_to' });
  }
  // Also used for updates, so leaving out `positions` on a later save sets it back to 1, and
  // leaving out `status` opens the job again.
  const values = {
    title,
    department_id,
    employment_type: input.employment_type ?? 'full_time',
    positions: input.positions ?? 1,
    description: input.description || null,
    requirements: input.requirements || null,
    salary_from,
    salary_to,
    status,
    closes_on: optionalDay(input.closes_on, 'closes_on'),
    hiring_manager_id,
  };
  return ctx.db.transaction(() => {
    const stored = input.id ? requireRow(ctx, 'job_openings', input.id, missing()) : null;
    // The stored link goes along with the new one, which lets the check tell a link that was
    // already there from a changed one. A new opening has none stored.
    assertLink(ctx, 'departments', department_id, stored?.department_id, msg('errors.missing.department'));
    assertLink(ctx, 'users', hiring_manager_id, stored?.hiring_manager_id, msg('errors.missing.person'));
    if (stored) updateRow(ctx, 'job_openings', stored.id, values);
    // `opened_on` is given only on insert, so later edits and a reopening keep the first day.
    const id = stored?.id ?? insertRow(ctx, 'job_openings', { ...values, opened_on: today(ctx) });
    audit(ctx, 'recruitment.opening_saved', 'job_opening', id, null, { title, status });
    return id;
  });
}
