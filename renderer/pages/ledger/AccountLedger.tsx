/*
 * Shows the postings of one account for a chosen period, page by page, with the balance before,
 * after each line and at the end. Period, switch and page live in AccountLedger and together form
 * the query; LedgerTable only draws the answer. Pressing a line opens the legs of its entry, from
 * where another account can be opened through the caller.
 */
import { useState } from 'react';
import type { AccountLedgerView, AccountTreeNode } from '../../../main/services/ledger/records.ts';
import { startOfMonth, today } from '../../core/dates.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import {
  Loaded,
  openRow,
  Pagination,
  Table,
  TableSkeleton,
  Toggle,
  useResetOnChange,
  useSurface,
} from '../../kit/index.ts';
import { EntryLegs } from './EntryLegs.tsx';
import { sideAmount } from './labels.ts';
import { type Period, PeriodBar } from './PeriodBar.tsx';

type Props = { account: AccountTreeNode; onOpenAccount: (accountId: number) => void };

/**
 * The query, the pager and the test for showing the pager must all use this same size, or pages
 * would skip or repeat lines.
 */
const PAGE_SIZE = 100;

/** What was posted to an account in a period, with a running balance. */
export function AccountLedger({ account, onOpenAccount }: Props) {
  const { t } = useT();
  const [period, setPeriod] = useDatedState<Period>(() => ({ from: startOfMonth(), to: today() }));
  // Starts switched on and is also sent for an account without sub-accounts, where the switch is
  // not shown.
  const [includeSubAccounts, setIncludeSubAccounts] = useState(true);
  const [page, setPage] = useState(1);
  // Goes back to the first page when the account, the period or the switch changes. Otherwise page
  // 5 of a long period could lie past the end of a short one. The values are joined into one
  // string so that they compare by content, because a new period object with the same dates would
  // not equal the old one.
  useResetOnChange(JSON.stringify([account.id, period, includeSubAccounts]), () => setPage(1));
  // The entry whose legs are open, or null for none. The test further down is against null, so no
  // id is mistaken for a closed one.
  const [entryId, setEntryId] = useState<number | null>(null);
  // An emptied date is an empty string in the period and is sent as null. With keepPrevious, the
  // last answer is meant to stay in place while another page or period loads.
  const query = useQuery(
    'accounting.accountLedger',
    {
      accountId: account.id,
      includeSubAccounts,
      from: period.from || null,
      to: period.to || null,
      part: { page, pageSize: PAGE_SIZE },
    },
    { keepPrevious: true },
  );
  const isParent = account.children > 0;
  // The number of accounts comes with the answer, so until there is one the hint uses a text
  // without a count.
  const postingsFrom = query.data
    ? t('finance.ledger.postings_from', { count: query.data.accounts })
    : t('finance.ledger.postings_from_loading');

  // The account column appears only when lines can come from more than one account, which takes
  // both sub-accounts and the switch. The pager is left out up to 100 lines and appears from 101.
  return (
    <section aria-label={t('finance.ledger.title')}>
      <header>
        <h3>{t('finance.ledger.title')}</h3>
        <PeriodBar
          period={period}
          onPeriod={setPeriod}
          labels={{
            from: t('finance.ledger.from'),
            to: t('finance.ledger.to'),
          }}
        />
      </header>
      {isParent && (
        <Toggle
          checked={includeSubAccounts}
          onChange={setIncludeSubAccounts}
          label={t('finance.ledger.include_subs')}
          hint={includeSubAccounts ? postingsFrom : t('finance.ledger.only_own')}
        />
      )}
      <Loaded query={query} waiting={<TableSkeleton rows={5} cols={6} />}>
        {(ledger) => (
          <>
            <LedgerTable
              ledger={ledger}
              withAccounts={isParent && includeSubAccounts}
              onOpenEntry={setEntryId}
            />
            {(ledger.lines ?? 0) > PAGE_SIZE && (
              <Pagination page={page} pageSize={PAGE_SIZE} total={ledger.lines ?? 0} onPage={setPage} />
            )}
          </>
        )}
      </Loaded>
      {entryId !== null && (
        <EntryLegs entryId={entryId} onClose={() => setEntryId(null)} onOpenAccount={onOpenAccount} />
      )}
    </section>
  );
}

type TableProps = {
  ledger: AccountLedgerView;
  withAccounts: boolean;
  onOpenEntry: (entryId: number) => void;
};

/**
 * The balances at the top and foot, the totals and the running balance all come ready in the
 * ledger. Nothing is added up here, so the table must not be taken to sum the rows it shows.
 */
function LedgerTable({ ledger, withAccounts, onOpenEntry }: TableProps) {
  const { t } = useT();
  // A phone keeps the figures in sight: the date goes under the memo, and a press shows the rest.
  const { isPhone } = useSurface();
  // The number of columns before debit, credit and balance: only the memo on a phone, otherwise
  // date, entry and memo, plus the account when shown. It must match the header. With accounts
  // there are 4 + 3 = 7 columns: the brought forward label spans 6 beside one figure, the empty
  // notice spans 7, and the foot label spans 4 beside three figures.
  const textColumns = isPhone ? 1 : withAccounts ? 4 : 3;
  // A line posted to the opened account itself gets a dash in the account column, so the lines
  // from sub-accounts stand out by their code and name.
  return (
    <Table aria-label={t('finance.ledger.table')} className="ledger-table" data-sort-managed="">
      <thead>
        <tr>
          {!isPhone && (
            <>
              <th>{t('finance.ledger.column.date')}</th>
              <th>{t('finance.ledger.column.entry')}</th>
              {withAccounts && <th>{t('finance.ledger.column.account')}</th>}
            </>
          )}
          <th>{t('finance.ledger.column.memo')}</th>
          <th className="num">{t('finance.ledger.column.debit')}</th>
          <th className="num">{t('finance.ledger.column.credit')}</th>
          <th className="num">{t('finance.ledger.column.balance')}</th>
        </tr>
      </thead>
      <tbody>
        <tr className="muted">
          <td colSpan={textColumns + 2}>{t('finance.ledger.brought_forward')}</td>
          <td className="num">{money(ledger.before)}</td>
        </tr>
        {ledger.rows.map((row) => (
          <tr key={row.line_id} {...openRow(() => onOpenEntry(row.entry_id))}>
            {!isPhone && (
              <>
                <td className="unbroken">{date(row.entry_date)}</td>
                <td className="account-code">{row.entry_no}</td>
                {withAccounts && (
                  <td>
                    {row.account_id === ledger.account.id ? '—' : `${row.account_code} ${row.account_name}`}
                  </td>
                )}
              </>
            )}
            <td>
              {row.memo && storedText(row.memo)}
              {isPhone && <small>{date(row.entry_date)}</small>}
            </td>
            <td className="num">{sideAmount(row.debit)}</td>
            <td className="num">{sideAmount(row.credit)}</td>
            <td className="num">{money(row.balance)}</td>
          </tr>
        ))}
        {ledger.rows.length === 0 && (
          <tr className="muted">
            <td colSpan={textColumns + 3}>{t('finance.ledger.nothing')}</td>
          </tr>
        )}
      </tbody>
      <tfoot>
        <tr>
          <td colSpan={textColumns}>{t('finance.ledger.carried_forward')}</td>
          <td className="num">{money(ledger.debits)}</td>
          <td className="num">{money(ledger.credits)}</td>
          <td className="num">{money(ledger.closing)}</td>
        </tr>
      </tfoot>
    </Table>
  );
}
