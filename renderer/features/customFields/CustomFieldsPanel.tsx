/*
 * Shows the stored answers of one record and lets them be edited in a dialog. `useCustomFields`
 * holds the answers being edited, and `submit` checks them and gives them to the caller's `save`,
 * since the panel sends no change itself. After a save the count in `saves` goes up, which alters
 * the view's `refreshKey` and makes it read the record again.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Modal, useToast } from '../../kit/index.ts';
import { CustomFields } from './CustomFields.tsx';
import { CustomFieldsView, type CustomFieldsViewProps } from './CustomFieldsView.tsx';
import { useCustomFields } from './useCustomFields.ts';

export type CustomFieldsPanelProps = CustomFieldsViewProps & {
  /** Whether the record can still be changed. */
  editable?: boolean;
  /** The caller's own request; it rejects with the refusal. */
  save: (answers: CustomFieldValues) => Promise<unknown>;
  onSaved?: () => void;
};

/** A saved record's answers, with a small dialog to change them without the record's full editor. */
export function CustomFieldsPanel(props: CustomFieldsPanelProps) {
  const { module, recordKey, refreshKey, editable = true, save, onSaved } = props;
  const { t } = useT();
  const toast = useToast();
  // Decides whether the panel shows at all and whether there is anything to edit; the view reads
  // its own fields together with the answers.
  const { data: fields } = useQuery('customFields.form', { module });
  const [open, setOpen] = useState(false);
  const [busy, setBusy] = useState(false);
  const [saves, setSaves] = useState(0);
  // Called above the early return, even without a record, because React needs the same hooks in
  // the same order on every render.
  const state = useCustomFields(module, recordKey ?? null, open);

  // Nothing is drawn before the record has a key, while the fields are still being read, or when
  // the kind has none.
  if (!recordKey || !fields || fields.length === 0) return null;

  // The dialog closes only once `save` has resolved. If the check or the request fails it stays
  // open, so what was typed can be corrected and sent again.
  async function submit() {
    if (!state.validate()) return;
    setBusy(true);
    try {
      await save(state.payload());
      toast.push({ title: t('customers.custom_fields.details_saved'), level: 'success' });
      setOpen(false);
      // With a `refreshKey` of 5, the view's key goes from "5 0" to "5 1".
      setSaves((count) => count + 1);
      onSaved?.();
    } catch (failure) {
      // The form's state gets the refusal as well as the toast, as `CustomFields` draws its errors
      // from that state.
      state.takeError(failure);
      toast.push({
        title: t('customers.custom_fields.details_failed'),
        body: errorMessage(failure),
        level: 'error',
      });
    } finally {
      setBusy(false);
    }
  }

  // The edit button needs both a record that may change and at least one field that may.
  return (
    <div className="answers-panel">
      <CustomFieldsView module={module} recordKey={recordKey} refreshKey={`${refreshKey} ${saves}`} />
      {editable && fields.some((field) => field.editable) && (
        <Button type="button" size="sm" icon={Pencil} onClick={() => setOpen(true)}>
          {t('customers.custom_fields.edit_details')}
        </Button>
      )}
      <Modal
        open={open}
        onClose={() => setOpen(false)}
        title={t('customers.custom_fields.more_details')}
        size="sm"
        footer={
          <>
            <Button type="button" onClick={() => setOpen(false)}>
              {t('common.actions.cancel')}
            </Button>
            <Button type="button" variant="primary" loading={busy} disabled={state.loading} onClick={submit}>
              {t('customers.custom_fields.save_details')}
            </Button>
          </>
        }
      >
        <CustomFields state={state} />
      </Modal>
    </div>
  );
}
