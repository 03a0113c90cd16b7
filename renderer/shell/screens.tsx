import { type ComponentType, lazy, type ReactNode, useEffect, useState } from 'react';
import { type Entrance, type Entrances, guardOf, type PageRoute } from '../core/pages.ts';
import { Spinner } from '../kit/index.ts';
import { Guard } from './Guard.tsx';
import { Home } from './Home.tsx';

/** The pages and entrances as the shell draws them: nearly all load on first use, and each page is behind its guard. */
export type Screens = {
  pages: readonly { path: string; element: ReactNode }[];
  entrances: Record<Entrance, ComponentType>;
};

export function lazyScreens(routes: readonly PageRoute[], entrances: Entrances): Screens {
  const pages = routes.map((route) => {
    const Content = lazy(route.page);
    // Whoever may not see the dashboard starts on a page of their own.
    const element =
      route.path === '/' ? (
        <Home Dashboard={Content} />
      ) : (
        <Guard key={route.path} {...guardOf(route)}>
          <Content />
        </Guard>
      );
    return { path: route.path, element };
  });
  const components = Object.entries(entrances).map(([name, screen]) => [
    name,
    typeof screen === 'function' ? lazyEntrance(screen) : screen.default,
  ]);
  return { pages, entrances: Object.fromEntries(components) };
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
