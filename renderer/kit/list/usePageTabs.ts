import { useRef } from 'react';
import type { Tab } from '../choices/Tabs.tsx';
import { useAddress } from './useAddress.ts';

export type PageTabs<Key extends string = string> = {
  tabs: readonly (Tab & { key: Key })[];
  active: Key;
  onChange(key: Key): void;
};

/**
 * The tabs of a page, for `<Page tabs>`. The open one is `?tab=` in the address; the first is the default. The rest of
 * the query belongs to the open tab, and is restored when the person returns to that tab.
 */
export function usePageTabs<const Key extends string>(
  offered: readonly [Tab & { key: Key }, ...((Tab & { key: Key }) | false)[]],
  param = 'tab',
): PageTabs<Key> {
  const { params, set } = useAddress();
  const queries = useRef(new Map<Key, Record<string, string>>());
  const tabs = offered.filter((tab) => tab !== false);
  const first = offered[0].key;
  const active = tabs.find((tab) => tab.key === params.get(param))?.key ?? first;
  return {
    tabs,
    active,
    onChange(key) {
      if (key === active) return;
      queries.current.set(active, Object.fromEntries(params));
      const cleared = Object.fromEntries([...params.keys()].map((name) => [name, null]));
      set({ ...cleared, ...queries.current.get(key), [param]: key === first ? null : key });
    },
  };
}
