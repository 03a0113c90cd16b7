/*
 * Creates a goal, either for the signed-in person or for somebody picked from a list. The presence
 * of `selfId` settles which: it fills in the user id at the start and removes the picker, so the
 * save step works the same way in both cases.
 */
import { LARGEST_AMOUNT } from '../../../../shared/money.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  NumberField,
  TextareaField,
  TextField,
  useForm,
} from '../../../kit/index.ts';
import { PersonSelect, usePeople } from '../PersonSelect.tsx';

/** A new goal: with `selfId` for the signed-in person, otherwise for whoever is chosen. */
export function GoalDialog({ selfId, onClose }: { selfId?: number; onClose: () => void }) {
  const { t } = useT();
  // The argument is false when `selfId` is given, the same case in which the picker is left out.
  const people = usePeople(!selfId).data;
  const form = useForm({
    initial: { user_id: selfId ?? null, title: '', description: '', target: '', unit: '', due_date: '' },
    // The target is typed as text, so an empty field is turned into null before conversion:
    // Number('') is 0, which would store a target of zero instead of none. A typed '25' is sent as
    // 25. As long as user_id is null, no call is made.
    save: async ({ user_id, target, ...values }) =>
      user_id !== null &&
      call('performance.saveGoal', { ...values, user_id, target: target === '' ? null : Number(target) }),
    onClose,
  });
  return (
    <FormDialog form={form} title={t('hr.performance.set_goal')}>
      {!selfId && (
        <PersonSelect {...form.field('user_id')} label={t('hr.field.name')} people={people} required />
      )}
      <TextField
        {...form.field('title')}
        label={t('hr.performance.goal')}
        maxLength={200}
        required
        autoFocus
      />
      <TextareaField
        {...form.field('description')}
        label={t('hr.performance.description')}
        rows={2}
        maxLength={2000}
      />
      <FormGrid>
        <NumberField {...form.field('target')} label={t('hr.performance.target')} max={LARGEST_AMOUNT} />
        <TextField
          {...form.field('unit')}
          label={t('hr.performance.unit')}
          placeholder={t('hr.performance.unit_hint')}
          maxLength={40}
        />
        <DateField {...form.field('due_date')} label={t('hr.performance.due')} />
      </FormGrid>
    </FormDialog>
  );
}
