import { RefreshCw, WifiOff } from 'lucide-react';
import { useState } from 'react';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { RestartToFinish, useLeaveQuestion } from '../../features/link/index.ts';
import { Button, Card, Icon, Row, useAttempt } from '../../kit/index.ts';
import './connection.css';

/** Fills the window of a linked till that could not load the business from its main till. */
export default function LanUnreachable() {
  const { t } = useT();
  const message = useApp((app) => app.error);
  const load = useApp((app) => app.load);
  const ask = useLeaveQuestion();
  const retrying = useAttempt();
  const leaving = useAttempt();
  const [hasLeft, setHasLeft] = useState(false);

  async function leave() {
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
            <Button
              type="button"
              variant="primary"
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
