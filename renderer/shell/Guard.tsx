import type { ReactNode } from 'react';

import { NAV_ITEMS } from '../../shared/navigation/navItems.ts';
import { useApp } from '../core/app.ts';
import { ErrorState } from '../kit/index.ts';
import type { PageGuard, PageRoute } from '../pages/routes.ts';

/** Shows a page only where its module is on and the person holds its permission. The module is looked at first. */
export function Guard({ module, anyModule, permission, children }: PageGuard & { children: ReactNode }) {
  const locked = useApp(({ moduleOn }) =>
    module && !moduleOn(module) ? true : anyModule !== undefined && !anyModule.some(moduleOn),
  );
  const allowed = useApp(({ can }) => !permission || can(permission));
  if (locked) {
    return (
      <ErrorState message="This feature is not enabled for your business. A manager can turn it on in Settings › Modules." />
    );
  }
  if (!allowed) return <ErrorState message="You do not have permission to open this page." />;
  return children;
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
