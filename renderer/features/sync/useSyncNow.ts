/*
 * Starts a sync on demand: the status that comes back goes into the app store first, and the toast
 * is then worded from that same status.
 */
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { useAttempt, useToast } from '../../kit/index.ts';

/** Runs a sync pass and reports in a toast. Offer it only where `allowed` is set. */
export function useSyncNow() {
  const { t } = useT();
  const toast = useToast();
  const { attempt, busy } = useAttempt();
  const allowed = useApp((app) => app.can('sync.manage') && Boolean(app.modules?.sync));

  async function run() {
    const status = await call('sync.runNow');
    useApp.getState().setSync(status);
    // An error is reported only when no pass is in progress; with sync not enabled, the text for
    // that takes its place, and either one makes the toast a warning.
    const problem = status.enabled ? !status.in_progress && status.last_error : t('settings.sync.toast.off');
    toast.push(
      problem
        ? { title: t('settings.sync.toast.failed'), body: storedText(problem), level: 'warning' }
        : { title: t('settings.sync.toast.started'), level: 'info' },
    );
  }

  return { allowed, busy, syncNow: () => attempt(run, { failed: t('settings.sync.toast.failed') }) };
}
