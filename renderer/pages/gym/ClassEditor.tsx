/*
 * Edits a gym class, or creates one when `gymClass` is null, in a single form. The stored values
 * are turned into what the fields hold, text for the numbers and local time for the start, and
 * `save` turns them back before calling `gym.saveClass`.
 */
import type { GymClass } from '../../../main/services/gym/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  DateTimeField,
  FormDialog,
  FormGrid,
  NumberField,
  SelectField,
  TextareaField,
  TextField,
  toIso,
  toLocal,
  useForm,
} from '../../kit/index.ts';

export function ClassEditor({ gymClass, onClose }: { gymClass: GymClass | null; onClose: () => void }) {
  const { t } = useT();
  // Until the directory has loaded, the trainer list offers just the choice of no trainer.
  const people = useQuery('users.directory').data ?? [];
  // A new class starts with 60 minutes and 20 places. The numbers are kept as strings because the
  // user may leave a field empty or half typed.
  const form = useForm({
    initial: {
      name: gymClass?.name ?? '',
      starts_at: toLocal(gymClass?.starts_at),
      trainer_id: gymClass?.trainer_id ?? null,
      duration_minutes: String(gymClass?.duration_minutes ?? 60),
      capacity: String(gymClass?.capacity ?? 20),
      location: gymClass?.location ?? '',
      notes: gymClass?.notes ?? '',
    },
    // The spread has to come first, so that the converted values replace the typed ones: capacity
    // arrives as the text '20' and the later line makes it the number 20. For a new class `id` is
    // undefined, which tells it apart from a change to an existing one.
    save: (values) =>
      call('gym.saveClass', {
        ...values,
        id: gymClass?.id,
        starts_at: toIso(values.starts_at, gymClass?.starts_at) ?? '',
        duration_minutes: readNumber(values.duration_minutes),
        capacity: readNumber(values.capacity),
      }),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog form={form} title={gymClass?.name ?? t('trades.gym.new_class')}>
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={120}
        label={t('trades.gym.class_name')}
      />
      <DateTimeField {...form.field('starts_at')} required label={t('trades.gym.starts_at')} />
      <FormGrid>
        <SelectField
          {...form.field('trainer_id')}
          label={t('trades.gym.trainer')}
          options={[
            { value: null, label: t('trades.gym.no_trainer') },
            ...people.map(({ id, full_name }) => ({ value: id, label: full_name })),
          ]}
        />
        <NumberField {...form.field('duration_minutes')} whole label={t('trades.gym.duration_minutes')} />
        <NumberField {...form.field('capacity')} whole label={t('trades.gym.capacity')} />
        <TextField {...form.field('location')} maxLength={200} label={t('trades.gym.location')} />
      </FormGrid>
      <TextareaField {...form.field('notes')} rows={2} maxLength={2000} label={t('trades.gym.notes')} />
    </FormDialog>
  );
}
