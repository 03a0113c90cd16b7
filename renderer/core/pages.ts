import type { ComponentType } from 'react';
import { matchPath } from 'react-router';

import type { ModuleKey } from '../../shared/business/modules.ts';
import { NAV_ITEMS } from '../../shared/navigation/navItems.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import { type AppState, useApp } from './app.ts';

/** A page's file exports its component as the default. */
export type PageModule = { default: ComponentType };

/** What opens a page. A page without a guard of its own takes the module and the permission of its menu entry. */
export type PageGuard = {
  module?: ModuleKey;
  anyModule?: readonly ModuleKey[];
  permission?: PermissionCode;
  anyPermission?: readonly PermissionCode[];
  /** A second guard that opens the page as well. */
  or?: PageGuard;
};

export type PageRoute = { path: string; page: () => Promise<PageModule>; guard?: PageGuard };

/** A screen that needs nobody to be signed in. */
export type Entrance =
  /** The first-run set-up. */
  | 'setUp'
  | 'signIn'
  /** The web copy's sign-in, and what it shows staff while their business is not set up there. */
  | 'workspaceSignIn'
  | 'ownerSetupNeeded'
  /** The main till of a linked one does not answer. The store holds the message; `load` tries again. */
  | 'lanUnreachable'
  | 'timeClock'
  | 'customerDisplay';

/** A screen that comes with the first script is given as it is. */
export type Entrances = Record<Entrance, PageModule | (() => Promise<PageModule>)>;

let registered: readonly PageRoute[] = [];

/** `main.tsx` hands the pages over before the first render, so that no lower layer has to import them. */
export function registerPages(routes: readonly PageRoute[]): void {
  registered = routes;
}

/** The route that an address belongs to; its query and fragment are ignored. */
export function routeOf(address: string): PageRoute | undefined {
  const [path = '/'] = address.split(/[?#]/, 1);
  return registered.find((route) => matchPath(route.path, path));
}

/** A page's own guard, else that of the menu entry it belongs to: "/sales/7" is guarded as "/sales" is. */
export function guardOf({ path, guard }: Pick<PageRoute, 'path' | 'guard'>): PageGuard {
  if (guard) return guard;
  const entry = NAV_ITEMS.filter((item) => item.path === path || path.startsWith(`${item.path}/`)).sort(
    (a, b) => b.path.length - a.path.length,
  )[0];
  if (entry) {
    const { module, permission } = entry;
    return typeof permission === 'object' ? { module, anyPermission: permission } : { module, permission };
  }
  throw new Error(`The page ${path} has no menu entry to take its guard from: give it one of its own`);
}

/** What keeps the signed-in person out of a page. The module is looked at first. */
export function closedBy(
  { module, anyModule, permission, anyPermission, or }: PageGuard,
  app: Pick<AppState, 'moduleOn' | 'can'>,
): 'module' | 'permission' | null {
  const { moduleOn, can } = app;
  if (or && !closedBy(or, app)) return null;
  if ((module && !moduleOn(module)) || (anyModule && !anyModule.some(moduleOn))) return 'module';
  if ((permission && !can(permission)) || (anyPermission && !anyPermission.some(can))) return 'permission';
  return null;
}

/** Whether a link to this address would open its page for the signed-in person. */
export function mayOpen(address: string): boolean {
  const route = routeOf(address);
  return route !== undefined && closedBy(guardOf(route), useApp.getState()) === null;
}
