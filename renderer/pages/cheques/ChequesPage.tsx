/*
 * Builds the cheques page: summary figures on top, then one of three tabs, two for cheque
 * directions and one for bank accounts. The active tab decides the content, the permission that
 * the add button needs, its label and the dialog that it opens. Summary reads its own figures and
 * doesn't depend on the tab.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, Columns, Stat, usePageTabs } from '../../kit/index.ts';
import { BankAccounts, BankEditor } from './BankAccounts.tsx';
import { ChequeList } from './ChequeList.tsx';
import { RecordCheque } from './RecordCheque.tsx';

/** Cheques received and issued, and the bank accounts that they go through. */
export default function ChequesPage() {
  const { t } = useT();
  const mayRecord = useApp((app) => app.can('cheque.record'));
  const mayKeepBanks = useApp((app) => app.can('accounting.post'));
  const tabs = usePageTabs([
    { key: 'received', label: t('trades.cheques.tab.received') },
    { key: 'issued', label: t('trades.cheques.tab.issued') },
    { key: 'banks', label: t('trades.cheques.tab.banks') },
  ]);
  // Besides choosing the content, this value is passed on as the direction of the list and the
  // form once "banks" is ruled out.
  const view = tabs.active;
  // One flag serves both dialogs; the tab decides whether it means a new bank account or a new
  // cheque.
  const [adding, setAdding] = useState(false);
  const close = () => setAdding(false);
  // Adding a bank account needs the accounting permission, adding a cheque the recording one.
  // Without it the add action is replaced by false in the list of items.
  const mayAdd = view === 'banks' ? mayKeepBanks : mayRecord;
  // On the received tab the key becomes trades.cheques.record_received, so each cheque tab needs a
  // translation by that name.
  const addLabel = t(view === 'banks' ? 'trades.cheques.new_bank' : `trades.cheques.record_${view}`);

  // The key on ChequeList makes React mount a new list when the direction changes. Without it the
  // opened cheque of one tab would stay open on the other, as both render the same component in
  // the same place.
  return (
    <Page
      title={t('trades.cheques.title')}
      description={t('trades.cheques.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[mayAdd && { label: addLabel, icon: Plus, primary: true, onClick: () => setAdding(true) }]}
        />
      }
    >
      <Summary />
      {view === 'banks' ? (
        <BankAccounts canEdit={mayKeepBanks} />
      ) : (
        <ChequeList key={view} direction={view} />
      )}
      {adding &&
        (view === 'banks' ? (
          <BankEditor onClose={close} />
        ) : (
          <RecordCheque direction={view} onClose={close} />
        ))}
    </Page>
  );
}

function Summary() {
  const { t } = useT();
  const summary = useQuery('cheques.summary').data;
  // Nothing is drawn until the figures arrive, and the rest of the page doesn't wait for them.
  if (!summary) return null;
  // These two are counts, shown as plain numbers, and take a colour just above zero; the other two
  // figures are money with a count beneath.
  const { due_soon, bounced_30d } = summary;
  return (
    <Columns least={150}>
      <Stat
        label={t('trades.cheques.stat.in_hand')}
        value={money(summary.in_hand)}
        foot={t('trades.cheques.stat.count', { count: summary.in_hand_count })}
      />
      <Stat
        label={t('trades.cheques.stat.unpresented')}
        value={money(summary.unpresented)}
        foot={t('trades.cheques.stat.count', { count: summary.unpresented_count })}
      />
      <Stat
        label={t('trades.cheques.stat.due_soon')}
        value={number(due_soon)}
        tone={due_soon > 0 ? 'warn' : undefined}
      />
      <Stat
        label={t('trades.cheques.stat.bounced')}
        value={number(bounced_30d)}
        tone={bounced_30d > 0 ? 'bad' : undefined}
      />
    </Columns>
  );
}
