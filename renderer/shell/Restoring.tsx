import { useEffect, useState } from 'react';

import { call, onEvent } from '../core/calls.ts';
import { useT } from '../core/language.ts';
import { Modal, Spinner } from '../kit/index.ts';

const ASK_AGAIN_MS = 2000;

/** Covers every window from the moment at which a restore was confirmed: what is recorded now would be lost. */
export function Restoring() {
  const { t } = useT();
  const [isActive, setActive] = useState(false);
  useEffect(() => onEvent('event.restoring', ({ active }) => setActive(active)), []);
  useEffect(() => {
    if (!isActive) return;
    // A linked till's window outlives the restart, and starts afresh once the main till answers again.
    const timer = setInterval(() => {
      call('app.bootstrap').then(
        () => location.reload(),
        () => {},
      );
    }, ASK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isActive]);
  if (!isActive) return null;
  return (
    <Modal size="sm" dismissible={false} title={t('shell.restoring.title')} onClose={() => {}}>
      <Spinner label={t('shell.restoring.message')} />
    </Modal>
  );
}
