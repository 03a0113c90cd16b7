import type { RefObject } from 'react';
import { flushSync } from 'react-dom';
import { useBarcodeScanner } from '../keyboard/useBarcodeScanner.ts';

/**
 * Takes what is scanned beside a search box into it. After a dialog or a tap, a button of the goods before has the focus. If
 * the list went on showing those, the next goods would be taken for them. `onEnter` hears the code as if it were typed.
 */
export function useSearchScanner(
  box: RefObject<HTMLInputElement | null>,
  onChange: (text: string) => void,
  { enabled = true, onEnter }: { enabled?: boolean; onEnter?: (text: string) => void } = {},
): void {
  useBarcodeScanner(
    (code) => {
      if (box.current?.closest('[inert]')) return;
      flushSync(() => onChange(code));
      box.current?.focus();
      box.current?.select();
      onEnter?.(code);
    },
    { enabled },
  );
}
