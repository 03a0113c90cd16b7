/*
 * Lists, adds, changes and removes public holidays. Both kinds of reading go through one range
 * query that skips deleted rows, and saving uses the same query to see whether a day is already
 * taken. A save runs in one transaction, so the check, the write and the audit entry succeed or
 * fail together.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { freeUuid } from '../../../db/identities.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { requireDay } from '../input.ts';
import type { Holiday } from './records.ts';

/** Of one calendar year; by default this one. */
export function listHolidays(ctx: ServiceContext, filter: ChannelData<'leave.holidays'> = {}): Holiday[] {
  const year = filter.year ?? today(ctx).slice(0, 4);
  return holidaysBetween(ctx, `${year}-01-01`, `${year}-12-31`);
}

/**
 * Both ends are included. The dates are compared as text, so they have to be in the form
 * 2090-03-06 for the order to be right.
 */
export function holidaysBetween(ctx: ServiceContext, from: string, to: string): Holiday[] {
  return ctx.db
    .prepare<Holiday>(
      `SELECT id, holiday_date, name FROM public_holidays
       WHERE holiday_date BETWEEN ? AND ? AND deleted_at IS NULL ORDER BY holiday_date`,
    )
    .all(from, to);
}

export function saveHoliday(ctx: ServiceContext, input: ChannelData<'leave.saveHoliday'>): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    if (input.id) requireRow(ctx, 'public_holidays', input.id, msg('errors.missing.holiday'));
    // Removing comes before the checks below, so it needs neither a date nor a name. The row stays
    // and only gets a deletion time.
    if (input.id && input.remove) {
      updateRow(ctx, 'public_holidays', input.id, { deleted_at: now() });
      audit(ctx, 'leave.holiday_removed', 'public_holiday', input.id);
      return input.id;
    }

    const date = requireDay(input.holiday_date, 'holiday_date');
    if (!input.name) throw invalid(msg('errors.leave.name_the_holiday'), { field: 'name' });
    // The range is a single day. A holiday that keeps its date finds itself here, which is no
    // clash; a new one has no id, so whatever is found refuses it.
    if (holidaysBetween(ctx, date, date).some(({ id }) => id !== input.id)) {
      throw invalid(msg('errors.leave.holiday_exists', { date }), { field: 'holiday_date' });
    }
    const values = { holiday_date: date, name: input.name };
    if (input.id) updateRow(ctx, 'public_holidays', input.id, values);
    // Two computers that add the same day make one holiday.
    const uuid = freeUuid(ctx.db, 'public_holidays', `holiday-${date}`);
    const id = input.id ?? insertRow(ctx, 'public_holidays', { ...values, uuid });
    audit(ctx, 'leave.holiday_saved', 'public_holiday', id, null, values);
    return id;
  });
}
