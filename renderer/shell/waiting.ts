import type { MenuItem } from '../../shared/navigation/menu.ts';
import type { NavKey } from '../../shared/navigation/navItems.ts';
import { useQuery } from '../core/queries.ts';
import type { Menu } from './menu.ts';

/** How much waits for the person behind an entry of the menu, what is folded into it included. */
export type CountFor = (item: MenuItem) => number;

/** Asked while somebody looks. An entry that can have something waiting gets its line in `counts`. */
export function useWaiting(menu: Menu, enabled: boolean): CountFor {
  const offered = (key: NavKey) => enabled && menu.items.some((item) => item.key === key);
  const approvals = useQuery('approvals.list', { scope: 'waiting' }, { enabled: offered('approvals') });
  const counts = new Map<NavKey, number>([['approvals', approvals.data?.length ?? 0]]);
  const countFor: CountFor = ({ key, children = [] }) =>
    children.reduce((sum, child) => sum + countFor(child), counts.get(key) ?? 0);
  return countFor;
}
