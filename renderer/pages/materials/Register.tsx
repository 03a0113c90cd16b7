/*
 * Lists materials with a search box, a filter by kind and, for those who may see costs, their
 * prices and total worth. The search box has two roles: typing narrows the list, while Enter
 * treats the text as a roll code and opens the material that the roll belongs to.
 */
import { Layers } from 'lucide-react';
import { useSeesCost } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Badge, filter, List, useAttempt, useFilters } from '../../kit/index.ts';
import { kindOptions, kindWord, onHandText } from './words.ts';

export function Register({ onOpen }: { onOpen: (id: number) => void }) {
  const seesCost = useSeesCost();
  const words = useMakingT();
  const { t } = words;
  const { attempt } = useAttempt();
  const filters = useFilters({
    q: filter.search({
      placeholder: t('fashion.materials.search'),
      // Enter on blank text does nothing. A scanner that ends its code with Enter therefore works
      // like typing.
      onEnter: (code) =>
        void (code.trim() && attempt(() => openRoll(code), { failed: t('fashion.atelier.lookup_failed') })),
    }),
    kind: filter.select({
      label: t('fashion.atelier.kind'),
      all: t('fashion.materials.every_kind'),
      options: kindOptions(words),
    }),
  });
  const { kind, q } = filters.values;
  // The search text is cut to 120 characters before it is sent, however much is typed or pasted.
  const materials = useQuery('materials.list', { kind, q: q.slice(0, 120) }, { keepPrevious: true });
  // Adds up the rows that match the current filters, not the whole stock: values of 1200 and 800
  // give 2000. It is zero until the first rows arrive.
  const worth = (materials.data ?? []).reduce((sum, { value }) => sum + value, 0);

  /** A scanned roll opens its material. */
  async function openRoll(code: string): Promise<void> {
    const roll = await call('materials.findRoll', { code });
    // An unknown code is not an error. The text stays in the box and goes on working as an
    // ordinary search.
    if (!roll) return;
    // Clears the code first, since it would otherwise keep narrowing the list behind the drawer.
    filters.type('');
    onOpen(roll.product_id);
  }

  return (
    <List
      label={t('fashion.materials.register')}
      query={materials}
      rows={materials.data}
      pagedAs="materials"
      filters={filters}
      barEnd={seesCost && <strong>{t('fashion.materials.worth_total', { value: money(worth) })}</strong>}
      onOpen={({ id }) => onOpen(id)}
      empty={{
        icon: Layers,
        title: t('fashion.materials.empty_title'),
        message: t('fashion.materials.empty_message'),
      }}
      columns={[
        {
          title: t('fashion.production.col.material'),
          field: 'name',
          cell: ({ name, low }) => (
            <>
              {name} {low && <Badge tone="warn">{t('fashion.materials.low')}</Badge>}
            </>
          ),
          sub: ({ colour, fabric_width: width }) =>
            dotted(colour, width && t('fashion.materials.wide', { width })),
        },
        {
          title: t('fashion.atelier.kind'),
          field: 'material_kind',
          cell: (row) => kindWord(words, row.material_kind),
        },
        {
          title: t('fashion.materials.on_hand'),
          field: 'on_hand',
          as: 'number',
          phone: 'end',
          cell: onHandText,
          // Only materials tracked by batches show a roll count.
          sub: (row) => row.track_batches === 1 && t('fashion.materials.rolls_count', { count: row.rolls }),
        },
        seesCost && { title: t('fashion.production.col.cost_each'), field: 'cost_price', as: 'money' },
        seesCost && { title: t('fashion.materials.worth'), field: 'value', as: 'money' },
        { title: t('fashion.materials.supplier'), field: 'supplier_name' },
      ]}
    />
  );
}
