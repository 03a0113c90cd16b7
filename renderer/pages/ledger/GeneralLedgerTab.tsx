/*
 * Lists the postings of a period from the general ledger report, for every account or for a chosen
 * one. Period and account are owned by the parent; changing either alters the query's parameters
 * and so runs the report again. The columns follow what the result says it covers: one account
 * adds a running balance, every account adds a column naming the account. Phones get a condensed
 * set built from the same rows.
 */
import { BookOpen } from 'lucide-react';
import { useMemo } from 'react';
import type { ReportRow } from '../../../shared/reports/report.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import {
  Card,
  type Column,
  EmptyState,
  ErrorState,
  Select,
  TableSkeleton,
  useSurface,
  VirtualTable,
} from '../../kit/index.ts';
import { accountLabel, sideAmount } from './labels.ts';
import { openEnds, PeriodBar, type PeriodProps } from './PeriodBar.tsx';
import { phoneColumns } from './phoneColumns.tsx';

/**
 * Sent as the report's limit and named in the footnote when the result was cut off, so the two
 * always agree.
 */
const MOST_LINES = 2000;

type Props = PeriodProps & {
  /** An account's code, or "" for every account. */
  account: string;
  onAccount: (code: string) => void;
};

/**
 * Report rows hold loosely typed values, which are converted here to what `phoneColumns` expects.
 * A null memo is kept as null, as `String(null)` would show the word "null".
 */
const postingOf = (row: ReportRow) => ({
  entry_date: String(row.entry_date),
  // With balances, all rows are of one account.
  place: row.balance === null ? String(row.account_name) : '',
  memo: row.memo === null ? null : String(row.memo),
  debit: Number(row.debit),
  credit: Number(row.credit),
});

/** Every posting of the period; for one account, with its running balance. */
export function GeneralLedgerTab({ account, onAccount, ...periodProps }: Props) {
  const { t } = useT();
  const { isPhone } = useSurface();
  const accounts = useQuery('accounting.accounts', { balances: false });
  // The empty choice becomes undefined, so no account filter is sent.
  const params = { ...openEnds(periodProps.period), accountCode: account || undefined, limit: MOST_LINES };
  const ledger = useQuery('reports.run', { key: 'general_ledger', params }, { keepPrevious: true });
  // After an error the earlier result is dropped, or its opening and closing balances would still
  // stand above the error message.
  const result = ledger.error ? null : ledger.data;
  const meta = result?.meta;
  // Rows are numbered by position to give each a unique key, because several legs can share one
  // entry number. Memoised, so the rows keep their identity until a new result arrives.
  const rows = useMemo(() => result?.rows.map((row, line) => ({ ...row, line })) ?? [], [result]);

  const side = (key: 'debit' | 'credit'): Column<ReportRow> => ({
    key,
    title: t(`reports.accounting.${key}`),
    cell: (row) => sideAmount(Number(row[key])),
    numeric: true,
    width: '130px',
  });
  const columns: Column<ReportRow>[] = [
    { key: 'date', title: t('reports.accounting.date'), cell: (row) => date(row.entry_date), width: '120px' },
    { key: 'entry', title: t('reports.accounting.entry'), cell: (row) => row.entry_no, width: '150px' },
    {
      key: 'memo',
      title: t('reports.accounting.memo'),
      cell: (row) => row.memo && storedText(String(row.memo)),
    },
    side('debit'),
    side('credit'),
  ];
  // Asks the result and not the `account` prop. While a new choice loads, the earlier rows stay on
  // screen, and their columns must still fit them.
  if (meta?.account_code) {
    // Borrows the width and the numeric alignment of an amount column, then replaces key, title
    // and cell.
    columns.push({
      ...side('debit'),
      key: 'balance',
      title: t('reports.accounting.balance'),
      cell: (row) => money(Number(row.balance)),
    });
  } else {
    // Index 2 places it after date and entry, giving date, entry, account, memo, debit, credit.
    columns.splice(2, 0, {
      key: 'account',
      title: t('reports.accounting.account'),
      cell: (row) => `${row.account_code} ${row.account_name}`,
    });
  }

  // Empty when every account is listed, so the phone layout gains a balance column under the same
  // condition as the wide one.
  const balance = columns.filter(({ key }) => key === 'balance');
  const onPhone = [
    ...phoneColumns({ t }, postingOf),
    ...balance.map((column) => ({ ...column, width: '104px' })),
  ];

  // The order matters: an error comes first, and the skeleton shows only when there is no earlier
  // result to keep. Checking for empty rows sooner would claim that nothing was posted while the
  // first load is still running.
  function body() {
    if (ledger.error) return <ErrorState message={ledger.error} onRetry={ledger.refresh} />;
    if (ledger.loading && !result) return <TableSkeleton rows={6} cols={5} />;
    if (rows.length === 0)
      return <EmptyState icon={BookOpen} title={t('reports.accounting.nothing_posted')} />;
    return (
      <VirtualTable
        aria-label={t('reports.accounting.tab.ledger')}
        rows={rows}
        columns={isPhone ? onPhone : columns}
        rowKey={(row) => Number(row.line)}
        height="max(320px, 100dvh - 330px)"
      />
    );
  }

  return (
    <Card padded={false} className="general-ledger">
      <PeriodBar {...periodProps}>
        <Select
          aria-label={t('reports.filter.account')}
          value={account}
          onChange={(event) => onAccount(event.target.value)}
        >
          <option value="">{t('reports.filter.every_account')}</option>
          {accounts.data?.map((choice) => (
            <option key={choice.id} value={choice.code}>
              {accountLabel(choice)}
            </option>
          ))}
        </Select>
        {meta?.account_code && (
          <strong className="push">
            {t('reports.accounting.opening_closing', {
              opening: money(Number(meta.opening)),
              closing: money(Number(meta.closing)),
            })}
          </strong>
        )}
      </PeriodBar>
      {body()}
      {meta?.truncated && (
        <p className="ledger-footnote">{t('reports.accounting.first_lines', { count: MOST_LINES })}</p>
      )}
    </Card>
  );
}
