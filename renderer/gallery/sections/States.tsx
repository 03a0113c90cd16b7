/*
 * Shows what a page displays when it has no content to give: an empty state, an error with a retry
 * button, a table skeleton, a spinner and a notice in each of four tones. It is purely
 * presentational, with no state.
 */
import { PackageOpen, TriangleAlert } from 'lucide-react';
import { Button, Card, EmptyState, ErrorState, Notice, Spinner, TableSkeleton } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

export function StatesSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // The retry handler does nothing, so the error stays in place when it is pressed. Tones double
  // as React keys and must stay distinct.
  return (
    <Specimen title="Empty, loading and refused">
      <div className="gallery-columns">
        <Card padded={false}>
          <EmptyState
            icon={PackageOpen}
            title={w.emptyTitle}
            message={w.emptyText}
            action={<Button variant="primary">{w.addProduct}</Button>}
          />
        </Card>
        <Card padded={false}>
          <ErrorState message={w.failedText} onRetry={() => {}} />
        </Card>
      </div>
      <Card padded={false}>
        <TableSkeleton />
      </Card>
      <Spinner label={w.sales} />
      {(['info', 'ok', 'warn', 'bad'] as const).map((tone) => (
        <Notice key={tone} tone={tone} icon={TriangleAlert} action={<Button size="sm">{w.more}</Button>}>
          {w.failedText}
        </Notice>
      ))}
    </Specimen>
  );
}
