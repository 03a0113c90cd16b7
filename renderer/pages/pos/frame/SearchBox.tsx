/*
 * Holds the till's search field, whose text lives in the till's search store rather than here, so
 * that a scan can empty it from outside. Typing writes to that store, while Enter and the down
 * arrow lead from the text to the products.
 */
import type { KeyboardEvent } from 'react';

import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { SearchInput } from '../../../kit/index.ts';
import { enterSearch } from '../actions/scan.ts';
import { focusFirstProduct } from '../catalogue/ProductGrid.tsx';
import { useSearchText, useTill, useTillSettings } from '../tillContext.ts';
import { useProductsWord } from '../words.ts';

const ID = 'till-search';

/**
 * Selects the old text too, so that the next key typed replaces it. Does nothing while no search
 * box is on the page.
 */
export function focusSearch(): void {
  const box = document.getElementById(ID);
  if (!(box instanceof HTMLInputElement)) return;
  box.focus();
  box.select();
}

export function SearchBox() {
  const { t } = useT();
  const till = useTill();
  const search = useSearchText();
  const barcodeFirst = useApp((app) => app.profile?.pos.barcodeFirst);
  const keypad = useTillSettings().till_layout === 'keypad';

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    // The scanner has taken its own Enter already.
    if (event.defaultPrevented) return;
    if (event.key === 'Escape' && !search) event.currentTarget.blur();
    // With an empty box these keys go on to the cart, where they choose and open a line.
    if (!search.trim() || (event.key !== 'Enter' && event.key !== 'ArrowDown')) return;
    // The cart's keys skip an event that was prevented, so one press can't act on both the search
    // and the cart.
    event.preventDefault();
    if (event.key === 'Enter') void enterSearch(till, focusFirstProduct);
    else focusFirstProduct();
  }

  return (
    <SearchInput
      className="till-search"
      value={search}
      placeholder={t('pos.till.search', { products: useProductsWord('pos.catalogue.products_term') })}
      shortcut="F1"
      // In the keypad layout digits belong to the keypad, and on a touch screen the keyboard would cover the till.
      autoFocus={barcodeFirst && !keypad && document.documentElement.dataset.touch !== 'on'}
      inputProps={{ id: ID, maxLength: 200, autoComplete: 'off', ...{ 'data-scan-input': 'true' } }}
      onChange={(text) => till.search.setState(text)}
      onKeyDown={onKeyDown}
    />
  );
}
