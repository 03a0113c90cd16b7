import { useEffect, useRef } from 'react';

import { useBarcodeScanner, useShortcuts } from '../../../kit/index.ts';
import { openOrderDiscount } from '../actions/cart.ts';
import { openPay, payNow } from '../actions/checkout.ts';
import { holdSale } from '../actions/held.ts';
import { openRegister } from '../actions/register.ts';
import { scan } from '../actions/scan.ts';
import { changeSale, closeSheet, openSheet, type Till } from '../actions/till.ts';
import { offersWork } from '../actions/work.ts';
import { moveSelection } from '../sale/sale.ts';
import { focusSearch } from './SearchBox.tsx';

/** Some scanners end a code with two Enters. */
const SECOND_ENTER_MS = 300;

/** Less than a person notices, and more than a till needs to look a code up. */
const ANSWER_MS = 50;

/**
 * Takes what a scanner typed out of the search box. That waits for the new line, which a frame drawn for the box alone would
 * hold up, but not for the next key, which the box would lose.
 */
function emptySearch({ search }: Till, answered: Promise<unknown>): void {
  const emptied = new AbortController();
  function empty() {
    if (emptied.signal.aborted) return;
    emptied.abort();
    window.clearTimeout(timer);
    search.setState('');
  }
  const timer = window.setTimeout(empty, ANSWER_MS);
  window.addEventListener('keydown', empty, { capture: true, signal: emptied.signal });
  void answered.then(empty);
}

/** The scanner, the function keys, and those that choose and open a line of the cart, as in any list. */
export function useTillKeys(till: Till): void {
  const scannedAt = useRef(Number.NEGATIVE_INFINITY);
  useBarcodeScanner((code) => {
    scannedAt.current = performance.now();
    emptySearch(till, scan(till, code));
  });

  // Also while they do nothing: F5 would reload the window, and the cart with it.
  useEffect(() => {
    const keepFromWindow = (event: KeyboardEvent) => /^F[1-9]$/.test(event.key) && event.preventDefault();
    window.addEventListener('keydown', keepFromWindow, { capture: true });
    return () => window.removeEventListener('keydown', keepFromWindow, { capture: true });
  }, []);

  /** No key acts while the till is busy, or behind a dialog that is not the till's one open sheet. */
  const functionKey = (action: () => unknown) => (event: KeyboardEvent) => {
    const { busy, sheet } = till.getState();
    const dialogs = document.querySelectorAll('.sheet-layer:not(.closing)').length;
    if (event.repeat || busy || sheet?.kind === 'shiftClosed' || dialogs > (sheet ? 1 : 0)) return;
    void action();
  };
  /** The payment sheet gives these keys a meaning of its own, which keeps its part payments. */
  const outsidePayment = (action: () => unknown) =>
    functionKey(() => till.getState().sheet?.kind === 'pay' || action());

  const cartKey = (action: (event: KeyboardEvent) => void) => (event: KeyboardEvent) => {
    const { busy, sheet } = till.getState();
    const modified = event.ctrlKey || event.altKey || event.metaKey;
    const elsewhere = (event.target as Element).matches('input:not(:placeholder-shown), [aria-expanded]');
    if (busy || sheet || modified || elsewhere || event.defaultPrevented) return;
    if (!document.documentElement.hasAttribute('data-sheet-open')) action(event);
  };
  const arrow = (action: () => void) =>
    cartKey((event) => {
      event.preventDefault();
      action();
    });

  useShortcuts({
    F1: functionKey(() => {
      if (!till.getState().sheet) return focusSearch();
      closeSheet(till);
      requestAnimationFrame(focusSearch);
    }),
    F2: functionKey(() => openSheet(till, { kind: 'customer' })),
    F3: functionKey(() => openSheet(till, { kind: 'held' })),
    F4: functionKey(() => holdSale(till)),
    F5: functionKey(() => offersWork(till.host.app()) && openSheet(till, { kind: 'work', found: null })),
    F6: functionKey(() => openOrderDiscount(till)),
    F7: functionKey(() => openRegister(till)),
    F8: outsidePayment(() => openPay(till)),
    F9: outsidePayment(() => payNow(till, 'cash')),
    ArrowUp: arrow(() => changeSale(till, (sale) => moveSelection(sale, -1))),
    ArrowDown: arrow(() => changeSale(till, (sale) => moveSelection(sale, 1))),
    Enter: cartKey((event) => {
      const afterScan = event.timeStamp - scannedAt.current < SECOND_ENTER_MS;
      if (afterScan) event.preventDefault();
      if (afterScan || event.repeat || (event.target as Element).matches('button, a')) return;
      if (till.getState().sale.selected) openSheet(till, { kind: 'line' });
    }),
  });
}
