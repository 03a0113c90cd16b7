/*
 * Fills a virtual table with ten thousand made-up sales to show sorting, selection and opening at
 * length. Rows and columns are memoised on the words, so opening a row changes the header and the
 * highlight without building them again.
 */
import { useMemo, useState } from 'react';
import { Card, CardHeader, type Column, StatusBadge, VirtualTable } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

type Sale = { id: number; customer: string; status: string; total: number };

const statuses = ['paid', 'pending', 'overdue', 'in_progress', 'draft'];

export function LongTableSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // Undefined means no row has been opened. The header tests for exactly that, because the first
  // sale has id 0 and must still show as #0.
  const [opened, setOpened] = useState<number>();
  // Values come from the id alone, so each build gives the same rows. The remainder scatters the
  // totals between 0 and 999.90: id 13 gives 102947, which leaves 2956, or 29.56.
  const sales = useMemo<Sale[]>(
    () =>
      Array.from({ length: 10_000 }, (_, id) => ({
        id,
        customer: `${w.people[id % w.people.length]}`,
        status: statuses[id % statuses.length]!,
        total: ((id * 7919) % 99_991) / 100,
      })),
    [w],
  );
  const columns = useMemo<Column<Sale>[]>(
    () => [
      {
        key: 'id',
        title: '#',
        cell: (sale) => sale.id,
        width: '90px',
        numeric: true,
        sortBy: (sale) => sale.id,
      },
      { key: 'customer', title: w.customer, cell: (sale) => sale.customer, sortBy: (sale) => sale.customer },
      { key: 'status', title: w.status, cell: (sale) => <StatusBadge status={sale.status} /> },
      {
        key: 'total',
        title: w.total,
        cell: (sale) => `$${sale.total.toFixed(2)}`,
        numeric: true,
        // Sorts on the number, since as text $100.00 would come before $29.56.
        sortBy: (sale) => sale.total,
      },
    ],
    [w],
  );
  return (
    <Specimen title="Ten thousand rows">
      <Card padded={false}>
        <CardHeader title={w.sales} sub={opened === undefined ? w.salesFoot : `#${opened}`} />
        <VirtualTable
          aria-label={w.sales}
          height="420px"
          rows={sales}
          columns={columns}
          rowKey={(sale) => sale.id}
          selected={(sale) => sale.id === opened}
          onOpen={(sale) => setOpened(sale.id)}
        />
      </Card>
    </Specimen>
  );
}
