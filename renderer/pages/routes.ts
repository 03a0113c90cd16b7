import type { ComponentType } from 'react';

import type { ModuleKey } from '../../shared/business/modules.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';

export type PageModule = { default: ComponentType };

/** What opens a page. A page without a guard of its own takes the module and the permission of its menu entry. */
export type PageGuard = { module?: ModuleKey; anyModule?: readonly ModuleKey[]; permission?: PermissionCode };

export type PageRoute = { path: string; page: () => Promise<PageModule>; guard?: PageGuard };

/**
 * Every page of the signed-in program, one a line. Its menu entry shows as soon as it stands here. The page's file
 * exports its component as the default; it loads when it is first opened.
 */
// biome-ignore format: one page a line, so that additions never meet
export const ROUTES: readonly PageRoute[] = [
  { path: '/inventory', page: () => import('./inventory/InventoryPage.tsx') },
  { path: '/products/:id?', page: () => import('./catalogue/ProductsPage.tsx') },
  { path: '/settings/*', page: () => import('./settings/SettingsPage.tsx') },
];
