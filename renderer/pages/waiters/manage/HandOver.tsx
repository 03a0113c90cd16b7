/*
 * Asks which waiter gives up tables, who gets them and in which mode, and sends the three values
 * as one transfer. The form starts with a likely pair, and saving stays blocked while both sides
 * are the same person.
 */
import type { WaiterDetail } from '../../../../main/services/waiters/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { FormDialog, SelectField, useForm } from '../../../kit/index.ts';

/**
 * Each value is both sent to the service and used as the end of a translation key.
 */
const MODES = ['move', 'cover'] as const;

type HandOverProps = { waiters: readonly [WaiterDetail, ...WaiterDetail[]]; onClose: () => void };

/** Passes all of one waiter's tables to another. */
export function HandOver({ waiters, onClose }: HandOverProps) {
  const { t } = useT();
  const form = useForm({
    initial: () => {
      // Prefers someone who has tables to give. If the waiters hold 0, 3 and 0 tables, the second
      // gives and the first receives. With a single waiter both sides are the same, and the dialog
      // cannot save.
      const from = waiters.find((waiter) => waiter.table_ids.length > 0) ?? waiters[0];
      const to = waiters.find((waiter) => waiter !== from) ?? from;
      return { from_user_id: from.user_id, to_user_id: to.user_id, mode: 'move' as (typeof MODES)[number] };
    },
    untracked: ['from_user_id', 'to_user_id', 'mode'],
    // The values go out unchanged, so the form's field names must match the arguments of the call.
    save: (values) => call('waiters.transferTables', values),
    // The service's answer fills the placeholders of the success message.
    done: (moved) => t('restaurant.waiters.handed', moved),
    failed: t('restaurant.waiters.save_failed'),
    onClose,
  });
  const title = t('restaurant.waiters.hand_over');
  return (
    <FormDialog
      form={form}
      size="sm"
      title={title}
      description={t('restaurant.waiters.hand_over_hint')}
      saveLabel={title}
      canSave={form.values.from_user_id !== form.values.to_user_id}
    >
      <SelectField
        {...form.field('from_user_id')}
        label={t('restaurant.waiters.from')}
        options={waiters.map((one) => ({
          value: one.user_id,
          label: `${one.full_name} · ${one.table_ids.length}`,
        }))}
      />
      <SelectField
        {...form.field('to_user_id')}
        label={t('restaurant.waiters.to')}
        options={waiters.map((one) => ({ value: one.user_id, label: one.full_name }))}
      />
      <SelectField
        {...form.field('mode')}
        label={t('restaurant.waiters.how')}
        options={MODES.map((value) => ({ value, label: t(`restaurant.waiters.mode.${value}`) }))}
      />
    </FormDialog>
  );
}
