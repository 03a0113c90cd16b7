import { flushSync } from 'react-dom';
import { useT } from '../../core/language.ts';
import { useToast } from '../panels/Toast.tsx';
import { pressEnter, typeInto, useBarcodeScanner } from './useBarcodeScanner.ts';

const SEARCH = 'input[type="search"]:enabled';
/** A field of a form for the code on the goods or card that the form is about. */
const OWN_CODE = 'input[data-holds-code="true"]:enabled';

/**
 * Puts what is scanned into the search of the page, or of the dialog over it, unless the screen listens for codes itself.
 * After a tap or while a quantity is typed something else has the focus. If the list went on showing the goods before, the
 * next ones would be taken for them. A form's own code comes first, until it is filled in.
 */
export function SearchScanner() {
  const { t } = useT();
  const { push } = useToast();
  useBarcodeScanner((code) => {
    const shown = (fields: string) =>
      [...document.querySelectorAll<HTMLInputElement>(fields)].filter((field) => field.checkVisibility());
    const inReach = (field: HTMLInputElement) => !field.closest('[inert]');
    const searches = shown(SEARCH);
    const ownCode = shown(OWN_CODE).find((one) => inReach(one) && one.value === '');
    const field = ownCode ?? searches.find(inReach);
    if (field) scanInto(field, code);
    // The next scan is on its way, so a code that belongs to the lines under a question is named.
    else if (searches.some(({ role }) => role === 'combobox'))
      push({
        level: 'warning',
        title: t('common.product_picker.not_added', { code }),
        body: t('pos.till.scan.answer_first', { code }),
      });
  });
  return null;
}

function scanInto(field: HTMLInputElement, code: string): void {
  field.focus();
  field.select();
  flushSync(() => typeInto(field, code));
  pressEnter(field);
}
