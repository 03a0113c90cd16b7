/*
 * Takes down a contact with a customer, or a follow-up if a time is given, and sends it as one
 * activity. The same call serves both cases; the due time alone tells them apart, and it also
 * changes the button's wording.
 */
import { CRM_ACTIVITY_KINDS, type CrmActivityKind } from '../../../shared/crm/crm.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Card,
  DateTimeField,
  Form,
  SaveButton,
  SelectField,
  TextField,
  toIso,
  useForm,
} from '../../kit/index.ts';

/** Logs a contact or, with a time, plans a follow-up. */
export function ActivityForm({ customerId, leadId }: { customerId: number; leadId?: number }) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({ kind: 'call' as CrmActivityKind, summary: '', due: '' }),
    untracked: ['kind', 'summary', 'due'],
    // An empty due time is sent as the empty string and isn't converted, since there is no time to
    // turn into ISO form. leadId is undefined when the activity belongs to the customer alone.
    save: ({ kind, summary, due }) =>
      call('crm.logActivity', {
        customer_id: customerId,
        lead_id: leadId,
        kind,
        summary,
        due_at: due && toIso(due),
      }),
    failed: t('common.state.did_not_work'),
    // The form stays on the page after a save, so the text and time are emptied for the next
    // entry. The kind is kept, which suits logging several calls in a row.
    onSaved: (): void => form.set({ summary: '', due: '' }),
  });
  // A summary of spaces alone can't be saved. The trimming is for this test; the text is sent as
  // typed.
  const canSave = form.values.summary.trim() !== '';
  return (
    <Card>
      <Form form={form} canSave={canSave}>
        <div className="field-bar">
          <SelectField
            {...form.field('kind')}
            label={t('trades.crm.kind')}
            options={CRM_ACTIVITY_KINDS.map((value) => ({ value, label: t(`trades.crm.kind_${value}`) }))}
          />
          <TextField
            {...form.field('summary')}
            className="wide"
            label={t('trades.crm.summary')}
            placeholder={t('trades.crm.summary_placeholder')}
            maxLength={2000}
          />
        </div>
        <div className="field-bar">
          <DateTimeField
            {...form.field('due')}
            className="wide"
            label={t('trades.crm.follow_up_at')}
            hint={t('trades.crm.follow_up_hint')}
          />
          <SaveButton form={form} disabled={!canSave}>
            {t(form.values.due ? 'trades.crm.schedule' : 'trades.crm.log')}
          </SaveButton>
        </div>
      </Form>
    </Card>
  );
}
