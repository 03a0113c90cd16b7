/*
 * Lists the cheques of one direction with a search box and a status filter, and opens the chosen
 * one in a drawer. The filter values and the direction together form the arguments of the list
 * query, so a change in either asks for other rows. The table keeps just the id of the opened
 * cheque, and ChequeDrawer loads the record from it.
 */
import { ScrollText } from 'lucide-react';
import { useState } from 'react';
import { CHEQUE_STATUSES, type ChequeDirection, isOpenCheque } from '../../../shared/expenses/statuses.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { filter, List, useFilters } from '../../kit/index.ts';
import { ChequeDrawer } from './ChequeDrawer.tsx';
import { ChequeBadge, PARTY_LABEL } from './labels.tsx';

/** An issued cheque is never deposited, so its "open" and "pending" are the same. */
const STATUSES = {
  received: ['open', ...CHEQUE_STATUSES],
  issued: ['open', 'cleared', 'bounced', 'cancelled'],
} as const;

export function ChequeList({ direction }: { direction: ChequeDirection }) {
  const { t } = useT();
  // The list starts on "open", so settled cheques appear once another status or the "every status"
  // choice is picked. The options follow the direction, as the two have different statuses to
  // filter by.
  const filters = useFilters(
    {
      search: filter.search({ placeholder: t('trades.cheques.search') }),
      status: filter.select({
        label: t('trades.cheques.status_label'),
        all: t('trades.cheques.every_status'),
        initial: 'open',
        options: STATUSES[direction].map((value) => ({ value, label: t(`trades.cheques.status.${value}`) })),
      }),
    },
    { local: true },
  );
  // The direction is sent beside the filters and isn't one of them, so a user can't clear it from
  // the filter bar.
  const cheques = useQuery('cheques.list', { direction, ...filters.values }, { keepPrevious: true });
  // Null means that no drawer is shown. The drawer is mounted per opening, so its dates and
  // choices start afresh each time.
  const [openId, setOpenId] = useState<number | null>(null);

  return (
    <>
      <List
        label={t(`trades.cheques.tab.${direction}`)}
        query={cheques}
        rows={cheques.data}
        filters={filters}
        onOpen={({ id }) => setOpenId(id)}
        columns={[
          {
            title: t('trades.cheques.number'),
            field: 'cheque_no',
            as: 'code',
            // The name of our linked bank account wins, and the drawer's bank stands in just when
            // that name is null or undefined.
            sub: (cheque) => cheque.bank_account_name ?? cheque.drawer_bank,
          },
          { title: t(PARTY_LABEL[direction]), field: 'party_name' },
          {
            title: t('trades.cheques.due'),
            field: 'due_date',
            as: 'date',
            // The comparison is strict: a cheque due today isn't marked, one due yesterday is.
            // Cheques that are no longer open stay unmarked however old their due date.
            tone: (cheque) => isOpenCheque(cheque) && cheque.due_date < today() && 'bad',
          },
          { title: t('trades.cheques.amount'), field: 'amount', as: 'money', strong: true, phone: 'end' },
          {
            title: t('trades.cheques.status_label'),
            field: 'status',
            as: 'status',
            cell: (cheque) => <ChequeBadge cheque={cheque} />,
          },
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        empty={{
          icon: ScrollText,
          title: t('trades.cheques.empty_title'),
          message: t(`trades.cheques.empty_${direction}`),
        }}
      />
      {openId !== null && <ChequeDrawer id={openId} onClose={() => setOpenId(null)} />}
    </>
  );
}
