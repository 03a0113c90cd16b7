import type { ComponentType } from 'react';
import { matchPath } from 'react-router';

import type { ModuleKey } from '../../shared/business/modules.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';

/** A page's file exports its component as the default. */
export type PageModule = { default: ComponentType };

/** What opens a page. A page without a guard of its own takes the module and the permission of its menu entry. */
export type PageGuard = { module?: ModuleKey; anyModule?: readonly ModuleKey[]; permission?: PermissionCode };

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

export type Entrances = Partial<Record<Entrance, () => Promise<PageModule>>>;

let registered: { routes: readonly PageRoute[]; entrances: Entrances } = { routes: [], entrances: {} };

/** `main.tsx` hands the pages over before the first render, so that no lower layer has to import them. */
export function registerPages(routes: readonly PageRoute[], entrances: Entrances): void {
  registered = { routes, entrances };
}

/** The route that an address belongs to; its query and fragment are ignored. */
export function routeOf(address: string): PageRoute | undefined {
  const [path = '/'] = address.split(/[?#]/, 1);
  return registered.routes.find((route) => matchPath(route.path, path));
}

export function hasPage(address: string): boolean {
  return routeOf(address) !== undefined;
}

export function hasEntrance(name: Entrance): boolean {
  return registered.entrances[name] !== undefined;
}
