import { flushSync } from 'react-dom';
import { useT } from '../../core/language.ts';
import { useToast } from '../panels/Toast.tsx';
import { typeInto, useBarcodeScanner } from './useBarcodeScanner.ts';

/**
 * Puts what is scanned into the search of the page, or of the dialog over it, unless the screen listens for codes itself.
 * After a tap or while a quantity is typed something else has the focus. If the list went on showing the goods before, the
 * next ones would be taken for them.
 */
export function SearchScanner() {
  const { t } = useT();
  const { push } = useToast();
  useBarcodeScanner((code) => {
    const boxes = [...document.querySelectorAll<HTMLInputElement>('input[type="search"]:enabled')];
    const shown = boxes.filter((box) => box.checkVisibility());
    const box = shown.find((one) => !one.closest('[inert]'));
    if (box) searchFor(box, code);
    // The next scan is on its way, so a code that belongs to the lines under a question is named.
    else if (shown.some(({ role }) => role === 'combobox'))
      push({
        level: 'warning',
        title: t('common.product_picker.not_added', { code }),
        body: t('pos.till.scan.answer_first', { code }),
      });
  });
  return null;
}

/** As if the code had been scanned into the search. */
export function searchFor(box: HTMLInputElement, code: string): void {
  box.focus();
  box.select();
  flushSync(() => typeInto(box, code));
  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  if (document.activeElement === box) box.select();
}
