/*
 * Records an expense in a drawer form: a new one, a correction of a saved one, or the spending of
 * a requisition. Initial values come from the expense or the requisition, and the values derived
 * on each render (total, payment kind, new category) decide which fields show and what a save
 * sends. The amount has two sources: the single amount field while there are no lines, and the sum
 * of the lines as soon as there is one. A save may take two calls in a fixed order, first the new
 * category and then the expense that needs its id. Two sets of custom fields, the expense's and
 * the new category's, are checked together but sent with their own calls.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import type { ExpenseDraft, ExpenseRow } from '../../../main/services/expenses/records.ts';
import { largestLine } from '../../../shared/expenses/lines.ts';
import { useApp } from '../../core/app.ts';
import { call, useOnce } from '../../core/calls.ts';
import { endOfMonthsAgo, today } from '../../core/dates.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import {
  type CustomFieldFormState,
  CustomFields,
  PosCustomFields,
  useCustomFields,
} from '../../features/customFields/index.ts';
import { SpentAlready } from '../../features/receivables/index.ts';
import { BranchField } from '../../features/staff/index.ts';
import { useMethodsToPayBy } from '../../features/tenders/index.ts';
import {
  DateField,
  FormDrawer,
  FormGrid,
  MoneyField,
  minorUnits,
  optionsOf,
  SelectField,
  TextareaField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { LinesEditor } from './LinesEditor.tsx';
import {
  type CategoryChoice,
  categoryChoices,
  linesTotal,
  pricedLine,
  typedLines,
  withNewLine,
} from './typedLines.ts';

/** An expense to correct, an approved requisition to spend, or neither for a new expense. */
export type EditedExpense = { expense?: ExpenseRow; draft?: ExpenseDraft };

/**
 * At most one of expense and draft is expected: the expense wins for the starting values, yet a
 * draft's requisition id would still be sent along with it.
 */
type Props = EditedExpense & { categories: readonly CategoryChoice[]; onClose: () => void };

/**
 * The categories prop is renamed to active because the fields offer a wider list built from it,
 * while the check for an existing name uses the prop itself.
 */
