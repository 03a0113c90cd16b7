/*
 * Shows the error message held in the app store and offers the ways out of it: load again, unlink
 * this till, or update it when the error is a version mismatch. Retrying runs the store's own
 * load, while unlinking goes through a call that takes the leave question with it. Each of the two
 * has its own attempt, so a running retry does not mark the leave button as loading.
 */
import { Download, RefreshCw, WifiOff } from 'lucide-react';
import { useEffect, useState } from 'react';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { RestartToFinish, useLeaveQuestion } from '../../features/link/index.ts';
import { Button, Card, Icon, Row, useAttempt } from '../../kit/index.ts';
import { useUpdatePrompt } from '../../shell/update/useUpdatePrompt.ts';
import './connection.css';

/** Fills the window of a linked till that could not load the business from its main till. */
export default function LanUnreachable() {
  const { t } = useT();
  const message = useApp((app) => app.error);
  const isOtherVersion = useApp((app) => app.errorCode === 'lan_version_mismatch');
  const load = useApp((app) => app.load);
  const ask = useLeaveQuestion();
  const retrying = useAttempt();
  const leaving = useAttempt();
  const [hasLeft, setHasLeft] = useState(false);
  const update = useUpdatePrompt(false);
  // Nobody can sign in on a till that is older than its main till, so it is updated from here.
  const offersUpdate = isOtherVersion && update.stage !== null;

  // Runs on mount and again when the mismatch flag changes. A failed check is swallowed on
  // purpose: the message, the retry and the leave button stay usable without an update.
  useEffect(() => {
    if (isOtherVersion)
      call('updates.check').then(
        (found) => useApp.setState({ update: found }),
        () => {},
      );
  }, [isOtherVersion]);

  async function leave() {
    // The attempt's boolean result decides the view. False keeps the buttons for another try,
    // while true replaces them all with the restart message, so nothing can be retried or unlinked
    // twice from here.
    setHasLeft(await leaving.attempt(() => call('lan.unlink'), { ask, failed: t('settings.lan.could_not') }));
  }

  return (
    <main className="gate">
      <Card className="lan-unreachable">
        <Icon icon={WifiOff} size={44} />
        <h1>{t('settings.lan.unreachable_title')}</h1>
        <p>{message}</p>
        {hasLeft ? (
          <RestartToFinish message={t('settings.lan.restart_standalone')} />
        ) : (
          <Row>
            {offersUpdate && (
              <Button
                type="button"
                variant="primary"
                icon={Download}
                loading={update.busy || update.stage === 'downloading'}
                onClick={() => update.go()}
              >
                {update.stage === 'downloading'
                  ? t('shell.update.downloading', { version: update.version })
                  : t('shell.update.button')}
              </Button>
            )}
            <Button
              type="button"
              variant={offersUpdate ? 'ghost' : 'primary'}
              icon={RefreshCw}
              loading={retrying.busy}
              onClick={() => retrying.attempt(load)}
            >
              {t('common.actions.try_again')}
            </Button>
            <Button type="button" loading={leaving.busy} onClick={leave}>
              {t('settings.lan.leave')}
            </Button>
          </Row>
        )}
      </Card>
    </main>
  );
}
