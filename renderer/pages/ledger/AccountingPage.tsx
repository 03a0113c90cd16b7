import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { startOfMonth, today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, type PageTabs } from '../../kit/index.ts';
import { AssetsTab } from './AssetsTab.tsx';
import { BankTab } from './BankTab.tsx';
import { ChartOfAccounts } from './ChartOfAccounts.tsx';
import { JournalTab } from './JournalTab.tsx';
import { ManualEntry } from './ManualEntry.tsx';
import type { Period } from './PeriodBar.tsx';
import { BalanceSheetTab, ProfitLossTab } from './Statements.tsx';
import './ledger.css';

const TABS = ['accounts', 'journal', 'pl', 'bs', 'bank', 'assets'] as const;

export default function AccountingPage() {
  const { t } = useT();
  const canPost = useApp((app) => app.can('accounting.post'));
  const [tab, setTab] = useState<(typeof TABS)[number]>('accounts');
  // One period for all tabs.
  const [period, onPeriod] = useState<Period>(() => ({ from: startOfMonth(), to: today() }));
  const [entryOpen, setEntryOpen] = useState(false);
  const tabs: PageTabs<typeof tab> = {
    tabs: TABS.map((key) => ({ key, label: t(`reports.accounting.tab.${key}`) })),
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
            canPost && {
              label: t('reports.accounting.new_entry'),
              icon: Plus,
              onClick: () => setEntryOpen(true),
            },
          ]}
        />
      }
    >
      {tab === 'accounts' && <ChartOfAccounts />}
      {tab === 'journal' && <JournalTab period={period} onPeriod={onPeriod} />}
      {tab === 'pl' && <ProfitLossTab period={period} onPeriod={onPeriod} />}
      {tab === 'bs' && <BalanceSheetTab period={period} onPeriod={onPeriod} />}
      {tab === 'bank' && <BankTab canPost={canPost} />}
      {tab === 'assets' && <AssetsTab canPost={canPost} />}
      {entryOpen && <ManualEntry onClose={() => setEntryOpen(false)} />}
    </Page>
  );
}
