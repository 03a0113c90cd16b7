/*
 * Compares estimated with actual material costs in one table that serves two sources. The
 * signed-in person's modules and rights decide which chips are offered, and the chosen chip picks
 * the paged query, the heading of the first column and the vocabulary for its status. The hook
 * that works out those choices is exported, so a caller can tell beforehand whether there is
 * anything to compare.
 */
import { Layers } from 'lucide-react';
import { useApp } from '../../core/app.ts';
import { money, number } from '../../core/formatting.ts';
import { codeWord } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { filter, List, useFilters, usePages } from '../../kit/index.ts';
import { signed } from './words.ts';

/** What the signed-in person may compare the costs of. */
export function useComparedCosts(): readonly ('orders' | 'batches')[] {
  const ofOrders = useApp((app) => app.moduleOn('atelier') && app.can('atelier.manage'));
  const ofBatches = useApp((app) => app.moduleOn('production') && app.can('production.manage'));
  // Orders come before batches when both are allowed. Without either right the list is empty.
  return [...(ofOrders ? (['orders'] as const) : []), ...(ofBatches ? (['batches'] as const) : [])];
}

/** What bespoke orders or production batches were estimated to cost, against what they did. */
export function Costs() {
  const words = useMakingT();
  const { t } = words;
  const labels = {
    orders: t('fashion.materials.bespoke_orders'),
    batches: t('fashion.materials.production_batches'),
  };
  const filters = useFilters({
    show: filter.chips({
      label: t('fashion.production.show'),
      options: useComparedCosts().map((value) => ({ value, label: labels[value] })),
    }),
  });
  const ofOrders = filters.values.show === 'orders';
  // Any value other than "orders" loads the batches, so the rights check above has to offer the
  // right chips.
  const costs = usePages('material-costs', ofOrders ? 'atelier.costs' : 'production.costs', {});
  return (
    <List
      label={t('fashion.materials.estimated_actual')}
      {...costs}
      filters={{ ...filters, active: false }}
      empty={{
        icon: Layers,
        title: t('fashion.materials.nothing_compare'),
        message: t('fashion.materials.nothing_compare_message'),
      }}
      columns={[
        {
          title: t(ofOrders ? 'fashion.col.order' : 'fashion.production.col.batch'),
          field: 'reference',
          as: 'code',
          sub: ({ name, status }) =>
            `${name} · ${codeWord(words, ofOrders ? 'business.status' : 'fashion.batch_status', status)}`,
        },
        {
          title: t('fashion.materials.estimated'),
          field: 'estimated',
          as: 'money',
          // An estimate of zero counts as no estimate and shows a dash, here and in the difference
          // column.
          cell: ({ estimated }) => (estimated ? money(estimated) : '—'),
        },
        { title: t('fashion.materials.actual'), field: 'actual', as: 'money' },
        {
          title: t('fashion.materials.difference'),
          field: 'difference',
          as: 'money',
          phone: 'end',
          // A positive difference means more was spent than estimated. With an estimate of 5000, a
          // difference of 600 is "bad", -600 is "ok", and 0 gets no tone.
          tone: ({ estimated, difference }) =>
            estimated !== 0 && difference !== 0 && (difference > 0 ? 'bad' : 'ok'),
          // The percentage is left out when it is null. The left-to-right wrapper keeps the sign,
          // amount and percent in order inside right-to-left text.
          cell: ({ estimated, difference, difference_percent: percent }) =>
            estimated ? (
              <bdi dir="ltr">
                {signed(difference, money(difference))}
                {percent !== null && ` (${number(percent)}%)`}
              </bdi>
            ) : (
              '—'
            ),
        },
        { title: t('fashion.materials.worth'), field: 'revenue', as: 'money' },
        {
          title: t('fashion.production.col.margin'),
          field: 'margin_percent',
          as: 'number',
          // Only null shows a dash, so a margin of exactly zero still reads as 0%.
          cell: ({ margin_percent: percent }) =>
            percent === null ? '—' : <bdi dir="ltr">{number(percent)}%</bdi>,
        },
      ]}
    />
  );
}
