/*
 * Lists production batches with a status filter that starts on the open ones, and reports the id
 * of the chosen row to the parent. The filter values are the query's parameters, so choosing
 * another status asks for another list. The loaded rows feed both the table and the custom
 * columns. The cost column exists only for users who may see costs, and falls back to an estimate
 * until a batch has a unit cost.
 */
import { Factory } from 'lucide-react';
import type { ProductionBatch } from '../../../main/services/production/records.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import { useSeesCost } from '../../core/app.ts';
import { money, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { filter, List, useFilters } from '../../kit/index.ts';
import { BatchStatusTags } from './BatchStatusTags.tsx';

export function Batches({ onOpen }: { onOpen: (batchId: number) => void }) {
  const seesCost = useSeesCost();
  const { t, tk } = useMakingT();
  const filters = useFilters(
    {
      status: filter.select({
        label: t('fashion.production.show'),
        initial: 'open',
        options: [
          { value: 'open', label: t('fashion.atelier.tab.open') },
          { value: 'completed', label: tk('fashion.batch_status.completed') },
          { value: 'cancelled', label: tk('fashion.batch_status.cancelled') },
          { value: 'all', label: t('fashion.production.all') },
        ],
      }),
    },
    { local: true },
  );
  const batches = useQuery('production.batches', filters.values);
  const customColumns = useCustomColumns('production_batches', batches.data);

  return (
    <List
      label={t('fashion.production.batches')}
      query={batches}
      rows={batches.data}
      pagedAs="production.batches"
      filters={filters}
      onOpen={({ id }) => onOpen(id)}
      columns={[
        { title: t('fashion.production.col.batch'), field: 'batch_no', as: 'code' },
        { title: t('fashion.production.col.style'), field: 'product_name', phone: 'bare' },
        {
          title: t('fashion.col.stage'),
          field: 'status',
          phone: 'end',
          cell: (batch) => <BatchStatusTags batch={batch} />,
        },
        { title: t('fashion.col.due'), field: 'due_date', as: 'date' },
        {
          title: t('fashion.atelier.pieces'),
          field: 'planned_qty',
          as: 'number',
          // Shows produced and planned pieces once there is something to compare: 12 of 40 reads
          // "12 / 40", an unstarted batch reads "40", and a completed one shows its produced count
          // even at 0. The fixed direction keeps the two numbers in this order in right-to-left
          // languages.
          cell: ({ status, produced_qty, planned_qty }) => (
            <bdi dir="ltr">
              {(status === 'completed' || produced_qty > 0) && `${number(produced_qty)} / `}
              {number(planned_qty)}
            </bdi>
          ),
        },
        seesCost && {
          title: t('fashion.production.col.cost_each'),
          as: 'money',
          // A unit cost of 0 counts as not known yet. An estimate of 1000 for 40 pieces is then
          // shown as 25 with "~" in front, and a batch without planned pieces shows a dash.
          cell: (batch) =>
            batch.unit_cost
              ? money(batch.unit_cost)
              : batch.planned_qty
                ? `~${money(estimateEach(batch))}`
                : '—',
          // Sorts by the number the cell shows, estimates included. Rows with a dash sort as 0.
          sortValue: (batch) => batch.unit_cost || estimateEach(batch),
          tone: (batch) => !batch.unit_cost && 'muted',
        },
        ...customColumns,
      ]}
      empty={{
        icon: Factory,
        title: t('fashion.production.empty_title'),
        message: t('fashion.production.empty_message'),
      }}
    />
  );
}

/**
 * The stored estimate covers the whole batch, so it is divided by the planned pieces. The check
 * for 0 keeps a division by zero out of the sorting, which calls this for rows without planned
 * pieces too.
 */
function estimateEach({ estimated_cost, planned_qty }: ProductionBatch): number {
  return planned_qty ? roundHalfUp(estimated_cost / planned_qty) : 0;
}
