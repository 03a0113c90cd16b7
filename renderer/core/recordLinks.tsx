import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { RECORD_PAGES, type RecordPage } from '../../shared/permissions/recordPages.ts';
import { viewScope } from '../../shared/permissions/visibility.ts';
import { useApp } from './app.ts';
import { mayOpen } from './pages.ts';
import { useQuery } from './queries.ts';

type Id = number | null | undefined;

/**
 * The address of each of these records, for a link: none where the page would refuse the signed-in person, also because
 * they see only their own records and this is a colleague's.
 */
export function useRecordLinks(page: RecordPage, ids: readonly Id[]): (id: Id) => string | undefined {
  const seesAll = useApp(({ session }) => viewScope(session, RECORD_PAGES[page].entity) === 'all');
  const opens = mayOpen(`/${page}/1`);
  const asked = [...new Set(ids.filter((id) => typeof id === 'number'))];
  const { data: others } = useQuery(
    'users.othersRecords',
    { page, ids: asked },
    { enabled: opens && !seesAll && asked.length > 0 },
  );
  return (id) => (id && opens && (seesAll || others?.includes(id) === false) ? `/${page}/${id}` : undefined);
}

/** A link where there is an address, else only the text. */
export function RecordLink({ to, children }: { to: string | undefined; children?: ReactNode }) {
  return to ? <Link to={to}>{children}</Link> : children;
}
