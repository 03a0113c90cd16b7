import { useCallback, useState } from 'react';
import { errorMessage } from '../core/refusals.ts';
import { useToast } from './Toast.tsx';

export type AttemptWords = {
  /** Told when it went well; without it nothing is. */
  done?: string;
  /** Stands over the reason when it did not. */
  failed: string;
  /** Takes the refusal too: a form marks the fields that it names. */
  refused?: (failure: unknown) => void;
};

/**
 * For what a button sets off: `busy` until it is over, a toast that tells how it ended, and true as the answer when it
 * went well.
 */
export function useAttempt() {
  const { push } = useToast();
  const [busy, setBusy] = useState(false);
  const attempt = useCallback(
    async (work: () => Promise<unknown>, { done, failed, refused }: AttemptWords): Promise<boolean> => {
      setBusy(true);
      try {
        await work();
        if (done) push({ title: done, level: 'success' });
        return true;
      } catch (failure) {
        refused?.(failure);
        push({ title: failed, body: errorMessage(failure), level: 'error' });
        return false;
      } finally {
        setBusy(false);
      }
    },
    [push],
  );
  return { busy, attempt };
}
