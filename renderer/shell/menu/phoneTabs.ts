import type { NavKey } from '../../../shared/navigation/navItems.ts';

/** The order in which menu entries claim a phone's four tabs. */
const PHONE_PRIORITY: readonly NavKey[] = [
  'pos',
  'dashboard',
  'sales',
  'tickets',
  'jobs',
  'tables',
  'my_floor',
  'products',
  'inventory',
  'customers',
];

const TABS = 4;

/** Everything that is no tab stays in the order of the menu. */
export function splitForPhone<Item extends { key: string }>(
  items: readonly Item[],
): { tabs: Item[]; overflow: Item[] } {
  const place = ({ key }: Item) => {
    const at = PHONE_PRIORITY.indexOf(key as NavKey);
    return at < 0 ? PHONE_PRIORITY.length : at;
  };
  const tabs = [...items].sort((a, b) => place(a) - place(b)).slice(0, TABS);
  return { tabs, overflow: items.filter((item) => !tabs.includes(item)) };
}
