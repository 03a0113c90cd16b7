import type { ReactNode } from 'react';
import type { Query } from '../core/queries.ts';
import { ErrorState, TableSkeleton } from './states.tsx';

export type LoadedProps<Answer> = {
  query: Query<Answer>;
  /** Stands in until the first answer. */
  waiting?: ReactNode;
  /** Heads the reason when the query fails. */
  errorTitle?: ReactNode;
  children: (answer: Answer) => ReactNode;
};

/** Draws what a query answered; until then a placeholder, and when it fails the reason with another try. */
export function Loaded<Answer>({
  query,
  waiting = <TableSkeleton />,
  errorTitle,
  children,
}: LoadedProps<Answer>) {
  if (query.error) return <ErrorState title={errorTitle} message={query.error} onRetry={query.refresh} />;
  return query.data === null ? waiting : children(query.data);
}
