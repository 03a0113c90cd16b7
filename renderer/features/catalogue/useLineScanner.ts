import type { RefObject } from 'react';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { useBarcodeScanner, useToast } from '../../kit/index.ts';

/**
 * Hears what is scanned beside the search that adds lines to a list: while a figure of a line is typed, or nothing. The
 * next scan is on its way by then, so a code that could not be added is named.
 */
export function useLineScanner(
  search: RefObject<HTMLInputElement | null>,
  add: (code: string) => Promise<unknown>,
  enabled = true,
): void {
  const { t } = useT();
  const { push } = useToast();
  const notAdded = (code: string, level: 'warning' | 'error', body: string) =>
    push({ level, title: t('common.product_picker.not_added', { code }), body });
  useBarcodeScanner(
    (code) => {
      if (search.current?.closest('[inert]'))
        return notAdded(code, 'warning', t('pos.till.scan.answer_first', { code }));
      // What is typed next is not meant for the line before.
      search.current?.focus();
      add(code).catch((failure) => notAdded(code, 'error', errorMessage(failure)));
    },
    { enabled },
  );
}
