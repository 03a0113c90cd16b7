/*
 * Books a fitting for an order, and records how a booked one turned out. The two dialogs share no
 * state: booking works from the order's detail, recording needs only the fitting's id. When
 * recording, three buttons use one form and one save call, and a status ref tells them apart. It
 * rests on 'done' and holds another value only while close() submits.
 */
import { useRef } from 'react';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { PictureButton, statusWord } from '../../../features/atelier/index.ts';
import {
  Button,
  DateTimeField,
  Form,
  FormDialog,
  Modal,
  Row,
  SaveButton,
  SelectField,
  TextareaField,
  ToggleField,
  toIso,
  useForm,
} from '../../../kit/index.ts';
import { daysAhead } from '../dueDates.ts';
import { useStaffOptions } from '../useStaffOptions.ts';
import type { OrderDialogProps } from './dialogProps.ts';

type Booking = { scheduled_at: string; staff_user_id: number | null };

export function FittingModal({ detail, onClose }: OrderDialogProps) {
  const { t } = useT();
  const staff = useStaffOptions(t('fashion.atelier.the_designer'));
  const form = useForm({
    // Proposes 11:00 three days ahead, in the local form the field edits; saving converts it to
    // ISO.
    initial: (): Booking => ({ scheduled_at: daysAhead(3, '11:00'), staff_user_id: null }),
    // toIso can come back without a value, and the empty string then keeps scheduled_at a string.
    save: ({ scheduled_at, staff_user_id }) =>
      call('atelier.bookFitting', {
        order_id: detail.order.id,
        scheduled_at: toIso(scheduled_at) ?? '',
        staff_user_id,
      }),
    done: t('fashion.atelier.fitting_booked'),
    failed: t('fashion.atelier.book_failed'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.atelier.book_fitting')}
      saveLabel={t('fashion.atelier.book')}
    >
      <DateTimeField {...form.field('scheduled_at')} label={t('fashion.atelier.when')} required />
      <SelectField
        {...form.field('staff_user_id')}
        label={t('fashion.atelier.with')}
        hint={t('fashion.atelier.with_hint')}
        options={staff}
      />
    </FormDialog>
  );
}

type Outcome = { adjustments: string; notes: string; signed_off: boolean; signature_path: string | null };

export function RecordFittingModal({ id, onClose }: { id: number; onClose: () => void }) {
  const words = useT();
  const { t } = words;
  const cancelled = statusWord(words, 'cancelled');
  // A ref and not state, because close() writes it and submits straight away. State would still
  // hold the old value when save reads it, and a missed fitting would be recorded as done.
  const status = useRef<'done' | 'missed' | 'cancelled'>('done');
  const form = useForm({
    initial: (): Outcome => ({ adjustments: '', notes: '', signed_off: false, signature_path: null }),
    // Whatever was typed goes along for a missed or cancelled fitting too, since all three
    // outcomes send the same fields.
    save: (outcome) => call('atelier.recordFitting', { ...outcome, id, status: status.current }),
    // A function, so the message is picked from the ref after saving and matches the status that
    // was sent.
    done: () =>
      ({
        done: t('fashion.atelier.fitting_recorded'),
        missed: t('fashion.atelier.marked_missed'),
        cancelled,
      })[status.current],
    failed: t('fashion.atelier.record_failed'),
    onClose,
  });

  // Submits the form under another status. The await matters: resetting earlier would let save or
  // its message read 'done'. The reset itself matters when the dialog stays open after a failed
  // save, because the normal save button relies on the ref being 'done'.
  async function close(as: 'missed' | 'cancelled') {
    status.current = as;
    await form.submit();
    status.current = 'done';
  }

  // Built from Modal and Form because the footer needs two more ways to submit. Those buttons have
  // type "button" so that they act only through close(), and they are disabled while the form is
  // busy so that the status cannot change during a save.
  return (
    <Modal
      title={t('fashion.atelier.fitting_how')}
      onClose={form.requestClose}
      footer={
        <>
          <Button type="button" disabled={form.busy} onClick={() => close('cancelled')}>
            {cancelled}
          </Button>
          <Button type="button" disabled={form.busy} onClick={() => close('missed')}>
            {t('fashion.atelier.did_not_come')}
          </Button>
          <SaveButton form={form}>{t('fashion.atelier.save_fitting')}</SaveButton>
        </>
      }
    >
      <Form form={form}>
        <TextareaField
          {...form.field('adjustments')}
          label={t('fashion.atelier.what_to_change')}
          placeholder={t('fashion.atelier.what_to_change_placeholder')}
          rows={3}
          maxLength={2000}
          autoFocus
        />
        <TextareaField
          {...form.field('notes')}
          label={t('fashion.atelier.notes')}
          rows={2}
          maxLength={2000}
        />
        <ToggleField {...form.field('signed_off')} label={t('fashion.atelier.signed_it_off')} />
        {form.values.signed_off && (
          <Row>
            <PictureButton
              {...form.field('signature_path')}
              prefix="signoff"
              recordId={id}
              addLabel={t('fashion.atelier.add_signature_photo')}
              addedLabel={t('fashion.atelier.signature_added')}
            />
          </Row>
        )}
      </Form>
    </Modal>
  );
}
