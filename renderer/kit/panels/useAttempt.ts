import { useCallback, useState } from 'react';
import { errorMessage, failureNotice } from '../../core/refusals.ts';
import { type ConfirmOptions, useConfirm } from './Confirm.tsx';
import { useToast } from './Toast.tsx';

export type AttemptOptions = {
  /** What the person must confirm first. */
  ask?: ConfirmOptions;
  /** Told in a toast when it went well. */
  done?: string;
  /** The title of the toast that gives the reason when it did not. Without it the reason is in `error`. */
  failed?: string;
  /** Takes the refusal too: a form marks the fields that it names. */
  refused?: (failure: unknown) => void;
};

/** For what a button sets off: `attempt` runs it, tells how it ended and answers whether it went well. */
export function useAttempt() {
  const { push } = useToast();
  const confirm = useConfirm();
  // A count, because runs can overlap: the first to end must not report the others as ended.
  const [running, setRunning] = useState(0);
  const [error, setError] = useState('');
  const attempt = useCallback(
    async (
      work: () => Promise<unknown>,
      { ask, done, failed, refused }: AttemptOptions = {},
    ): Promise<boolean> => {
      if (ask && !(await confirm(ask))) return false;
      setRunning((count) => count + 1);
      setError('');
      try {
        await work();
        if (done) push({ title: done, level: 'success' });
        return true;
      } catch (failure) {
        refused?.(failure);
        if (failed) push(failureNotice(failed, failure));
        else setError(errorMessage(failure));
        return false;
      } finally {
        setRunning((count) => count - 1);
      }
    },
    [push, confirm],
  );
  return { busy: running > 0, error, attempt };
}
