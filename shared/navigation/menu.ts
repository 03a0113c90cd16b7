import type { ModuleSwitches } from '../business/modules.ts';
import { type NavItem, type NavKey, navItem } from './navItems.ts';
import { ALWAYS_NAV, MODULE_NAV, NAV_GROUPS, TAIL_ORDER } from './navPlaces.ts';

/** An entry of the folded menu; a head of a group carries the entries under it. */
export type MenuItem = NavItem & { readonly children?: readonly MenuItem[] };

/**
 * The flat menu of a business: the profile's own entries in its order, then what the modules bring, then what
 * every menu has, and at the foot users, audit and settings. Nobody's rights are looked at yet.
 */
export function effectiveNav(
  profile: { readonly nav: readonly NavItem[] },
  modules: ModuleSwitches,
): NavItem[] {
  const seen = new Set<NavKey>(profile.nav.map((item) => item.key));
  const paymentsFollowSales = !seen.has('payments');
  const added: NavItem[] = [];
  const fromModules = [...MODULE_NAV].flatMap(([module, keys]) => (modules[module] ? keys : []));
  for (const key of [...fromModules, ...ALWAYS_NAV]) {
    if (seen.has(key)) continue;
    seen.add(key);
    added.push(navItem(key));
  }

  const all = [...profile.nav, ...added];
  const body = all
    .filter((item) => !TAIL_ORDER.includes(item.key))
    .flatMap((item) => (item.key === 'sales' && paymentsFollowSales ? [item, navItem('payments')] : [item]));
  const foot = TAIL_ORDER.flatMap((key) => all.filter((item) => item.key === key));
  return [...body, ...foot];
}

/** Folds a person's entries into sections. A child whose head the person lacks stays at the top. */
export function buildMenuTree(nav: readonly NavItem[]): MenuItem[] {
  const present = new Map(nav.map((item) => [item.key, item]));
  const childrenOf = (head: NavKey) => (NAV_GROUPS.get(head) ?? []).flatMap((key) => present.get(key) ?? []);
  const claimed = new Set(nav.flatMap((item) => childrenOf(item.key).map((child) => child.key)));
  return nav
    .filter((item) => !claimed.has(item.key))
    .map((item) => {
      const children = childrenOf(item.key);
      return children.length > 0 ? { ...item, children } : item;
    });
}

export function flattenMenu(items: readonly MenuItem[]): MenuItem[] {
  return items.flatMap((item) => [item, ...flattenMenu(item.children ?? [])]);
}

/** The entry that best matches a route; an entry whose query also matches wins over one without a query. */
export function activeNavKey(items: readonly NavItem[], pathname: string, search = ''): NavKey | null {
  const current = new URLSearchParams(search);
  let best: NavItem | undefined;
  let bestScore = 0;
  for (const item of items) {
    const score = matchScore(item.path, pathname, current);
    if (score > bestScore) {
      best = item;
      bestScore = score;
    }
  }
  return best?.key ?? null;
}

/** 0 for no match; a longer route and each matching parameter count for more. */
function matchScore(path: string, pathname: string, current: URLSearchParams): number {
  const [route = '', query = ''] = path.split('?', 2);
  const matches = pathname === route || (route !== '/' && pathname.startsWith(`${route}/`));
  if (!matches) return 0;
  const wanted = [...new URLSearchParams(query)];
  if (wanted.some(([name, value]) => current.get(name) !== value)) return 0;
  return 1000 * wanted.length + route.length;
}
