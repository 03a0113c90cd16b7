/*
 * Works out which HR dates are near: documents that expire, probations that end, birthdays and
 * work anniversaries. Documents and probations share one warning horizon and have no lower limit,
 * so overdue ones stay in the list. Celebrations look ahead from today by a fixed number of days.
 * The reminders take their dates from the same query as the list of deadlines, so both agree on
 * what is due, and they leave celebrations out.
 */
import { addDays } from '../../../../shared/days.ts';
import { nextAnniversary } from '../../../../shared/hr/dates.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { notify } from '../../notifications/notifications.ts';
import { today } from '../../settings/clock.ts';
import { warningHorizon } from '../documents/documents.ts';
import type { UpcomingDates } from '../records.ts';

/**
 * The last day is included: from 2025-06-01 the window runs up to and including 2025-06-08.
 */
const CELEBRATION_DAYS = 7;

/**
 * Shared by the queries that start from a profile. Deleted profiles and accounts fall out in the
 * join, so each query adds only its own conditions.
 */
const PEOPLE =
  'worker_profiles w JOIN users u ON u.id = w.user_id AND w.deleted_at IS NULL AND u.deleted_at IS NULL';

export function upcoming(ctx: ServiceContext): UpcomingDates {
  return { ...deadlines(ctx), ...celebrations(ctx) };
}

function deadlines(ctx: ServiceContext): Pick<UpcomingDates, 'documents' | 'probation'> {
  const horizon = warningHorizon(ctx);
  // The LEFT JOIN keeps documents that belong to nobody, with a null name. Rows without a date
  // drop out by themselves, since comparing NULL with the horizon is never true.
  return {
    documents: ctx.db
      .prepare<UpcomingDates['documents'][number]>(
        `SELECT d.id, d.title, d.expires_on, u.full_name FROM hr_documents d LEFT JOIN users u ON u.id = d.user_id
         WHERE d.deleted_at IS NULL AND d.expires_on <= ? ORDER BY d.expires_on, d.id`,
      )
      .all(horizon),
    probation: ctx.db
      .prepare<UpcomingDates['probation'][number]>(
        `SELECT w.user_id, u.full_name, w.probation_end FROM ${PEOPLE}
         WHERE w.status IN ('onboarding', 'probation') AND w.probation_end <= ? ORDER BY w.probation_end, w.id`,
      )
      .all(horizon),
  };
}

function celebrations(ctx: ServiceContext): Pick<UpcomingDates, 'birthdays' | 'anniversaries'> {
  const first = today(ctx);
  const last = addDays(first, CELEBRATION_DAYS);
  // IS NOT also keeps a profile whose status is NULL, which <> would drop.
  const people = ctx.db
    .prepare<{ user_id: number; full_name: string; date_of_birth: string | null; start_date: string | null }>(
      `SELECT w.user_id, u.full_name, w.date_of_birth, w.start_date FROM ${PEOPLE} WHERE w.status IS NOT 'left' ORDER BY w.id`,
    )
    .all();
  const birthdays: UpcomingDates['birthdays'] = [];
  const anniversaries: UpcomingDates['anniversaries'] = [];
  // Both dates are split off here, so the year of birth does not get into the answer.
  for (const { date_of_birth, start_date, ...person } of people) {
    if (date_of_birth) {
      const on = nextAnniversary(date_of_birth, first);
      if (on <= last) birthdays.push({ ...person, on });
    }
    if (start_date) {
      const on = nextAnniversary(start_date, first);
      // Counted up to the coming date, not up to today: on 2025-12-28, a start on 2020-01-02 gives
      // 2026-01-02 and 6 years. Somebody who starts today gets 0 and is left out.
      const years = Number(on.slice(0, 4)) - Number(start_date.slice(0, 4));
      if (on <= last && years >= 1) anniversaries.push({ ...person, on, years });
    }
  }
  return { birthdays, anniversaries };
}

/** Tells HR of each expiring document and each probation end, once for each date. */
export function remindHr(ctx: ServiceContext): void {
  const { documents, probation } = deadlines(ctx);
  const notice = { kind: 'hr.due', push: false };
  // One transaction for the whole run: if one notice fails, none of them is kept.
  ctx.db.transaction(() => {
    for (const { id, title, expires_on: date, full_name } of documents) {
      // A document without an owner is given the company-wide label in place of a name.
      const name = full_name ?? englishOf(msg('hr.documents.company_wide'));
      // The date is part of the key, so a later run with the same date brings the same key, while
      // a renewed document gets a new one and is announced again. Probations below work the same
      // way.
      notify(ctx, {
        ...notice,
        title: englishOf(msg('hr.notice.document_expiring', { title, name, date })),
        entity: 'hr_document',
        entity_id: id,
        dedupe_key: `hr.doc:${id}:${date}`,
      });
    }
    for (const { user_id, full_name: name, probation_end: date } of probation) {
      notify(ctx, {
        ...notice,
        title: englishOf(msg('hr.notice.probation_ending', { name, date })),
        entity: 'user',
        entity_id: user_id,
        dedupe_key: `hr.probation:${user_id}:${date}`,
      });
    }
  });
}
