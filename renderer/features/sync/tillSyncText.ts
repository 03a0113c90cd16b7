import type { TillSyncSummary } from '../../../main/services/sync/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { relative } from '../../core/formatting.ts';

/** How many tills the business has, and whether they have shared their records. */
export function tillSyncText(
  { t }: Translator,
  { tills, never_synced, last_synced_at }: TillSyncSummary,
): string {
  return never_synced > 0 || !last_synced_at
    ? t('auth.sync_hint.never', { count: tills })
    : t('auth.sync_hint.last', { count: tills, when: relative(last_synced_at) });
}
