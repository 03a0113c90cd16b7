/*
 * Lists recorded expenses page by page under period and category filters, with the sum the query
 * reports shown at the end of the bar. The filter values drive the query, its rows feed the table
 * and the custom columns, and opening a row puts that expense into local state. From there the
 * presence of onAdd decides the path: with it the row opens in the editor, without it in a
 * read-only drawer. Deleting hangs on a separate permission, so it can be offered to somebody who
 * cannot edit.
 */
import { Plus, Trash2, Wallet } from 'lucide-react';
import type { ExpenseRow } from '../../../main/services/expenses/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { startOfMonth, today } from '../../core/dates.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsView, useCustomColumns } from '../../features/customFields/index.ts';
import {
  Badge,
  Button,
  Drawer,
  Facts,
  filter,
  List,
  Stack,
  useAttempt,
  useEditedRow,
  useFilters,
  usePages,
} from '../../kit/index.ts';
import { ExpenseEditor } from './ExpenseEditor.tsx';
import type { CategoryChoice } from './typedLines.ts';

type Props = {
  /**
   * Serves twice: as the records of the category filter and as the choices handed to the editor.
   */
  categories: readonly CategoryChoice[];
  /** Absent for somebody who may only look. */
  onAdd?: () => void;
};

export function SpendingTab({ categories, onAdd }: Props) {
  const { t } = useT();
  // The selector returns a plain boolean, which the row actions below use to include or leave out
  // the delete button.
  const mayDelete = useApp((app) => app.can('expense.delete'));
  // Until the branches have loaded, this is an empty list, so the table simply shows no branch
  // names and needs no loading state of its own.
  const branches = useQuery('branches.list').data ?? [];
  const { attempt } = useAttempt();
  // The starting period runs from the first of the current month to today: opened on 14 May, it
  // covers 1 to 14 May. An expense dated outside that span is not in the list until the reader
  // widens the period.
  const filters = useFilters({
    ...filter.period(
      { from: startOfMonth(), to: today() },
      { from: t('finance.expenses.filter.from'), to: t('finance.expenses.filter.to') },
    ),
    categoryId: filter.record({
      label: t('finance.expenses.filter.category'),
      all: t('finance.expenses.filter.all_categories'),
      records: categories,
      name: ({ name }) => name,
    }),
  });
  // Passing the live filter values ties the query to them, so a changed period or category leads
  // to a different set of rows and a different sum. The result is also spread into the List below,
  // which is how paging reaches the table.
  const expenses = usePages('expenses', 'expenses.list', filters.values);
  const custom = useCustomColumns('expenses', expenses.rows);
  // Holds the expense whose drawer or editor is open, chosen from the rows now loaded. Setting it
  // to null closes whichever of the two is showing.
  const [opened, setOpened] = useEditedRow(expenses.rows);
  // Comes from the query's answer and is not added up from the rows on screen, which may be just
  // one page of the result. It is undefined until an answer arrives, and the bar then shows
  // nothing. The test there is against undefined and not for truth, so a sum of 0 is still
  // displayed.
  const sum = expenses.query.data?.sum;

  // Hands attempt the call together with its confirmation question and the wording for success and
  // failure. The question names the reference and the formatted amount, so the person can check
  // which expense is about to go before agreeing. The call itself identifies the expense by id
  // alone.
  const remove = ({ id, reference_no, amount }: ExpenseRow) =>
    attempt(() => call('expenses.delete', { id }), {
      ask: {
        title: t('finance.expenses.delete.title'),
        message: t('finance.expenses.delete.message', { reference: reference_no, amount: money(amount) }),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('finance.expenses.deleted'),
      failed: t('finance.expenses.could_not_delete'),
    });

  // The three blocks at the end exclude one another where they must: the editor needs both an
  // opened row and onAdd, the sheet an opened row and no onAdd. Both close by the same route,
  // setOpened(null).
  return (
    <>
      <List
        {...expenses}
        label={t('finance.expenses.title')}
        filters={filters}
        barEnd={
          sum !== undefined && (
            <strong className="num">{t('finance.expenses.total', { amount: money(sum) })}</strong>
          )
        }
        onOpen={setOpened}
        rowName={({ reference_no }) => reference_no}
        columns={[
          { title: t('finance.expenses.field.date'), field: 'expense_date', as: 'date', phone: 'bare' },
          {
            title: t('finance.expenses.field.reference'),
            field: 'reference_no',
            as: 'code',
            tone: () => 'muted',
            phone: 'bare',
          },
          {
            title: t('finance.expenses.field.category'),
            field: 'category_name',
            main: true,
            // The branch name appears under the category only when the business has more than one
            // branch, since with a single branch it would say the same on every row. An id that
            // matches no loaded branch gives undefined, and the line stays empty.
            sub: ({ branch_id }) => branches.length > 1 && branches.find(({ id }) => id === branch_id)?.name,
            // An expense split over several lines has no single category to show, so the cell
            // gives a count instead. Three items produce a badge with the count 3, even if two of
            // them share a category, because lines are counted and not distinct categories. With
            // one item or none, category_name is shown.
            cell: ({ items, category_name }) =>
              items.length > 1 ? (
                <Badge>{t('finance.expenses.categories_count', { count: items.length })}</Badge>
              ) : (
                category_name
              ),
          },
          { title: t('finance.expenses.field.description'), field: 'description', phone: 'bare' },
          {
            title: t('finance.expenses.field.paid_by'),
            field: 'method_name',
            // A missing payment method is read as cash. The same fallback stands in ExpenseSheet,
            // and the two have to agree or the list and the drawer would describe one expense
            // differently.
            cell: ({ method_name }) => method_name ?? t('finance.expenses.cash'),
          },
          { title: t('finance.expenses.field.recorded_by'), field: 'user_name', phone: 'hidden' },
          ...custom,
          {
            title: t('finance.expenses.field.amount'),
            field: 'amount',
            as: 'money',
            strong: true,
            phone: 'end',
          },
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        rowActions={(expense) => [
          mayDelete && {
            label: t('common.actions.delete'),
            icon: Trash2,
            iconOnly: true,
            onClick: () => remove(expense),
          },
        ]}
        empty={{
          icon: Wallet,
          title: t('finance.expenses.empty.title'),
          message: t('finance.expenses.empty.message'),
          action: onAdd && (
            <Button variant="primary" icon={Plus} onClick={onAdd}>
              {t('finance.expenses.empty.action')}
            </Button>
          ),
        }}
      />
      {opened && onAdd && (
        <ExpenseEditor expense={opened} categories={categories} onClose={() => setOpened(null)} />
      )}
      {opened && !onAdd && <ExpenseSheet expense={opened} onClose={() => setOpened(null)} />}
    </>
  );
}

/**
 * The read-only view for a person without onAdd. It works wholly from the row the list already
 * holds, except that custom fields are looked up by the expense's uuid, not by the numeric id used
 * for deleting. A missing recorder's name becomes a dash so the translated sentence still reads
 * whole.
 */
function ExpenseSheet({ expense, onClose }: { expense: ExpenseRow; onClose: () => void }) {
  const { t } = useT();
  return (
    <Drawer
      title={`${expense.reference_no} · ${money(expense.amount)}`}
      description={t('finance.expenses.view.description', {
        date: date(expense.expense_date),
        name: expense.user_name ?? '—',
      })}
      onClose={onClose}
    >
      <Stack>
        <Facts
          items={[
            { label: t('finance.expenses.field.category'), value: expense.category_name },
            {
              label: t('finance.expenses.field.paid_by'),
              value: expense.method_name ?? t('finance.expenses.cash'),
            },
            { label: t('finance.expenses.field.description'), value: expense.description },
          ]}
        />
        <CustomFieldsView module="expenses" recordKey={expense.uuid} />
        <RecordStamp record={expense} />
      </Stack>
    </Drawer>
  );
}
