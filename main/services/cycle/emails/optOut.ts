/** What the reader of an e-mail could opt out of. The mail relay turns the key and its label into a link. */

import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import type { OutboxRow } from '../../messages/records.ts';
import { isEventKind } from '../eventKinds.ts';

/**
 * Finds the key from where the message came from. Null means that the message offers nothing to
 * opt out of, as for other channels or an unknown source.
 */
export function optOutKey(
  ctx: ServiceContext,
  { channel, source, source_id }: Pick<OutboxRow, 'channel' | 'source' | 'source_id'>,
): string | null {
  if (channel !== 'email' || !source) return null;
  switch (source) {
    case 'report_schedule':
      return source_id && `schedule:${source_id}`;
    case 'report_run': {
      // A missing or non-numeric id becomes 0, so the lookup gets a number and not NaN.
      const run = findRow(ctx, 'report_runs', Number(source_id) || 0);
      // A run leads back to its schedule, so opting out covers later runs too. Test runs and runs
      // without a schedule have no key.
      return run?.schedule_id && !run.is_test ? `schedule:${run.schedule_id}` : null;
    }
    case 'reminder.daily_digest':
      return 'digest';
    case 'ai_brief':
      return 'ai_brief';
    case 'crm_campaign':
      return 'marketing';
    default:
      return isEventKind(source) || source === 'support_request' ? `event:${source}` : null;
  }
}

export function optOutLabel(
  ctx: ServiceContext,
  t: Translator,
  key: string,
  subject: string | null,
): string | null {
  // Keys such as `digest` have no colon, which leaves `name` empty.
  const [family, name = ''] = key.split(':');
  if (family === 'event') return isEventKind(name) ? t.t(`notifications.event.${name}`) : null;
  // The schedule may have been deleted since, and then the subject of the message serves as its
  // label.
  if (family === 'schedule') return findRow(ctx, 'report_schedules', Number(name) || 0)?.name ?? subject;
  return family === 'marketing' ? null : subject;
}

/** The footer line that says why the reader gets the e-mail. */
export function optOutReason(t: Translator, key: string, business: string): string {
  if (key === 'marketing') return t.t('notifications.email.reason_marketing', { business });
  // These keys stand for reports; what is left gets the same line as staff news.
  const isReport = key.startsWith('schedule:') || key === 'digest' || key === 'ai_brief';
  return isReport ? t.t('notifications.email.reason_report', { business }) : staffReason(t, business);
}

export function staffReason(t: Translator, business: string): string {
  return t.t('notifications.email.reason_staff', { business });
}
