import { useEffect, useState } from 'react';
import { hasUnsavedChanges } from '../kit/index.ts';

const isBusy = () => hasUnsavedChanges() || document.documentElement.hasAttribute('data-sheet-open');

/**
 * Becomes true once something is waiting and the person is in no dialog, unsaved form or sale. With `atOnce` it doesn't
 * leave others the time to open a dialog first.
 */
export function useWhenNotBusy(waiting: boolean, { atOnce = false } = {}): boolean {
  const [free, setFree] = useState(false);
  useEffect(() => {
    if (!waiting) return setFree(false);
    if (atOnce && !isBusy()) return setFree(true);
    const timer = setInterval(() => {
      if (isBusy()) return;
      clearInterval(timer);
      setFree(true);
    }, 250);
    return () => clearInterval(timer);
  }, [waiting, atOnce]);
  return free;
}
