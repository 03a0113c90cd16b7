import type { MenuItem } from '../../../shared/navigation/menu.ts';
import type { NavKey } from '../../../shared/navigation/navItems.ts';
import { useQuery } from '../../core/queries.ts';
import type { Menu } from './menu.ts';

/** How much waits for the person behind an entry of the menu, what is folded into it included. */
export type CountFor = (item: MenuItem) => number;

/** Asked while somebody looks. An entry that can have something waiting gets its line in `counts`. */
export function useWaiting(menu: Menu, enabled: boolean): CountFor {
  const whenOffered = (key: NavKey) => ({ enabled: enabled && menu.items.some((item) => item.key === key) });
  const requests = useQuery('approvals.list', { scope: 'waiting' }, whenOffered('approvals'));
  const direct = useQuery('staff.approvals', undefined, whenOffered('approvals'));
  const atTables = useQuery('qr.orders', { channel: 'table', limit: 1 }, whenOffered('tables'));
  const ahead = useQuery('qrCatalogue.orders', { limit: 1 }, whenOffered('order_ahead'));
  const counts = new Map<NavKey, number | undefined>([
    ['approvals', (requests.data?.length ?? 0) + (direct.data?.total ?? 0)],
    ['tables', atTables.data?.waiting],
    ['order_ahead', ahead.data?.waiting],
  ]);
  const countFor: CountFor = ({ key, children = [] }) =>
    children.reduce((sum, child) => sum + countFor(child), counts.get(key) ?? 0);
  return countFor;
}
