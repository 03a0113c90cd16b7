import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigationType } from 'react-router';

import { flattenMenu } from '../../../shared/navigation/menu.ts';
import type { NavKey } from '../../../shared/navigation/navItems.ts';
import { useApp } from '../../core/app.ts';
import type { ReportTitle } from '../../features/page/index.ts';
import type { Menu } from '../menu/menu.ts';
import { useRecentPages } from './recentPages.ts';

/** Keeps the recent pages as the person moves, under the titles that the pages give themselves. */
export function useVisits(menu: Menu, active: NavKey | null) {
  const { pathname, search } = useLocation();
  const here = pathname + search;
  const person = useApp((app) => app.session?.id ?? 0);
  const recent = useRecentPages(person);
  const { visit, title: retitle } = recent;
  const [reported, setReported] = useState({ path: '', title: '', ofRecord: false });

  // A page reports while the frame around it still draws, so the address is read from here.
  const address = useRef(here);
  address.current = here;
  const reportTitle = useCallback<ReportTitle>((title, ofRecord = false) => {
    const path = address.current;
    setReported((now) => (now.path === path && now.ofRecord && !ofRecord ? now : { path, title, ofRecord }));
  }, []);

  const entry = menu.items.find(({ key }) => key === active);
  const section = menu.tree.find((item) => flattenMenu([item]).some(({ key }) => key === active));
  const title = reported.path === here ? reported.title : (entry?.label ?? '');
  const latest = useRef({ entry, section, title });
  latest.current = { entry, section, title };

  // A list writes its filters into the address as they change: that is still one visit.
  const replaced = useNavigationType() === 'REPLACE';
  const last = useRef({ pathname: '', path: '' });
  const titled = title !== '';
  useEffect(() => {
    const { entry, section, title } = latest.current;
    // An address without an entry and a title only leads on to another.
    if (!titled || last.current.path === here) return;
    const supersedes = replaced && last.current.pathname === pathname ? last.current.path : undefined;
    visit({ path: here, title, section: section?.label, icon: entry?.icon }, supersedes);
    last.current = { pathname, path: here };
  }, [here, pathname, replaced, titled, visit]);
  useEffect(() => {
    if (reported.title) retitle(reported.path, reported.title);
  }, [reported, retitle]);

  return { recent, reportTitle, title };
}
