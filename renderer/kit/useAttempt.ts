import { useCallback, useState } from 'react';
import { errorMessage } from '../core/refusals.ts';
import { type ConfirmOptions, useConfirm } from './Confirm.tsx';
import { useToast } from './Toast.tsx';

export type AttemptOptions = {
  /** What the person must confirm first. */
  ask?: ConfirmOptions;
  /** Told in a toast when it went well. */
  done?: string;
  /** The title of the toast that gives the reason when it did not. Forms leave it out and show `error`. */
  failed?: string;
  /** Takes the refusal too: a form marks the fields that it names. */
  refused?: (failure: unknown) => void;
};

/** For what a button sets off: `attempt` runs it, tells how it ended and answers whether it went well. */
export function useAttempt() {
  const { push } = useToast();
  const confirm = useConfirm();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const attempt = useCallback(
    async (
      work: () => Promise<unknown>,
      { ask, done, failed, refused }: AttemptOptions = {},
    ): Promise<boolean> => {
      if (ask && !(await confirm(ask))) return false;
      setBusy(true);
      setError('');
      try {
        await work();
        if (done) push({ title: done, level: 'success' });
        return true;
      } catch (failure) {
        refused?.(failure);
        const reason = errorMessage(failure);
        if (failed) push({ title: failed, body: reason, level: 'error' });
        else setError(reason);
        return false;
      } finally {
        setBusy(false);
      }
    },
    [push, confirm],
  );
  return { busy, error, attempt };
}
