/*
 * Writes and reads the timeline of events in a person's employment. Other services record events
 * directly, while those entered by a user are checked first and audited. Reading withholds the
 * details of pay changes from anyone without the right to see that person's sensitive data.
 */
import { EVENT_KINDS, isOneOf } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow } from '../../../db/rows.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { audit } from '../../audit/audit.ts';
import { seesSensitive } from '../access.ts';
import { requireDay, requirePerson } from '../input.ts';
import type { HrEvent } from '../records.ts';

/**
 * Checks neither the kind nor the date and opens no transaction, so callers see to both. An empty
 * summary is stored as null.
 */
export function recordEvent(
  ctx: ServiceContext,
  userId: number,
  kind: string,
  eventDate: string,
  summary?: string | null,
  details?: object,
): number {
  return insertRow(ctx, 'hr_events', {
    user_id: userId,
    kind,
    event_date: eventDate,
    summary: summary || null,
    details_json: details ? JSON.stringify(details) : null,
    recorded_by: ctx.user?.id,
  });
}

export function addEvent(
  ctx: ServiceContext,
  { user_id, kind, event_date, summary }: ChannelData<'hr.addEvent'>,
): number {
  requireUser(ctx);
  // Only the kinds in EVENT_KINDS can be entered by hand; recordEvent itself takes any kind.
  if (!isOneOf(EVENT_KINDS, kind)) throw invalid(msg('errors.hr.event_kind'));
  requireDay(event_date, 'event_date');
  return ctx.db.transaction(() => {
    requirePerson(ctx, user_id);
    const id = recordEvent(ctx, user_id, kind, event_date, summary);
    audit(ctx, 'hr.event_added', 'user', user_id, null, { kind });
    return id;
  });
}

/** Newest first. */
export function history(ctx: ServiceContext, userId: number): HrEvent[] {
  const hidesPay = !seesSensitive(ctx, userId);
  return ctx.db
    .prepare<Omit<HrEvent, 'details'>>(
      `SELECT e.id, e.kind, e.event_date, e.summary, e.details_json, e.created_at, u.full_name AS recorded_by_name
       FROM hr_events e LEFT JOIN users u ON u.id = e.recorded_by
       WHERE e.user_id = ? AND e.deleted_at IS NULL ORDER BY e.event_date DESC, e.id DESC`,
    )
    .all(userId)
    .map((event) => {
      // The event itself stays visible with its date and summary. Both the raw JSON and the parsed
      // details must go, as either would show the amounts.
      if (hidesPay && event.kind === 'pay_changed') return { ...event, details_json: null, details: null };
      const details = parseJson(event.details_json);
      // Spreading null gives an empty object, so an event without details reads as {}, while null
      // marks details that were withheld.
      return { ...event, details: typeof details === 'object' ? { ...details } : {} };
    });
}
