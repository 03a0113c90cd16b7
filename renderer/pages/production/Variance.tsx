/*
 * Shows how much material was used against the plan, grouped by style or by worker. The chosen
 * grouping is the input of the query and also picks the heading of the first column, so the two
 * change together. The server delivers finished groups with their percentages, and the list only
 * formats them.
 */
import { Factory } from 'lucide-react';
import { TOLERATED_VARIANCE } from '../../../shared/fashion/production.ts';
import { useSeesCost } from '../../core/app.ts';
import { number, percent } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { SignedPercent, useMakingT } from '../../features/making/index.ts';
import { filter, List, useFilters } from '../../kit/index.ts';

/** Material planned against material used, over all batches that were cut. */
export function Variance() {
  // Only the column with the cost of the overrun depends on this right; quantities and percentages
  // are shown to everyone.
  const seesCost = useSeesCost();
  const { t, tk } = useMakingT();
  const filters = useFilters({
    by: filter.select({
      label: t('fashion.production.group_by'),
      initial: 'style',
      options: [
        { value: 'style', label: t('fashion.production.by_style') },
        { value: 'worker', label: t('fashion.production.by_worker') },
      ],
    }),
  });
  // The filter values are passed on as they are, for example { by: 'style' } at the start.
  const groups = useQuery('production.variance', filters.values);

  return (
    <List
      label={t('fashion.production.variance')}
      query={groups}
      rows={groups.data}
      rowKey={({ name }) => name}
      filters={filters}
      columns={[
        { title: t(`fashion.production.col.${filters.values.by}`), field: 'name' },
        { title: tk('fashion.batch_status.planned'), field: 'planned', as: 'number' },
        { title: t('fashion.production.col.used'), field: 'used', as: 'number' },
        {
          title: t('fashion.production.col.variance'),
          field: 'variance_percent',
          as: 'number',
          phone: 'end',
          cell: (group) => <SignedPercent value={group.variance_percent} />,
          // Only a variance strictly above the tolerance is marked. One exactly at the limit, or
          // below zero because less was used, stays neutral.
          tone: (group) => group.variance_percent > TOLERATED_VARIANCE && 'bad',
        },
        {
          title: t('fashion.production.col.wasted'),
          field: 'wasted',
          as: 'number',
          // Quantity and share stand in one cell, such as 4 (2%). The bdi element keeps their
          // order from left to right in a page that runs the other way.
          cell: (group) => <bdi dir="ltr">{`${number(group.wasted)} (${percent(group.waste_percent)})`}</bdi>,
        },
        seesCost && { title: t('fashion.production.col.cost_over'), field: 'cost_over', as: 'money' },
      ]}
      empty={{
        icon: Factory,
        title: t('fashion.production.nothing_cut'),
        message: t('fashion.production.nothing_cut_message'),
      }}
    />
  );
}
