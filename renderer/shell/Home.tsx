import type { ComponentType } from 'react';
import { Navigate } from 'react-router';

import { type AppState, useApp } from '../core/app.ts';
import { openableNav } from './menu/menu.ts';

/** Everybody's first page: the dashboard for those who may see it, else the first thing that is theirs to do. */
export function Home({ Dashboard }: { Dashboard: ComponentType }) {
  const landing = useApp(landingPath);
  if (landing === '/') return <Dashboard />;
  return <Navigate to={landing} replace />;
}

export function landingPath(app: AppState): string {
  if (app.can('dashboard.view')) return '/';
  if (app.moduleOn('waiters') && app.can('waiter.floor')) return '/waiter';
  return openableNav(app).find((item) => item.path !== '/')?.path ?? '/account';
}
