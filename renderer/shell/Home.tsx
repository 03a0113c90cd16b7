import { type ComponentType, lazy } from 'react';
import { Navigate } from 'react-router';

import { type AppState, useApp } from '../core/app.ts';
import { ROUTES } from '../pages/routes.ts';
import { hasPage, openableNav } from './menu.ts';

const dashboard = ROUTES.find(({ path }) => path === '/');
const Dashboard: ComponentType | undefined = dashboard && lazy(dashboard.page);

/** Everybody's first page: the dashboard for those who may see it, else the first thing that is theirs to do. */
export function Home() {
  const landing = useApp(landingPath);
  if (landing === '/' && Dashboard) return <Dashboard />;
  return <Navigate to={landing} replace />;
}

export function landingPath(app: AppState): string {
  if (app.can('dashboard.view') && hasPage('/')) return '/';
  if (app.moduleOn('waiters') && app.can('waiter.floor') && hasPage('/waiter')) return '/waiter';
  return openableNav(app).find((item) => item.path !== '/')?.path ?? '/account';
}
