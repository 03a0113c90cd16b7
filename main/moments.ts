import { type MessageDescriptor, msg } from '../shared/i18n/descriptor.ts';
import { invalid } from './errors.ts';

/** A time from a request as the UTC text that is stored. A text that is no ISO date or time is refused. */
export function requireMoment(text: string, field: string, refusal?: MessageDescriptor): string {
  const time = /^\d{4}-\d{2}-\d{2}/.test(text) ? Date.parse(text) : Number.NaN;
  if (Number.isNaN(time))
    throw invalid(refusal ?? msg('errors.validation.field_invalid', { field }), { field });
  return new Date(time).toISOString();
}
