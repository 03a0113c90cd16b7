import { isCalendarDay } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid } from '../../errors.ts';

/** The schemas let "2026-02-31" pass, which must not be stored. */
export function requireDay(text: string, field: string): string {
  if (!isCalendarDay(text)) throw invalid(msg('errors.hr.date_format', { field }), { field });
  return text;
}

export function optionalDay(text: string | null | undefined, field: string): string | null {
  return text ? requireDay(text, field) : null;
}

/** Trimmed and cut; null when nothing is left. */
export function optionalText(text: string | null | undefined, longest: number): string | null {
  return text?.trim().slice(0, longest) || null;
}

export function requirePerson(ctx: ServiceContext, userId: number): Tables['users'] {
  return requireRow(ctx, 'users', userId, msg('errors.missing.person'));
}
