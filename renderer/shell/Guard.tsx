import type { ReactNode } from 'react';

import { NAV_ITEMS } from '../../shared/navigation/navItems.ts';
import { type AppState, useApp } from '../core/app.ts';
import type { PageGuard, PageRoute } from '../core/pages.ts';
import { ClosedPage } from '../features/page/index.ts';

/** What keeps the signed-in person out of a page. The module is looked at first. */
export function closedBy(
  { module, anyModule, permission }: PageGuard,
  { moduleOn, can }: Pick<AppState, 'moduleOn' | 'can'>,
): 'module' | 'permission' | null {
  if ((module && !moduleOn(module)) || (anyModule && !anyModule.some(moduleOn))) return 'module';
  return permission && !can(permission) ? 'permission' : null;
}

/** Shows a page only where its module is on and the person holds its permission. */
export function Guard({ children, ...guard }: PageGuard & { children: ReactNode }) {
  const closed = useApp((app) => closedBy(guard, app));
  return closed ? <ClosedPage by={closed} /> : children;
}

/** A page's own guard, else that of the menu entry it belongs to: "/sales/7" is guarded as "/sales" is. */
export function guardOf({ path, guard }: Pick<PageRoute, 'path' | 'guard'>): PageGuard {
  if (guard) return guard;
  const entry = NAV_ITEMS.filter((item) => item.path === path || path.startsWith(`${item.path}/`)).sort(
    (a, b) => b.path.length - a.path.length,
  )[0];
  if (entry) return { module: entry.module, permission: entry.permission };
  throw new Error(`The page ${path} has no menu entry to take its guard from: give it one of its own`);
}
