/*
 * Writes a request for funds, either new or a saved draft, in a drawer with two ways to finish:
 * send it for approval or keep it as a draft. Both go through the same form submission and the
 * same call, and differ in a flag held in a ref. The amount is never typed; it is the sum of the
 * lines, which must be above zero before either button works.
 */
import { useRef } from 'react';
import type { RequisitionRow } from '../../../main/services/expenses/records.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import {
  Button,
  DateField,
  FormDrawer,
  FormGrid,
  TextareaField,
  TextField,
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

type Props = {
  /** One of the person's own drafts; absent for a new requisition. */
  requisition?: RequisitionRow;
  /**
   * The offered categories; those named by the requisition's own lines are considered as well when
   * the choices are built.
   */
  categories: readonly CategoryChoice[];
  onClose: () => void;
};

export function RequisitionEditor({ requisition, categories: active, onClose }: Props) {
  const { t } = useT();
  // For a new requisition there are no lines to consider, so the choices come from the offered
  // categories alone.
  const categories = categoryChoices(active, requisition?.items ?? []);
  const answers = useCustomFields('expense_requisitions', requisition?.uuid ?? null);
  // A ref and not state, because save runs before a state change would have been rendered: its
  // closure would still see the old value and send the draft off for approval.
  const asDraft = useRef(false);
  const form = useForm({
    draft: `requisition ${requisition?.id ?? 'new'}`,
    initial: {
      title: requisition?.title ?? '',
      needed_by: requisition?.needed_by ?? today(),
      lines: typedLines(requisition?.items),
      reason: requisition?.reason ?? '',
    },
    customFields: answers,
    // The lines are taken out of the form values and sent as priced items, so the typed form of a
    // line does not reach the server. An undefined id stands for a new requisition. The flag is
    // read at the moment of saving: the drawer's own button leaves it false and gives submit:
    // true, while saveDraft makes it false.
    save: ({ lines, ...fields }) =>
      call('requisitions.save', {
        ...fields,
        id: requisition?.id,
        submit: !asDraft.current,
        items: lines.map(pricedLine),
        custom_fields: answers.payload(),
      }),
    // Reads the same flag as save, so the message fits the button that was pressed. This is why
    // the flag may not be cleared before the submission has ended.
    done: () => t(asDraft.current ? 'purchasing.requisitions.saved_draft' : 'purchasing.requisitions.sent'),
    onClose,
  });
  const { lines, title } = form.values;
  const total = linesTotal(lines);
  // A title of nothing but spaces does not count. The condition applies to both buttons, so even a
  // draft needs a title and a total above zero.
  const canSave = total > 0 && title.trim() !== '';

  // Raises the flag, runs the ordinary submission and lowers the flag afterwards. The await is
  // essential: without it the flag would be down again before an asynchronous save had read it.
  // Lowering it matters when the drawer stays open, since the next press of the main button must
  // send the requisition.
  async function saveDraft() {
    asDraft.current = true;
    await form.submit();
    asDraft.current = false;
  }

  return (
    <FormDrawer
      form={form}
      size="xl"
      title={t(requisition ? 'purchasing.requisitions.edit' : 'purchasing.requisitions.request_funds')}
      saveLabel={
        total > 0
          ? t('purchasing.requisitions.send_for_approval_amount', { amount: money(total) })
          : t('purchasing.requisitions.send_for_approval')
      }
      canSave={canSave}
      actions={
        <Button type="button" loading={form.busy} disabled={!canSave || form.waiting} onClick={saveDraft}>
          {t('purchasing.requisitions.save_draft')}
        </Button>
      }
    >
      <FormGrid>
        <TextField
          {...form.field('title')}
          required
          autoFocus
          maxLength={200}
          label={t('purchasing.requisitions.what_for')}
          placeholder={t('purchasing.requisitions.what_for_placeholder')}
        />
        <DateField {...form.field('needed_by')} label={t('purchasing.requisitions.needed_by')} />
      </FormGrid>
      <LinesEditor
        lines={lines}
        onChange={(next) => form.set({ lines: next })}
        onAdd={() => form.set({ lines: withNewLine(lines, categories[0]?.id ?? null) })}
        categories={categories}
        texts={{
          title: t('purchasing.requisitions.lines_heading'),
          hint: t('purchasing.requisitions.lines_hint'),
          category: t('purchasing.requisitions.col.category'),
          what: t('purchasing.requisitions.col.what_is_it'),
          placeholder: t('purchasing.requisitions.line_placeholder'),
          quantity: t('purchasing.requisitions.col.qty'),
          unit: t('purchasing.requisitions.col.unit'),
          amount: t('purchasing.requisitions.col.amount'),
          add: t('purchasing.requisitions.add_line'),
          remove: t('purchasing.requisitions.remove_line'),
          total: t('purchasing.requisitions.total_requested'),
        }}
      />
      <TextareaField
        {...form.field('reason')}
        rows={3}
        maxLength={5000}
        label={t('purchasing.requisitions.reason')}
        placeholder={t('purchasing.requisitions.reason_placeholder')}
      />
      <CustomFields state={answers} />
    </FormDrawer>
  );
}
