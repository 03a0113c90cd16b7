/*
 * Asks for the rider of a ticket, then sets the status 'out_for_delivery' and the rider in one
 * call. A rider already on the ticket is filled in.
 */
import type { RunStop } from '../../../main/services/laundry/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { FormDialog, TextField, useForm } from '../../kit/index.ts';

/**
 * Just these fields, so that a stop and a full ticket both fit.
 */
type Props = { ticket: Pick<RunStop, 'id' | 'ticket_no' | 'rider'>; onClose: () => void };

export function SendOutDialog({ ticket: { id, ticket_no, rider }, onClose }: Props) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({ rider: rider ?? '' }),
    // Trimmed like the canSave check: spaces alone cannot be saved, and " Sam " is sent as "Sam".
    save: (values) =>
      call('laundry.setStatus', { id, status: 'out_for_delivery', rider: values.rider.trim() }),
    failed: t('trades.laundry.update_failed'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('trades.laundry.runs.send_out_title', { ticket_no })}
      saveLabel={t('trades.laundry.runs.send_out')}
      canSave={form.values.rider.trim() !== ''}
    >
      <TextField
        {...form.field('rider')}
        label={t('trades.laundry.rider')}
        maxLength={120}
        required
        autoFocus
      />
    </FormDialog>
  );
}
