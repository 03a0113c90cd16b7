import type { Translator } from '../../../shared/i18n/translator.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { storedText } from '../../core/refusals.ts';
import type { Column } from '../../kit/index.ts';

type Posting = {
  entry_date: string;
  /** What else tells it from others: its entry or its account. */
  place: string;
  memo: string | null;
  debit: number;
  credit: number;
};

/** A phone has room for what was posted and how much; credits are below 0. */
export function phoneColumns<Row>(
  { t }: Pick<Translator, 't'>,
  postingOf: (row: Row) => Posting,
): Column<Row>[] {
  return [
    {
      key: 'memo',
      title: t('reports.accounting.memo'),
      cell: (row) => {
        const { entry_date, place, memo } = postingOf(row);
        return (
          <>
            {memo && storedText(memo)}
            <small>{dotted(date(entry_date), place)}</small>
          </>
        );
      },
    },
    {
      key: 'amount',
      title: t('reports.accounting.amount'),
      numeric: true,
      width: '116px',
      cell: (row) => {
        const { debit, credit } = postingOf(row);
        return money(debit - credit);
      },
    },
  ];
}
