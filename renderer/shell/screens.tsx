import { type ComponentType, lazy, type ReactNode, useEffect, useState } from 'react';
import type { Entrance, Entrances, PageRoute } from '../core/pages.ts';
import { Spinner } from '../kit/index.ts';
import { Guard, guardOf } from './Guard.tsx';
import { Home } from './Home.tsx';

/** The pages and entrances as the shell draws them: each loads on first use, and each page is behind its guard. */
export type Screens = {
  pages: readonly { path: string; element: ReactNode }[];
  entrances: Partial<Record<Entrance, ComponentType>>;
};

export function lazyScreens(routes: readonly PageRoute[], entrances: Entrances): Screens {
  const dashboard = routes.find(({ path }) => path === '/');
  const pages = routes
    .filter((route) => route !== dashboard)
    .map((route) => {
      const Content = lazy(route.page);
      const element = (
        <Guard key={route.path} {...guardOf(route)}>
          <Content />
        </Guard>
      );
      return { path: route.path, element };
    });
  return {
    pages: [...pages, { path: '/', element: <Home Dashboard={dashboard && lazy(dashboard.page)} /> }],
    entrances: Object.fromEntries(
      Object.entries(entrances).map(([name, load]) => [name, lazyEntrance(load)]),
    ),
  };
}

/** Like `lazy`, but without Suspense: React keeps a fallback up for 300 ms, which every start would wait for. */
function lazyEntrance(load: () => Promise<{ default: ComponentType }>): ComponentType {
  return function LazyEntrance() {
    const [loaded, setLoaded] = useState<{ default: ComponentType } | { failure: unknown }>();
    useEffect(() => void load().then(setLoaded, (failure) => setLoaded({ failure })), []);
    if (!loaded) return <Spinner label="Loading…" />;
    if ('failure' in loaded) throw loaded.failure;
    return <loaded.default />;
  };
}
