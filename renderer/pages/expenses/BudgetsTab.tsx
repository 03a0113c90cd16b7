/*
 * Shows the budgets of one month and lets them be edited in the table. The tab holds the month and
 * the query, and each row has a BudgetInput that keeps its own unsaved amount. Leaving the cell or
 * pressing Enter stores the amount, and the query is then reloaded so that the spent, left and
 * used columns agree with it.
 */
import { Wallet } from 'lucide-react';
import { useState } from 'react';
import type { BudgetRow } from '../../../main/services/banking/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money, percent } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { Field, List, MoneyInput, MonthInput, Row, type TypedAmount, useAttempt } from '../../kit/index.ts';

/** A month's budget for each category, beside what was spent. */
export function BudgetsTab() {
  // With no month chosen the query is off, and the list gets empty rows and a message asking for a
  // month. The month is part of the row key, so an amount left unsaved in one month does not turn
  // up in the same category of another.
  const { t } = useT();
  const [month, setMonth] = useDatedState(() => today().slice(0, 7));
  const budgets = useQuery('finance.budgets', { month }, { enabled: month !== '' });
  return (
    <>
      <Row>
        <Field label={t('finance.budgets.month')}>
          <MonthInput value={month} onChange={setMonth} />
        </Field>
      </Row>
      <List
        label={t('finance.expenses.tabs.budgets')}
        {...(month === '' ? { rows: [] } : { query: budgets, rows: budgets.data })}
        rowKey={({ category_id }) => `${month} ${category_id}`}
        columns={[
          { title: t('finance.budgets.column.category'), field: 'name' },
          {
            title: t('finance.budgets.column.budget'),
            field: 'budget',
            phone: 'bare',
            as: 'money',
            // The reload goes down to the cell, because the cell waits for it before it drops the
            // typed amount.
            cell: (row) => <BudgetInput row={row} month={month} reload={budgets.revalidate} />,
          },
          { title: t('finance.budgets.column.spent'), field: 'actual', as: 'money' },
          {
            title: t('finance.budgets.column.left'),
            field: 'remaining',
            as: 'money',
            // A budget of 0 counts as none set, so there is nothing to be left of it.
            cell: ({ budget, remaining }) => (budget === 0 ? '—' : money(remaining)),
            tone: ({ remaining }) => remaining < 0 && 'bad',
          },
          {
            title: t('finance.budgets.column.used'),
            field: 'used_percent',
            as: 'number',
            strong: true,
            phone: 'end',
            // Null means that there is no percentage to show. The tone then treats it as 0.
            cell: ({ used_percent }) => (used_percent === null ? '—' : percent(used_percent)),
            tone: ({ used_percent }) => usedTone(used_percent ?? 0),
          },
        ]}
        empty={{
          icon: Wallet,
          title: t(month === '' ? 'errors.finance.choose_month' : 'common.state.nothing_here'),
        }}
      />
    </>
  );
}

/**
 * The limits themselves belong to the milder tone: 85 is ok, 86 warns, 100 still warns and 101 is
 * bad.
 */
function usedTone(used: number) {
  if (used > 100) return 'bad';
  return used > 85 ? 'warn' : 'ok';
}

type BudgetInputProps = { row: BudgetRow; month: string; reload: () => Promise<void> };

/** Saves when it is left. */
function BudgetInput({ row: { category_id, name, budget }, month, reload }: BudgetInputProps) {
  const { t } = useT();
  const canSet = useApp((app) => app.can('expense.approve'));
  const { attempt } = useAttempt();
  // Undefined while the field shows what is stored.
  const [typed, setTyped] = useState<TypedAmount>();

  // Undefined means that nothing was typed, so passing through a cell sends no request.
  async function save() {
    // Text that is no amount stays in the cell, which marks it.
    if (typed === undefined || typeof typed === 'string') return;
    // A cleared field is null and is stored as 0, which the cell then shows as no budget.
    const request = { category_id, month, amount: typed ?? 0 };
    const saved = await attempt(() => call('finance.setBudget', request).then(reload), {
      failed: t('finance.budgets.could_not_set'),
    });
    // By now the new budget is loaded, so the cell can go back to the stored value without
    // flashing the old one. If something else was typed during the wait, that stays. After a
    // failure the typed amount stays too.
    if (saved) setTyped((now) => (now === typed ? undefined : now));
  }

  return (
    <span className="budget-input">
      <MoneyInput
        aria-label={t('finance.budgets.budget_for', { name })}
        placeholder={t('finance.budgets.no_budget')}
        disabled={!canSet}
        value={typed === undefined ? budget || null : typed}
        onChange={setTyped}
        onBlur={save}
        onUndo={() => setTyped(undefined)}
        onKeyDown={({ key }) => key === 'Enter' && save()}
      />
    </span>
  );
}
