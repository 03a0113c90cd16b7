import { useEffect, useRef, useState } from 'react';

import { call, onEvent } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { PreparingBackup } from '../../features/existingBusiness/index.ts';
import { useToast } from '../../kit/index.ts';

type Work = (isCurrent: () => boolean) => Promise<unknown>;

/**
 * Runs the parts of a restore that take long behind a sheet with a Cancel button: `sheet` is to be drawn. The main
 * process asks the last question itself.
 */
export function useRestore() {
  const { t } = useT();
  const toast = useToast();
  const [isRunning, setRunning] = useState(false);
  const latest = useRef(0);
  const isConfirmed = useRef(false);
  useEffect(
    () =>
      onEvent('event.restoring', ({ active }) => {
        isConfirmed.current = active;
      }),
    [],
  );

  /** Rejects only through `refused`, when that is given; what was cancelled ends without a word. */
  async function prepare(work: Work, refused?: (failure: unknown) => boolean): Promise<void> {
    const own = ++latest.current;
    const isCurrent = () => latest.current === own;
    setRunning(true);
    try {
      await work(isCurrent);
    } catch (failure) {
      // The main till restarts before a linked one has its answer.
      if (!isCurrent() || isConfirmed.current || refused?.(failure)) return;
      toast.push({
        title: t('settings.backup.cloud.toast.restore_failed'),
        body: errorMessage(failure),
        level: 'error',
      });
    } finally {
      if (isCurrent()) setRunning(false);
    }
  }

  function cancel() {
    latest.current += 1;
    setRunning(false);
    call('backup.stopRestore').catch(() => {});
  }

  return { prepare, isRunning, sheet: isRunning && <PreparingBackup onCancel={cancel} /> };
}
