/*
 * Renders a plain table with one row per person, a pager beneath it and a row of badges. Cell
 * values are derived from the row's position; the pager's state moves the pager alone and does not
 * change which rows are shown.
 */
import { useState } from 'react';
import { Badge, Button, Card, CardHeader, openRow, Pagination, StatusBadge, Table } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/**
 * Read by row position, so this needs at least as many entries as there are people; the non-null
 * assertion hides a shortfall from the type checker.
 */
const statuses = ['paid', 'pending', 'overdue', 'in_progress', 'draft', 'paid'];

export function TablesSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // With 1312 records at 25 to a page the pager covers 53 pages, the last holding 12.
  const [page, setPage] = useState(2);
  const [size, setSize] = useState(25);
  // Dates and totals carry a raw sort value beside their formatted text. Row 3 shows 13 Mar 2026
  // and sorts as 2026-03-13; its total is 23757 % 977, or 309, shown as $309.00.
  return (
    <Specimen title="Table">
      <Card padded={false}>
        <CardHeader title={w.sales} sub={w.salesFoot} action={<Button size="sm">{w.print}</Button>} />
        <Table>
          <thead>
            <tr>
              <th>{w.customer}</th>
              <th>{w.status}</th>
              <th>{w.date}</th>
              <th className="num">{w.total}</th>
            </tr>
          </thead>
          <tbody>
            {w.people.map((person, row) => (
              <tr key={person} {...openRow(() => {})} aria-selected={row === 2}>
                <td>
                  {person}
                  {row === 1 && <small>INV-00{row}42</small>}
                </td>
                <td>
                  <StatusBadge status={statuses[row]!} />
                </td>
                <td data-sort-value={`2026-03-1${row}`}>1{row} Mar 2026</td>
                <td className="num" data-sort-value={(row * 7919) % 977}>
                  ${((row * 7919) % 977).toFixed(2)}
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
        <Pagination page={page} pageSize={size} total={1312} onPage={setPage} onPageSize={setSize} />
      </Card>
      <div className="row" data-gap="s">
        {(['ok', 'warn', 'bad', 'info', 'neutral'] as const).map((tone) => (
          <Badge key={tone} tone={tone}>
            {tone}
          </Badge>
        ))}
      </div>
    </Specimen>
  );
}
