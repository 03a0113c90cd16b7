/*
 * Shows the installed version, the system it runs on and the state of updates, with a button to
 * check again. The result of a check is written to the app store's update status, and the
 * component reads it back from there to build its texts. The desktop app and the other kinds check
 * by different routes but share that one status.
 */
import { RefreshCw } from 'lucide-react';

import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { dateTime, dotted } from '../../../core/formatting.ts';
import { appKind, checkHostVersion, installedVersion } from '../../../core/hostVersion.ts';
import { useT } from '../../../core/language.ts';
import { Button, useAttempt } from '../../../kit/index.ts';
import { updateStatusText } from './updateStatusText.ts';
import './business.css';

/**
 * The status is replaced only once the check has answered, so a rejected check leaves the former
 * one in place and the caller's attempt reports the failure.
 */
async function checkForUpdates(): Promise<void> {
  useApp.setState({ update: await (appKind() === 'desktop' ? call('updates.check') : checkHostVersion()) });
}

export function InstalledVersion() {
  const translator = useT();
  const { t } = translator;
  const version = useApp((app) => app.version);
  const platform = useApp((app) => app.platform);
  const status = useApp((app) => app.update);
  const { busy, attempt } = useAttempt();

  const kind = appKind();
  const computer = platform === 'darwin' ? 'macOS' : platform === 'win32' ? 'Windows' : 'Linux';
  const system = kind === 'desktop' ? computer : t(`settings.business.version_${kind}`);
  const checked = status?.last_checked_at
    ? t('settings.business.last_checked', { when: dateTime(status.last_checked_at) })
    : t('settings.business.never_checked');
  // The desktop app needs a status that says updates are supported; with no status yet there is no
  // button. Other kinds can check regardless.
  const canCheck = kind !== 'desktop' || status?.supported === true;
  // A check started here shows as running at once, before the stored status says so.
  const outcome = busy ? t('settings.business.update_checking') : updateStatusText(translator, status);
  return (
    <div className="installed-version">
      <div>
        <p className="settings-note">{t('settings.business.installed_version')}</p>
        <strong>
          {installedVersion(version)} · {system}
        </strong>
        <p className="settings-note" role="status">
          {dotted(canCheck && checked, outcome)}
        </p>
      </div>
      {canCheck && (
        <Button
          type="button"
          icon={RefreshCw}
          loading={busy || status?.checking}
          onClick={() => attempt(checkForUpdates, { failed: t('settings.business.update_check_failed') })}
        >
          {t('settings.business.check_updates')}
        </Button>
      )}
    </div>
  );
}
