/*
 * Turns an update status into one line of text by testing its flags in a fixed order, where the
 * first match wins.
 */
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { UpdateStatus } from '../../../../shared/updates/updates.ts';

/** What the last check for updates found; empty before the first. */
export function updateStatusText({ t }: Translator, status: UpdateStatus | null | undefined): string {
  // Tested before the rest, so a running check hides the previous result or error.
  if (status?.checking) return t('settings.business.update_checking');
  if (!status?.supported) return t('settings.business.update_unsupported');
  if (status.error) return t('settings.business.update_check_failed');
  const { version } = status;
  // Without a usable version nothing can be announced, and a finished check is needed before it
  // may say up to date.
  if (!status.available || !version) return status.last_checked_at ? t('settings.business.up_to_date') : '';
  // Reload and store updates are settled first, so the download flags below matter just for other
  // modes.
  if (status.mode === 'reload') return t('settings.business.update_reload', { version });
  if (status.mode === 'store') return t('settings.business.update_store', { version });
  if (status.downloaded) return t('settings.business.update_ready', { version });
  if (status.downloading) return t('settings.business.update_downloading', { version });
  if (status.deferred) return t('settings.business.update_deferred', { version });
  return t('settings.business.update_available', { version });
}
