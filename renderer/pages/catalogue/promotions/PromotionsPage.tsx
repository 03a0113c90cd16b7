/*
 * Lists the promotions and opens the editor for a new or an existing one. One piece of state
 * decides what the editor shows: null keeps it closed, 'new' opens it empty, and a row opens it on
 * that row. Deleting goes from a row's action through a question to the call. The two functions at
 * the end turn a row into the texts for its value and its running time.
 */
import { BadgePercent, Plus, Trash2 } from 'lucide-react';
import type { ListedPromotion } from '../../../../main/services/catalogue/promotions/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { call } from '../../../core/calls.ts';
import { date, money, number, titleCase } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Page } from '../../../features/page/index.ts';
import { Badge, Button, List, useAttempt, useEditedRow } from '../../../kit/index.ts';
import { PromotionEditor } from './PromotionEditor.tsx';

export default function PromotionsPage() {
  // Kept whole as well as taken apart, because valueText and runsText are plain functions that
  // cannot call the hook and get the translator passed in.
  const translator = useT();
  const { t, tk } = translator;
  const promotions = useQuery('promotions.list');
  const [edited, setEdited] = useEditedRow<ListedPromotion, 'new'>(promotions.data);
  const { attempt } = useAttempt();

  // Only the id is sent; the name is there for the question. The call is wrapped in a function, so
  // that handing it to attempt does not send it yet.
  const remove = ({ id, name }: ListedPromotion) =>
    attempt(() => call('promotions.delete', { id }), {
      ask: {
        title: t('sales.promotions.delete.title', { name }),
        message: t('sales.promotions.delete.message'),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('sales.promotions.toast.deleted'),
      failed: t('sales.promotions.toast.delete_failed'),
    });
  // Used twice with different labels: at the top of the page and in the empty list.
  const newButton = (label: string) => (
    <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
      {label}
    </Button>
  );

  return (
    <Page
      title={t('sales.promotions.title')}
      description={t('sales.promotions.description')}
      actions={newButton(t('sales.promotions.new'))}
    >
      <List
        label={t('sales.promotions.title')}
        query={promotions}
        rows={promotions.data}
        onOpen={setEdited}
        columns={[
          { title: t('sales.promotions.column.name'), field: 'name' },
          {
            title: t('sales.promotions.column.type'),
            // The last argument is the text for a kind without a translation: the kind itself in
            // title case.
            cell: ({ kind }) => tk(`sales.promotions.kind.${kind}`, undefined, titleCase(kind)),
            sub: (row) => row.kind === 'coupon' && row.coupon_code,
          },
          {
            title: t('sales.promotions.column.applies_to'),
            // The first target that is set wins, from product to category to collection. A
            // promotion with both a product and a category therefore names only the product here,
            // and one with none of the three reads as covering everything.
            cell: (row) =>
              row.product_name ??
              row.category_name ??
              row.collection_name ??
              t('sales.promotions.applies.everything'),
            sub: ({ group_name: group }) => group && t('sales.promotions.applies.group_only', { group }),
          },
          {
            title: t('sales.promotions.column.value'),
            field: 'value',
            as: 'number',
            // The bdi element keeps a text such as "2+1" in its own order when the language around
            // it runs from right to left.
            cell: (row) => <bdi>{valueText(translator, row)}</bdi>,
          },
          {
            title: t('sales.promotions.column.runs'),
            field: 'starts_at',
            cell: (row) => runsText(translator, row),
          },
          {
            title: t('sales.promotions.column.status'),
            field: 'is_active',
            phone: 'end',
            cell: ({ is_active }) => (
              <Badge tone={is_active ? 'ok' : 'neutral'}>
                {t(is_active ? 'sales.promotions.status.active' : 'sales.promotions.status.paused')}
              </Badge>
            ),
          },
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
        ]}
        rowActions={(row) => [
          {
            label: t('common.actions.delete'),
            ariaLabel: t('sales.promotions.delete.named', { name: row.name }),
            icon: Trash2,
            iconOnly: true,
            onClick: () => remove(row),
          },
        ]}
        empty={{
          icon: BadgePercent,
          title: t('sales.promotions.empty.title'),
          message: t('sales.promotions.empty.message'),
          action: newButton(t('sales.promotions.empty.action')),
        }}
      />
      {edited && (
        <PromotionEditor promotion={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />
      )}
    </Page>
  );
}

function valueText({ t }: Translator, { kind, value, min_quantity, free_quantity }: ListedPromotion): string {
  // The value column holds an amount for this kind and a percentage for others, so it may carry a
  // fraction. Rounding gives money a whole number: 249.6 becomes 250.
  if (kind === 'fixed') return money(Math.round(value));
  // Buying 2 with 1 free reads "2+1"; the value itself is not shown for this kind.
  if (kind === 'buy_x_get_y') return `${number(min_quantity)}+${number(free_quantity)}`;
  return t('sales.promotions.value_percent', { value: number(value) });
}

/** The days as they were entered: the shop's time zone would show the last moment on the next day. */
function runsText({ t }: Translator, { starts_at, ends_at }: ListedPromotion): string {
  // The first ten characters are the day without its time, so no time zone can move it. Without a
  // start the word for always stands in, also as the beginning of a range when only an end is set.
  const from = starts_at ? date(starts_at.slice(0, 10)) : t('sales.promotions.runs.always');
  return ends_at ? t('sales.promotions.runs.range', { from, to: date(ends_at.slice(0, 10)) }) : from;
}
