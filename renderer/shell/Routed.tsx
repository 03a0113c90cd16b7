import { FileQuestion } from 'lucide-react';
import { type ComponentType, lazy, Suspense } from 'react';
import { Link, Route, Routes, useLocation } from 'react-router';

import { useT } from '../core/language.ts';
import { EmptyState, Spinner } from '../kit/index.ts';
import { ROUTES } from '../pages/routes.ts';
import { Guard, guardOf } from './Guard.tsx';
import { Home } from './Home.tsx';
import { PageFailure } from './PageFailure.tsx';

const PAGES: readonly { path: string; Page: ComponentType }[] = ROUTES.filter(({ path }) => path !== '/').map(
  (route) => {
    const Content = lazy(route.page);
    const guard = guardOf(route);
    const Page = () => (
      <Guard {...guard}>
        <Content />
      </Guard>
    );
    return { path: route.path, Page };
  },
);

/** The page of the current address, behind its guard. */
export function Routed() {
  const { pathname } = useLocation();
  return (
    <PageFailure resetKey={pathname}>
      <Suspense fallback={<Spinner />}>
        <Routes>
          {PAGES.map(({ path, Page }) => (
            <Route key={path} path={path} element={<Page />} />
          ))}
          <Route path="/" element={<Home />} />
          <Route path="*" element={<NoSuchPage />} />
        </Routes>
      </Suspense>
    </PageFailure>
  );
}

function NoSuchPage() {
  const { t } = useT();
  return (
    <EmptyState
      icon={FileQuestion}
      title={t('shell.no_page.title')}
      message={t('shell.no_page.message')}
      action={
        <Link className="button primary" to="/">
          {t('shell.no_page.home')}
        </Link>
      }
    />
  );
}
