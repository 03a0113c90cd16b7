import { useState } from 'react';
import { readPreference, savePreference } from '../core/preferences.ts';

export const PAGE_SIZES: readonly number[] = [25, 50, 100, 200];
export const DEFAULT_PAGE_SIZE = 25;

const storageKey = (list: string) => `zorvaline.page-size.${list}`;

/** How many rows a list shows at a time, remembered on this computer under the list's name. */
export function usePageSize(list: string, onChange?: (size: number) => void) {
  const [pageSize, setPageSize] = useState(() => remembered(list));
  return {
    pageSize,
    set(size: number) {
      setPageSize(size);
      savePreference(storageKey(list), String(size));
      onChange?.(size);
    },
  };
}

function remembered(list: string): number {
  const size = Number(readPreference(storageKey(list)));
  return PAGE_SIZES.includes(size) ? size : DEFAULT_PAGE_SIZE;
}
