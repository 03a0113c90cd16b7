/*
 * Lists the gift cards page by page, with a text search and a filter by kind. The filter values
 * are handed to the paging query, so the server call does the narrowing and not this component.
 * The loaded rows then feed the custom columns, which are placed before the status. Opening a row
 * or pressing the button in the empty list is reported to the parent, which owns the dialogs.
 */
import { CreditCard, Plus } from 'lucide-react';
import { CARD_KINDS } from '../../../shared/giftCards/giftCards.ts';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Button, filter, List, useFilters, usePages } from '../../kit/index.ts';
import { CardStatusBadge, groupOrAnyone, KindBadge } from './cardLabels.tsx';

type Props = {
  onOpen: (id: number) => void;
  /** Absent for a user who may not issue cards. */
  onIssue?: () => void;
};

/**
 * Without `onIssue` the empty list has its text but no button, because `undefined && …` stays
 * undefined.
 */
export function CardList({ onOpen, onIssue }: Props) {
  const translator = useT();
  const { t } = translator;
  const filters = useFilters({
    search: filter.search({ placeholder: t('sales.gift_cards.search_placeholder') }),
    kind: filter.select({
      label: t('sales.gift_cards.kind'),
      all: t('sales.gift_cards.filter.all'),
      options: CARD_KINDS.map((value) => ({ value, label: t(`sales.gift_cards.filter.${value}`) })),
    }),
  });
  // Has to follow the filters, whose values it sends, and come before the custom columns, which
  // need its rows. Another order would use a constant before it is set.
  const cards = usePages('gift-cards', 'giftcards.list', filters.values);
  const customColumns = useCustomColumns('gift_cards', cards.rows);
  return (
    <List
      {...cards}
      label={t('sales.gift_cards.title')}
      filters={filters}
      onOpen={(card) => onOpen(card.id)}
      columns={[
        { title: t('sales.gift_cards.column.code'), field: 'code', as: 'code' },
        {
          title: t('sales.gift_cards.column.kind'),
          field: 'kind',
          cell: (card) => <KindBadge kind={card.kind} />,
          phone: 'bare',
        },
        {
          title: t('sales.gift_cards.column.holder'),
          // A named customer comes first, and the group is used only when the name is null or
          // undefined. A card with neither is left to `groupOrAnyone`, which takes the missing
          // group name.
          cell: (card) => card.customer_name ?? groupOrAnyone(translator, card.group_name),
        },
        { title: t('sales.gift_cards.column.issued_for'), field: 'initial_balance', as: 'money' },
        {
          title: t('sales.gift_cards.column.balance'),
          field: 'balance',
          as: 'money',
          strong: true,
          phone: 'end',
        },
        { title: t('sales.gift_cards.column.expires'), field: 'expires_at', as: 'date' },
        ...customColumns,
        {
          title: t('sales.gift_cards.column.status'),
          field: 'status',
          cell: (card) => <CardStatusBadge status={card.status} />,
          phone: 'bare',
        },
        { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
      ]}
      empty={{
        icon: CreditCard,
        title: t('sales.gift_cards.empty.title'),
        message: t('sales.gift_cards.empty.message'),
        action: onIssue && (
          <Button variant="primary" icon={Plus} onClick={onIssue}>
            {t('sales.gift_cards.empty.action')}
          </Button>
        ),
      }}
    />
  );
}
