/*
 * Lays out the expenses page: three tabs, with an expense editor and a category dialog that open
 * over whichever tab is active. Whether the editor is open, and for what, is held here in one
 * state, so the page button, the address flag, the spending tab and the requests tab all lead to
 * the same editor. Clearing that state on close unmounts the editor.
 */
import { Plus, Tags } from 'lucide-react';
import { useState } from 'react';
import type { ExpenseDraft } from '../../../main/services/expenses/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, useAddressFlag, usePageTabs } from '../../kit/index.ts';
import { BudgetsTab } from './BudgetsTab.tsx';
import { CategoriesModal } from './CategoriesModal.tsx';
import { type EditedExpense, ExpenseEditor } from './ExpenseEditor.tsx';
import { RequisitionsTab } from './RequisitionsTab.tsx';
import { SpendingTab } from './SpendingTab.tsx';
import './expenses.css';

export default function ExpensesPage() {
  const { t } = useT();
  // One permission governs the address flag, both ways to add an expense on the spending tab, and
  // editing in the category dialog.
  const mayRecord = useApp((app) => app.can('expense.create'));
  // An empty list stands in until the query has answered, so the tabs and the editor can render
  // without waiting.
  const categories = useQuery('expenses.categories').data ?? [];
  const tabs = usePageTabs([
    { key: 'spending', label: t('finance.expenses.tabs.spending') },
    { key: 'requests', label: t('finance.expenses.tabs.requests') },
    { key: 'budgets', label: t('finance.expenses.tabs.budgets') },
  ]);
  // Null means closed, {} a new expense, and { draft } the spending of a requisition.
  const [edited, setEdited] = useState<EditedExpense | null>(null);
  const [managing, setManaging] = useState(false);
  // The permission is checked here too, since an address can be opened without the button ever
  // being offered.
  useAddressFlag('new', () => mayRecord && setEdited({}));

  // Handed to the requests tab. The tab is switched as well, so that closing the editor leaves the
  // person on the spending list rather than among the requisitions.
  function spend(draft: ExpenseDraft) {
    tabs.onChange('spending');
    setEdited({ draft });
  }

  return (
    <Page
      title={t('finance.expenses.title')}
      description={t('finance.expenses.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[
            { label: t('finance.expenses.categories_button'), icon: Tags, onClick: () => setManaging(true) },
            mayRecord &&
              tabs.active === 'spending' && {
                label: t('finance.expenses.record'),
                icon: Plus,
                primary: true,
                onClick: () => setEdited({}),
              },
          ]}
        />
      }
    >
      {tabs.active === 'spending' && (
        <SpendingTab categories={categories} onAdd={mayRecord ? () => setEdited({}) : undefined} />
      )}
      {tabs.active === 'requests' && <RequisitionsTab categories={categories} onSpend={spend} />}
      {tabs.active === 'budgets' && <BudgetsTab />}
      {edited && <ExpenseEditor {...edited} categories={categories} onClose={() => setEdited(null)} />}
      {managing && <CategoriesModal canEdit={mayRecord} onClose={() => setManaging(false)} />}
    </Page>
  );
}
