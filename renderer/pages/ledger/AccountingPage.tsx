/*
 * Holds the accounting tabs together with the state they share: the period, the ledger's chosen
 * account and whether the entry dialog is open. Only the active tab is mounted, so whatever must
 * outlast a change of tab is kept here and passed down. The same state feeds the CSV export, which
 * picks its report and its dates by the active tab.
 */
import { Download, Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { startOfMonth, today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { useReportExport } from '../../features/reports/index.ts';
import { Actions, type PageTabs } from '../../kit/index.ts';
import { AssetsTab } from './AssetsTab.tsx';
import { BankTab } from './BankTab.tsx';
import { ChartOfAccounts } from './ChartOfAccounts.tsx';
import { GeneralLedgerTab } from './GeneralLedgerTab.tsx';
import { JournalTab } from './JournalTab.tsx';
import { ManualEntry } from './ManualEntry.tsx';
import { openEnds, type Period } from './PeriodBar.tsx';
import { BalanceSheetTab, ProfitLossTab } from './Statements.tsx';
import './ledger.css';
import { useDatedState } from '../../core/useDatedState.ts';

/**
 * The order here is the order on screen. Each key also ends a translation key and is matched in
 * the page body, so a new tab needs a text and a line there.
 */
const TABS = ['accounts', 'journal', 'ledger', 'pl', 'bs', 'bank', 'assets'] as const;

/** The report that each tab exports. */
const TAB_REPORT: Partial<Record<(typeof TABS)[number], string>> = {
  accounts: 'trial_balance',
  journal: 'journal_entries',
  ledger: 'general_ledger',
  pl: 'profit_loss',
  bs: 'balance_sheet',
};

/** The chart shows balances of all time, and the balance sheet those on its date. */
function shownDays(tab: (typeof TABS)[number], period: Period): Period {
  // For a period of 1 to 15 March, the chart gets two empty ends, the balance sheet an empty start
  // and 15 March, and the other tabs both dates.
  if (tab === 'accounts') return { from: '', to: '' };
  return tab === 'bs' ? { ...period, from: '' } : period;
}

export default function AccountingPage() {
  const { t } = useT();
  const canPost = useApp((app) => app.can('accounting.post'));
  const [tab, setTab] = useState<(typeof TABS)[number]>('accounts');
  // One period for all tabs.
  const [period, onPeriod] = useDatedState<Period>(() => ({ from: startOfMonth(), to: today() }));
  const [entryOpen, setEntryOpen] = useState(false);
  // Kept here and not in the ledger tab, so the choice survives a visit to another tab and is at
  // hand for the export. Empty means no account is chosen.
  const [account, setAccount] = useState('');
  const canExport = useApp((app) => app.can('reports.export'));
  const seesReports = useApp((app) => app.can('reports.view'));
  const { exportCsv, busy } = useReportExport();
  // Undefined for the bank and assets tabs, which have no report, and the export action is then
  // left out.
  const report = TAB_REPORT[tab];
  // Both a different tab and an empty choice end up as undefined. After account 1000 is chosen in
  // the ledger, an export from the journal is therefore not narrowed to it.
  const accountCode = (tab === 'ledger' && account) || undefined;
  // The ledger tab is offered only to those who may view reports. The other tabs do not depend on
  // that right here.
  const tabs: PageTabs<typeof tab> = {
    tabs: TABS.filter((key) => key !== 'ledger' || seesReports).map((key) => ({
      key,
      label: t(`reports.accounting.tab.${key}`),
    })),
    active: tab,
    onChange: setTab,
  };

  return (
    <Page
      title={t('reports.accounting.title')}
      description={t('reports.accounting.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[
            canExport &&
              report !== undefined && {
                label: t('reports.export.csv'),
                icon: Download,
                disabled: busy,
                // The dates pass through shownDays first, so the file covers the days that the tab
                // shows and not always the chosen period.
                onClick: () => exportCsv(report, { ...openEnds(shownDays(tab, period)), accountCode }),
              },
            canPost && {
              label: t('reports.accounting.new_entry'),
              icon: Plus,
              primary: true,
              // The dialog is drawn beside the tabs and not inside one, so a new entry can be
              // started from any of them.
              onClick: () => setEntryOpen(true),
            },
          ]}
        />
      }
    >
      {tab === 'accounts' && <ChartOfAccounts />}
      {tab === 'journal' && <JournalTab period={period} onPeriod={onPeriod} canPost={canPost} />}
      {tab === 'ledger' && (
        <GeneralLedgerTab period={period} onPeriod={onPeriod} account={account} onAccount={setAccount} />
      )}
      {tab === 'pl' && <ProfitLossTab period={period} onPeriod={onPeriod} />}
      {tab === 'bs' && <BalanceSheetTab period={period} onPeriod={onPeriod} />}
      {tab === 'bank' && <BankTab canPost={canPost} />}
      {tab === 'assets' && <AssetsTab canPost={canPost} />}
      {entryOpen && <ManualEntry onClose={() => setEntryOpen(false)} />}
    </Page>
  );
}
