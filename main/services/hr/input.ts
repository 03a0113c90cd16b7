import { createHash } from 'node:crypto';
import { isCalendarDay } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid } from '../../errors.ts';

/** The schemas let "2026-02-31" pass, which must not be stored. Nor may a year whose neighbours lack four digits. */
export function requireDay(text: string, field: string): string {
  if (!isCalendarDay(text) || text < '1001' || text >= '9999') {
    throw invalid(msg('errors.hr.date_format', { field }), { field });
  }
  return text;
}

export function optionalDay(text: string | null | undefined, field: string): string | null {
  return text ? requireDay(text, field) : null;
}

/** Trimmed and cut; null when nothing is left. */
export function optionalText(text: string | null | undefined, longest: number): string | null {
  return text?.trim().slice(0, longest) || null;
}

/** "Study leave" gives "study_leave". A name in another script leaves no letters, so a digest keeps such names apart. */
export function codeFrom(text: string, prefix: string): string {
  const lower = text.toLowerCase();
  const code = lower
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 40);
  return code || `${prefix}_${createHash('sha256').update(lower).digest('hex').slice(0, 8)}`;
}

export function requirePerson(ctx: ServiceContext, userId: number): Tables['users'] {
  return requireRow(ctx, 'users', userId, msg('errors.missing.person'));
}
