/** Reports that are sent by themselves. Schedules stay on this computer. */

import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, insertRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { audit } from '../../audit/audit.ts';
import { getSettings } from '../../settings/settings.ts';
import { computeNextRun } from './nextRun.ts';
import type { ReportSchedule } from './records.ts';

type ScheduleRow = Tables['report_schedules'];

export function listSchedules({ db }: ServiceContext): ReportSchedule[] {
  return db
    .prepare<ScheduleRow>('SELECT * FROM report_schedules ORDER BY name COLLATE NOCASE, id')
    .all()
    .map(toSchedule);
}

export function getSchedule(ctx: ServiceContext, id: number): ReportSchedule | undefined {
  const row = findRow(ctx, 'report_schedules', id);
  return row && toSchedule(row);
}

/**
 * Times are stored as `toISOString` text, in UTC and of fixed width, so comparing them as text
 * compares them as moments. A schedule without a next run is never due, as null fails the
 * comparison. The longest overdue comes first.
 */
export function dueSchedules({ db }: ServiceContext, at: Date): ReportSchedule[] {
  return db
    .prepare<ScheduleRow>(
      'SELECT * FROM report_schedules WHERE is_active = 1 AND next_run_at <= ? ORDER BY next_run_at',
    )
    .all(at.toISOString())
    .map(toSchedule);
}

/** The caller has checked that the report exists. */
export function saveSchedule(
  ctx: ServiceContext,
  input: ChannelData<'notifications.saveSchedule'>,
): ReportSchedule {
  // Built before the transaction, so a time of day that `computeNextRun` rejects stops the save
  // before anything is written. Each save counts the next run afresh from now, for a paused
  // schedule too. A missing `is_active` means active, and `last_run_at` is left out so that an
  // edit keeps it.
  const row = {
    name: input.name,
    report_key: input.report_key,
    params_json: JSON.stringify(input.params ?? {}),
    frequency: input.frequency,
    day_of_week: input.day_of_week ?? null,
    day_of_month: input.day_of_month ?? null,
    time_of_day: input.time_of_day,
    email_recipients: JSON.stringify(input.email_recipients ?? []),
    whatsapp_numbers: JSON.stringify(input.whatsapp_numbers ?? []),
    is_active: input.is_active === false ? 0 : 1,
    next_run_at: computeNextRun(input, getSettings(ctx.db).timezone),
    updated_at: now(),
  };
  return ctx.db.transaction(() => {
    // An id that no longer exists throws here instead of quietly creating a new schedule. The old
    // state must be read before the update, for the audit entry.
    const before = input.id ? requireSchedule(ctx, input.id) : null;
    if (before) updateRow(ctx, 'report_schedules', before.id, row, false);
    // Only a new schedule gets `created_at`, equal to its first `updated_at`.
    const id =
      before?.id ?? insertRow(ctx, 'report_schedules', { ...row, created_at: row.updated_at }, false);
    // Read back from the table, so the audit entry and the caller both get the schedule as stored.
    const saved = requireSchedule(ctx, id);
    audit(ctx, 'notifications.schedule_saved', 'report_schedule', id, before, saved);
    return saved;
  });
}

/** Its runs stay, and still name it. */
export function deleteSchedule(ctx: ServiceContext, { id }: { id: number }): void {
  ctx.db.transaction(() => {
    // Read before the delete, both to refuse a missing schedule and because the audit entry needs
    // what is about to go.
    const before = requireSchedule(ctx, id);
    ctx.db.prepare('DELETE FROM report_schedules WHERE id = ?').run(id);
    audit(ctx, 'notifications.schedule_deleted', 'report_schedule', id, before);
  });
}

/** The next run counts from this one, so a computer that was off for a week sends once. Returns the next run. */
export function markRun(ctx: ServiceContext, id: number, at = new Date()): string {
  // For a daily 08:00 schedule last due on Monday and marked on Thursday at 09:00, this gives
  // Friday at 08:00; Tuesday to Thursday are passed over.
  const next_run_at = computeNextRun(requireSchedule(ctx, id), getSettings(ctx.db).timezone, at);
  updateRow(
    ctx,
    'report_schedules',
    id,
    { last_run_at: at.toISOString(), next_run_at, updated_at: now() },
    false,
  );
  return next_run_at;
}

/**
 * A schedule names an hour of the business's clock, which another computer may have set since the next run was worked
 * out. What is due stays due.
 */
export function followClock(ctx: ServiceContext, at = new Date()): void {
  const { timezone } = getSettings(ctx.db);
  for (const schedule of listSchedules(ctx)) {
    // Counting a due schedule again from `at` would move it into the future, and `dueSchedules`
    // would no longer find the run it still owes.
    if (!schedule.is_active || (schedule.next_run_at ?? '') <= at.toISOString()) continue;
    const next_run_at = computeNextRun(schedule, timezone, at);
    // Writes only where the moment really moved, and leaves `updated_at` alone because nobody
    // edited the schedule.
    if (next_run_at !== schedule.next_run_at)
      updateRow(ctx, 'report_schedules', schedule.id, { next_run_at }, false);
  }
}

function requireSchedule(ctx: ServiceContext, id: number): ReportSchedule {
  const schedule = getSchedule(ctx, id);
  if (!schedule) throw notFound(msg('errors.report_schedules.schedule_no_longer_exists'));
  return schedule;
}

/**
 * Turns a table row into the form the rest of the code uses: JSON text becomes values and the 1 or
 * 0 of `is_active` a boolean. `params_json` is dropped in favour of `params`.
 */
function toSchedule({ params_json, ...row }: ScheduleRow): ReportSchedule {
  const texts = (json: string) => {
    const list = parseJson(json);
    // Stored text that does not hold a list counts as no recipients, and each entry is made a
    // string.
    return Array.isArray(list) ? list.map(String) : [];
  };
  return {
    ...row,
    params: (parseJson(params_json) ?? {}) as ReportSchedule['params'],
    frequency: row.frequency as ReportSchedule['frequency'],
    email_recipients: texts(row.email_recipients),
    whatsapp_numbers: texts(row.whatsapp_numbers),
    is_active: row.is_active === 1,
  };
}
