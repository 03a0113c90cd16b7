/*
 * Lists shifts page by page and opens the chosen one in PastShiftDialog. The list loads itself
 * through usePages, and the only state kept here is the id of the shift being shown. The dialog
 * gets that id and not the row, and fetches the full report on its own.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import { shiftDurationIn } from '../../../shared/durations.ts';
import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { List, usePages } from '../../kit/index.ts';
import { differenceTone } from './differenceTone.ts';
import { PastShiftDialog } from './PastShiftDialog.tsx';

/** Every shift that the person may see, open ones too. */
export function PastShifts() {
  const translator = useT();
  const { t } = translator;
  const shifts = usePages('shifts', 'cash.shifts', {});
  // An empty list until the answer arrives, so the branch column below appears only once more than
  // one branch is known.
  const branches = useQuery('branches.list').data ?? [];
  // Null means that no dialog is open. The dialog is mounted only while an id is set, so it starts
  // afresh each time.
  const [shownId, setShownId] = useState<number | null>(null);
  return (
    <section className="past-shifts">
      <h2>{t('sales.cash.past.title')}</h2>
      <List
        {...shifts}
        label={t('sales.cash.past.title')}
        rowName={(shift) => `${shift.cashier_name}, ${dateTime(shift.opened_at)}`}
        onOpen={(shift) => setShownId(shift.id)}
        columns={[
          { title: t('sales.cash.column.cashier'), field: 'cashier_name' },
          branches.length > 1 && {
            title: t('shell.account.branch'),
            // The row holds only the branch id. An id that is not among the loaded branches leaves
            // the cell without a name.
            cell: ({ branch_id }) => branches.find(({ id }) => id === branch_id)?.name,
          },
          { title: t('sales.cash.column.opened'), field: 'opened_at', as: 'dateTime' },
          { title: t('sales.cash.column.closed'), field: 'closed_at', as: 'dateTime' },
          {
            title: t('sales.cash.column.duration'),
            as: 'code',
            // For a shift that is still open, the time is measured to the moment of this render.
            cell: (shift) => shiftDurationIn(translator, shift.opened_at, shift.closed_at, new Date()),
          },
          { title: t('sales.cash.column.expected'), field: 'expected_cash', as: 'money' },
          { title: t('sales.cash.column.counted'), field: 'actual_cash', as: 'money' },
          {
            title: t('sales.cash.column.difference'),
            field: 'difference',
            as: 'money',
            // Null means that there is no difference to show, which is not the same as zero: null
            // gives a dash, while zero is shown as money.
            cell: ({ difference }) => (difference === null ? '—' : money(difference, { sign: true })),
            tone: ({ difference }) => differenceTone(difference),
          },
          { title: t('sales.cash.column.status'), field: 'status', as: 'status', phone: 'end' },
        ]}
        empty={{ icon: History, title: t('sales.cash.past.empty') }}
      />
      {shownId !== null && <PastShiftDialog id={shownId} onClose={() => setShownId(null)} />}
    </section>
  );
}
