import { useEffect, useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { translateNav } from '../../../shared/navigation/labels.ts';
import { buildMenuTree, effectiveNav, type MenuItem } from '../../../shared/navigation/menu.ts';
import type { NavItem } from '../../../shared/navigation/navItems.ts';
import { isNavVisible } from '../../../shared/navigation/visibility.ts';
import { type AppState, useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { routeOf } from '../../core/pages.ts';

/** Reads a page's file while the pointer is still on its way to press the link: it then opens at once. */
export function useEarlyPages(): void {
  useEffect(() => {
    const onPointerOver = ({ target }: Event) => {
      const link = target instanceof Element ? target.closest('a[href^="#/"]') : null;
      const address = link?.getAttribute('href')?.slice(1);
      if (address)
        routeOf(address)
          ?.page()
          .catch(() => {});
    };
    document.addEventListener('pointerover', onPointerOver, { passive: true });
    return () => document.removeEventListener('pointerover', onPointerOver);
  }, []);
}

/** The entries that the signed-in person may open, in the order of their business. */
export function openableNav({
  profile,
  modules,
  settings,
  session,
}: Pick<AppState, 'profile' | 'modules' | 'settings' | 'session'>): NavItem[] {
  if (!profile || !modules || !settings || !session) return [];
  const viewer = {
    modules,
    settings,
    permissions: session.permissions,
    isSuperAdmin: session.is_super_admin,
  };
  return effectiveNav(profile, modules).filter((item) => isNavVisible(item, viewer));
}

export type Menu = { items: readonly NavItem[]; tree: readonly MenuItem[] };

/** The signed-in person's menu in their language, as a list and folded into sections. */
export function useMenu(): Menu {
  const t = useT();
  const known = useApp(
    useShallow(({ profile, modules, settings, session }) => ({ profile, modules, settings, session })),
  );
  return useMemo(() => {
    const items = translateNav(t, openableNav(known));
    return { items, tree: buildMenuTree(items) };
  }, [t, known]);
}
