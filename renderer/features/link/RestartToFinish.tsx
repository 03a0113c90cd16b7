/*
 * Shows a warning with a button that asks the main process to restart.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';

import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, Notice } from '../../kit/index.ts';

export function RestartToFinish({ message }: { message: string }) {
  const { t } = useT();
  const [busy, setBusy] = useState(false);

  async function restart() {
    setBusy(true);
    const answer = await call('lan.restart').catch(() => null);
    // The button is freed only if no restart is coming, which includes a failed call, turned into
    // null above. Otherwise it stays busy until the restart takes the window away.
    if (!answer?.restarting) setBusy(false);
  }

  return (
    <Notice
      tone="warn"
      action={
        <Button type="button" variant="primary" icon={RefreshCw} loading={busy} onClick={restart}>
          {t('settings.lan.restart_now')}
        </Button>
      }
    >
      {message}
    </Notice>
  );
}
