/*
 * Shows the issued gift card batches as a paged table with an export button on each row. The
 * paging hook supplies the rows and is spread straight into the list, while the columns turn each
 * row into badges, counts and amounts. The export button passes on only the batch number, and the
 * audience column is worded by a helper below.
 */
import { Download, Layers } from 'lucide-react';
import type { ListedBatch } from '../../../main/services/giftCards/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { List, usePages } from '../../kit/index.ts';
import { groupOrAnyone, KindBadge } from './cardLabels.tsx';
import { useBatchExport } from './useBatchExport.ts';

export function BatchList() {
  const translator = useT();
  const { t } = translator;
  const batches = usePages('gift-card-batches', 'giftcards.batches', {});
  const { exportBatch } = useBatchExport();
  return (
    <List
      {...batches}
      label={t('sales.gift_cards.batch.view_batches')}
      columns={[
        {
          title: t('sales.gift_cards.batch.column.batch'),
          field: 'batch_no',
          as: 'code',
          sub: (batch) => dotted(dateTime(batch.created_at), batch.issued_by_name),
        },
        {
          title: t('sales.gift_cards.column.kind'),
          field: 'kind',
          cell: (batch) => <KindBadge kind={batch.kind} />,
          phone: 'bare',
        },
        {
          title: t('sales.gift_cards.batch.column.for'),
          cell: (batch) => audienceOf(translator, batch),
          // Yields `false` for a count of zero, so a batch that notified nobody has no second line
          // instead of "0".
          sub: ({ notified: count }) => count > 0 && t('sales.gift_cards.batch.notified', { count }),
        },
        {
          title: t('sales.gift_cards.batch.column.cards'),
          field: 'count',
          as: 'number',
          sub: ({ used: count }) => count > 0 && t('sales.gift_cards.batch.used', { count }),
        },
        { title: t('sales.gift_cards.batch.value_each'), field: 'amount', as: 'money' },
        {
          title: t('sales.gift_cards.batch.column.left'),
          field: 'balance_left',
          as: 'money',
          strong: true,
          phone: 'end',
        },
        { title: t('sales.gift_cards.column.expires'), field: 'expires_at', as: 'date' },
      ]}
      rowActions={({ batch_no }) => [
        {
          label: t('sales.gift_cards.batch.export_short'),
          ariaLabel: t('sales.gift_cards.batch.export_named', { batch: batch_no }),
          icon: Download,
          onClick: () => exportBatch(batch_no),
        },
      ]}
      empty={{
        icon: Layers,
        title: t('sales.gift_cards.batch.empty_title'),
        message: t('sales.gift_cards.batch.empty_message'),
      }}
    />
  );
}

/**
 * Words who a batch was for, and the order of the checks matters. A customer batch for 'all' is
 * settled first; one without a group name then counts as hand-picked. What is left goes to
 * `groupOrAnyone`: a customer batch with a group, or another mode, whose group name may be empty.
 * Moving the last case up would label hand-picked batches as if they had no audience.
 */
function audienceOf(translator: Translator, { mode, audience, group_name }: ListedBatch): string {
  if (mode === 'customers' && audience === 'all') return translator.t('sales.gift_cards.batch.audience_all');
  if (mode === 'customers' && !group_name) return translator.t('sales.gift_cards.batch.audience_selected');
  return groupOrAnyone(translator, group_name);
}
