/*
 * Reports what each person finished in a period that starts out as this month up to today. The
 * period filter drives the query, and the same two dates are passed to the drawer, so the tasks
 * listed there belong to the period of the row that was opened. With either date missing, the
 * query is not enabled and the table is emptied.
 */
import { Users } from 'lucide-react';
import { startOfMonth, today } from '../../core/dates.ts';
import { number, percent } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useStages } from '../../features/atelier/index.ts';
import { SignedPercent } from '../../features/making/index.ts';
import { filter, List, useEditedRow, useFilters } from '../../kit/index.ts';
import { FinishedWork } from './FinishedWork.tsx';

/** What each person finished in a period: how much, how fast, how well, and what it earned. */
export function Productivity() {
  const { t } = useT();
  const { wordFor } = useStages();
  const filters = useFilters(filter.period({ from: startOfMonth(), to: today() }));
  const { from = '', to = '' } = filters.values;
  // The rows below repeat this test. Without it, figures from an earlier answer could stay in the
  // table while the period is only half filled in.
  const people = useQuery('workforce.productivity', { from, to }, { enabled: from !== '' && to !== '' });

  // Tracked by user_id in the current answer; the whole row is handed to the drawer, which needs
  // the name and the earnings as well as the id.
  const [opened, setOpened] = useEditedRow(people.data, ({ user_id }) => user_id);

  return (
    <>
      <List
        label={t('fashion.workers.productivity')}
        query={people}
        rows={from && to ? people.data : []}
        rowKey={({ user_id }) => user_id}
        filters={filters}
        onOpen={setOpened}
        columns={[
          { title: t('fashion.groups.name'), field: 'full_name' },
          { title: t('fashion.atelier.pieces'), field: 'pieces', as: 'number' },
          {
            title: t('fashion.workers.on_time'),
            field: 'on_time_percent',
            as: 'number',
            // Null means that there is no figure and gives a dash. A 0 is a real result and is
            // shown as a percentage.
            cell: ({ on_time_percent }) => (on_time_percent === null ? '—' : percent(on_time_percent)),
          },
          {
            title: t('fashion.workers.minutes_per_stage'),
            sort: false,
            // The value maps each stage to its minutes, so 40 for one stage and 95 for another
            // become two words with their figures, joined by a middle dot. A map has no single
            // value to order by, hence no sorting. Somebody without entries gets an empty cell.
            cell: ({ minutes_per_stage }) => (
              <small>
                {Object.entries(minutes_per_stage)
                  .map(([stage, minutes]) => `${wordFor(stage)} ${number(minutes)}`)
                  .join(' · ')}
              </small>
            ),
          },
          {
            title: t('fashion.workers.rework'),
            field: 'rework_percent',
            as: 'number',
            // Shown without a check for null, unlike the punctuality and material columns.
            cell: ({ rework_percent }) => percent(rework_percent),
          },
          {
            title: t('fashion.production.col.material'),
            field: 'material_variance_percent',
            as: 'number',
            // Compared with null rather than tested for truth, so that a variance of exactly 0 is
            // still shown.
            cell: ({ material_variance_percent: value }) =>
              value === null ? '—' : <SignedPercent value={value} />,
          },
          { title: t('fashion.workers.earned'), field: 'earnings', as: 'money', strong: true, phone: 'end' },
        ]}
        empty={{
          icon: Users,
          title: t('fashion.workers.no_work'),
          message: t('fashion.workers.no_work_message'),
        }}
      />
      {opened && <FinishedWork person={opened} from={from} to={to} onClose={() => setOpened(null)} />}
    </>
  );
}