export function ExpenseEditor({ expense, draft, categories: active, onClose }: Props) {
  const { t } = useT();
  const once = useOnce();
  const storedMethod = expense?.payment_method_id;
  const methods = useMethodsToPayBy();
  const record = expense ?? draft?.requisition;
  // Built from the offered categories together with the record and its lines, since a saved record
  // can name a category that is not in the offered list.
  const categories = categoryChoices(active, record ? [record, ...record.items] : []);
  // The uuid is null for a new expense and also when a requisition is being spent; in that last
  // case the answers are filled in by useCarriedAnswers.
  const answers = useCustomFields('expenses', expense?.uuid ?? null);
  const categoryAnswers = useCustomFields('expense_categories', null);
  const keepsStock = useApp((app) => app.moduleOn('inventory') && app.moduleOn('purchasing'));
  // Both conditions guard the account query below, so it is not made for someone who could not
  // post the journal entry that the tax hint speaks of.
  const postsJournal = useApp((app) => app.moduleOn('accounting') && app.can('accounting.post'));
  useCarriedAnswers(answers, draft);
  /** Whose custom fields a refusal is about. */
  const beingSaved = useRef(answers);

  // The callbacks given here read constants declared further down, such as total, addsCategory and
  // said. That works because they run after the render has finished; calling one while the
  // component is still rendering would throw a ReferenceError.
  const form = useForm({
    draft: `expense ${record?.uuid ?? 'new'}`,
    initial: {
      amount: (record?.amount ?? null) as TypedAmount,
      expense_date: expense?.expense_date ?? today(),
      payment_method_id: storedMethod ?? methods.find(({ kind }) => kind === 'cash')?.id ?? null,
      category_id: expense?.category_id ?? draft?.items[0]?.category_id ?? null,
      new_category: '',
      lines: typedLines(record?.items),
      place: null as string | null,
      description: expense?.description ?? draft?.requisition.title ?? '',
      branch_id: record?.branch_id ?? null,
    },
    customFields: {
      ...answers,
      // Both checks sit in an array so that both are run before every() combines them. With && a
      // failure in the expense's fields would skip the category's, whose errors would then show
      // only on the next try. The category's fields count only when a category is about to be
      // added.
      validate: (options): boolean =>
        [answers.validate(options), !addsCategory || categoryAnswers.validate(options)].every(Boolean),
      takeError: (failure) => beingSaved.current.takeError(failure),
    },
    // The order matters. The category is saved first because the expense needs its id, and
    // beingSaved is switched back to the expense's answers before the second call. If the category
    // is refused, the function stops there with beingSaved still on the category, so takeError
    // marks the right fields.
    async save({ category_id, ...values }): Promise<string> {
      const { expense_date, payment_method_id, description, branch_id } = values;
      const named = addsCategory ? await addCategory() : namesake;
      const items = lines.map(pricedLine);
      beingSaved.current = answers;
      // The category is chosen in order: that of the largest line, then the one named in the text
      // field, then the one selected, then 0. With lines of 300 for category 4 and 200 for
      // category 9, the expense is filed under 4. The fields of said are spread after from_drawer
      // and before branch_id, so a key they share with an earlier entry would replace it, and a
      // later entry would replace theirs.
      const spending = {
        id: expense?.id,
        requisition_id: draft?.requisition.id,
        category_id: largestLine(items)?.category_id ?? named?.id ?? category_id ?? 0,
        amount: total,
        expense_date,
        description: description.trim() || null,
        payment_method_id,
        attachment_path: expense?.attachment_path,
        from_drawer: isInDrawer,
        ...said,
        branch_id,
        items,
        custom_fields: answers.payload(),
      };
      // Awaited before the text is returned, so a refused save never reaches the message that says
      // the expense was recorded.
      await once('expenses.save', spending);
      return dotted(date(expense_date), money(total));
    },
    // The list may show another period, and whoever misses the expense there would record it again.
    done: (body) => ({ title: t(expense ? 'finance.expenses.updated' : 'finance.expenses.recorded'), body }),
    onClose,
  });

  const { lines, amount, category_id, payment_method_id } = form.values;
  // A missing method, or one that is not in the list, counts as cash. With no method chosen, kind
  // is therefore 'cash' and the question of where the money came from is asked.
  const kindOf = (methodId: number | null | undefined) =>
    methods.find(({ id }) => id === methodId)?.kind ?? 'cash';
  const kind = kindOf(payment_method_id);
  const inCash = kind === 'cash';
  const split = lines.length > 0;
  // The typed amount stays in the form while lines exist but is ignored. With an amount of 500
  // typed and lines adding up to 450 the total is 450; removing the last line brings the typed
  // amount back into force.
  const total = split ? linesTotal(lines) : minorUnits(amount);
  // Asked for cash alone, and not for an expense that already belongs to a shift. It follows the
  // live total, day and branch, so its answer has to be read at the time of saving.
  const { placeField, said, isInDrawer } = useCashPlace({
    ...form.field('place'),
    enabled: inCash && !expense?.shift_id,
    amount: total,
    day: form.values.expense_date,
    branchId: form.values.branch_id,
    // One that was entered as paid by card, and was paid in cash, left a drawer like any other.
    usuallyNone: expense !== undefined && kindOf(storedMethod) === 'cash',
  });
  // Matched by name against the text in the current language, not by id. A category with any other
  // name gets no tax hint.
  const isTaxes =
    categories.find(({ id }) => id === category_id)?.name ===
    t('finance.categories.built_in.licences_and_taxes');
  const { data: accounts } = useQuery('accounting.mapping', undefined, {
    enabled: isTaxes && postsJournal,
    live: false,
  });
  const newName = form.values.new_category.trim();
  // Used twice: on the offered list to spot an existing category, and on the server's reply to
  // find the new one. Case is ignored, so typing "rent" finds "Rent".
  const hasNewName = ({ name }: CategoryChoice) => name.toLowerCase() === newName.toLowerCase();
  // A category that is already offered is used as it is: saving it again would blank its custom fields.
  const namesake = active.find(hasNewName);
  // False for blank text as well as for a name already offered; in the second case save uses the
  // namesake's id without a call.
  const addsCategory = newName !== '' && !namesake;

  // Marks the category's answers as the ones being saved before the call, so that a refusal lands
  // on them. The reply is a list of categories, from which the new one is picked by name; if it is
  // not there, save falls back to the selected category.
  async function addCategory(): Promise<CategoryChoice | undefined> {
    beingSaved.current = categoryAnswers;
    const offered = await call('expenses.saveCategory', {
      name: newName,
      custom_fields: categoryAnswers.payload(),
    });
    return offered.find(hasNewName);
  }

  return (
    <FormDrawer
      form={form}
      size="xl"
      title={t(expense ? 'finance.expenses.editor.title_edit' : 'finance.expenses.editor.title_new')}
      description={
        draft && t('finance.expenses.editor.against', { requisition: draft.requisition.reference_no })
      }
      saveLabel={total > 0 ? t('finance.expenses.editor.save_amount', { amount: money(total) }) : undefined}
      canSave={total > 0}
    >
      <FormGrid columns={3}>
        <MoneyField
          {...form.field('amount')}
          value={split ? total : amount}
          required={!split}
          disabled={split}
          autoFocus
          label={t('finance.expenses.field.amount')}
          hint={split && t('finance.expenses.editor.amount_hint')}
        />
        <DateField
          {...form.field('expense_date')}
          happened
          // Next month's rent is often paid ahead.
          max={endOfMonthsAgo(-1)}
          required
          label={t('finance.expenses.field.date')}
        />
        <SelectField
          {...form.field('payment_method_id')}
          label={t('finance.expenses.field.paid_by')}
          options={optionsOf(methods)}
        />
        <BranchField value={form.values.branch_id} onChange={(id) => form.set({ branch_id: id })} />
      </FormGrid>
      {!split && (
        <FormGrid>
          <SelectField
            {...form.field('category_id')}
            onChange={(id) => form.set({ category_id: id, new_category: '' })}
            required={newName === ''}
            label={t('finance.expenses.field.category')}
            options={optionsOf(categories)}
            hint={
              isTaxes &&
              accounts &&
              t('finance.expenses.editor.tax_hint', {
                entry: t('reports.accounting.new_entry'),
                account: accounts.mapping['2100'] ?? '2100',
              })
            }
          />
          <TextField
            {...form.field('new_category')}
            maxLength={200}
            label={t('finance.expenses.editor.new_category')}
            placeholder={t('finance.expenses.editor.new_category_placeholder')}
            hint={keepsStock && t('finance.expenses.editor.goods_hint')}
          />
        </FormGrid>
      )}
      {addsCategory && (
        <PosCustomFields state={categoryAnswers} title={t('finance.expenses.editor.new_category_details')} />
      )}
      <LinesEditor
        onChange={(next) => form.set({ lines: next })}
        lines={lines}
        categories={categories}
        onAdd={() => {
          // The new line starts with the selected category, or the first in the list. The typed
          // amount is handed over for the first line alone; later lines get null, so that one
          // amount is not counted twice.
          const category = category_id ?? categories[0]?.id ?? null;
          form.set({ lines: withNewLine(lines, category, split ? null : amount) });
        }}
        texts={{
          title: t('finance.expenses.split.title'),
          hint: t('finance.expenses.split.hint'),
          category: t('finance.expenses.field.category'),
          what: t('finance.expenses.split.what'),
          placeholder: t('finance.expenses.split.placeholder'),
          quantity: t('finance.expenses.split.qty'),
          unit: t('finance.expenses.split.unit'),
          amount: t('finance.expenses.field.amount'),
          add: t('finance.expenses.split.add_line'),
          remove: t('finance.expenses.split.remove_line'),
          total: t('finance.expenses.split.total'),
        }}
      />
      {placeField}
      <TextareaField
        {...form.field('description')}
        rows={2}
        maxLength={5000}
        label={t('finance.expenses.field.description')}
        placeholder={t('finance.expenses.editor.description_placeholder')}
      />
      {!expense && !form.busy && (
        <SpentAlready kind={kind} amount={total} paidOn={form.values.expense_date} />
      )}
      <CustomFields state={answers} />
      {expense && <RecordStamp record={expense} />}
    </FormDrawer>
  );
}

/** Once they have loaded, the expense's custom fields start from the requisition's answers of the same key. */
function useCarriedAnswers(answers: CustomFieldFormState, draft: ExpenseDraft | undefined): void {
  // As an effect event it sees the latest answers and draft without being a dependency of the
  // effect. If answers were a dependency, each edit could run the copy again and put the
  // requisition's answer back over what was typed.
  const carry = useEffectEvent(() => {
    const given = new Map(Object.entries(draft?.custom_fields ?? {}));
    for (const { field_key, editable } of answers.fields) {
      const answer = given.get(field_key) ?? null;
      // Fields the person may not edit are left alone, and so are those the requisition has no
      // answer for. Given { site: 'North', code: null }, only site is set. Without a draft the map
      // is empty and nothing changes.
      if (editable && answer !== null) answers.setValue(field_key, answer);
    }
  });
  useEffect(() => {
    // Waits for loading to end because answers.fields is what the copy loops over, and values set
    // earlier could be replaced by the loaded ones.
    if (!answers.loading) carry();
  }, [answers.loading]);
}
