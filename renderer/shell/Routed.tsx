/*
 * Matches the current address against the given pages and draws the one that fits, with a spinner
 * while it loads and a way home when none does.
 */
import { FileQuestion } from 'lucide-react';
import { Suspense } from 'react';
import { Link, Route, Routes, useLocation } from 'react-router';
import { useT } from '../core/language.ts';
import { EmptyState, Spinner } from '../kit/index.ts';
import { PageFailure } from './PageFailure.tsx';
import type { Screens } from './screens.tsx';

/** The page of the current address, behind its guard. */
export function Routed({ pages }: Pick<Screens, 'pages'>) {
  const { pathname } = useLocation();
  // The failure boundary stands outside Suspense, so it also catches a page whose code fails to
  // load. Its key is the path alone: moving to another path clears the failure, a changed query
  // doesn't.
  return (
    <PageFailure resetKey={pathname}>
      <Suspense fallback={<Spinner />}>
        <Routes>
          {pages.map(({ path, element }) => (
            <Route key={path} path={path} element={element} />
          ))}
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
