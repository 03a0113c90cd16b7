/*
 * Two dialogs record what happens to a batch at quality control: one stores the result of a
 * checklist, the other sends pieces back to be reworked. Each keeps its answers in a `useForm`
 * form, whose `save` makes the call and whose `done` builds the message from what `save` resolved
 * to. They share the batch id and close handler through `Props`.
 */
import type { StaffMember } from '../../../main/services/atelier/records.ts';
import { QC_CHECKLIST } from '../../../shared/fashion/production.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { qcWord } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import {
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  Stack,
  TextField,
  Toggle,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { staffOptions } from './staffOptions.ts';

type Props = { batchId: number; onClose: () => void };

/** Every item starts as fine; the checker switches off what is not. */
export function QcModal({ batchId, onClose }: Props) {
  const words = useMakingT();
  const { t, tk } = words;
  const form = useForm({
    // The stored label identifies an item and goes back with the save; `qcWord` only translates it
    // for display.
    initial: () => ({ items: QC_CHECKLIST.map((label) => ({ label, ok: true })) }),
    save: ({ items }) => call('production.qc', { batch_id: batchId, items }),
    // The last entry of `qc` decides the message. If the list is empty, the optional chaining
    // yields undefined and the wording for recorded failures is used.
    done: ({ qc }) =>
      t(qc.at(-1)?.passed ? 'fashion.production.passed' : 'fashion.production.recorded_failures'),
    failed: t('fashion.atelier.record_failed'),
    onClose,
  });
  // A toggle replaces its own entry by position with `with`, which copies the array, so the form's
  // current values are not mutated.
  const { items } = form.values;
  return (
    <FormDialog
      form={form}
      size="sm"
      title={tk('fashion.batch_status.qc')}
      saveLabel={t('fashion.production.save_check')}
    >
      <Stack gap="xs">
        {items.map(({ label, ok }, place) => (
          <Toggle
            key={label}
            label={qcWord(words, label)}
            checked={ok}
            onChange={(ok) => form.set({ items: items.with(place, { label, ok }) })}
          />
        ))}
      </Stack>
    </FormDialog>
  );
}

/**
 * A reason of nothing but spaces keeps saving disabled. The person responsible is optional: null
 * stands for nobody named, matching the first entry of `staffOptions`.
 */
export function ReworkModal({ batchId, staff, onClose }: Props & { staff: readonly StaffMember[] }) {
  const { t } = useMakingT();
  const form = useForm({
    initial: () => ({
      reason: '',
      quantity: '1',
      cost: null as TypedAmount,
      responsible_user_id: null as number | null,
    }),
    // Quantity and cost are taken out because they are held as typed and need converting; the
    // reason and the responsible person pass through as they are. An empty quantity or a 0 becomes
    // 1 by way of `||`.
    save: async ({ quantity, cost, ...fields }) => {
      await call('production.rework', {
        ...fields,
        batch_id: batchId,
        quantity: readNumber(quantity) || 1,
        cost: minorUnits(cost),
      });
      // The call's own answer is dropped; `done` needs only to know whether somebody was named,
      // and then adds a body to the message.
      return { isTold: fields.responsible_user_id !== null };
    },
    done: ({ isTold }) => ({
      title: t('fashion.production.sent_back'),
      ...(isTold && { body: t('fashion.production.sent_back_body') }),
    }),
    failed: t('fashion.atelier.record_failed'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.production.send_rework')}
      saveLabel={t('fashion.production.send_back')}
      canSave={form.values.reason.trim() !== ''}
    >
      <TextField
        {...form.field('reason')}
        required
        autoFocus
        maxLength={500}
        label={t('fashion.production.what_wrong')}
      />
      <FormGrid>
        <NumberField
          {...form.field('quantity')}
          whole
          min={1}
          max={100_000}
          label={t('fashion.atelier.pieces')}
        />
        <MoneyField {...form.field('cost')} label={t('fashion.production.cost_to_fix')} />
      </FormGrid>
      <SelectField
        {...form.field('responsible_user_id')}
        label={t('fashion.production.who_fixes')}
        options={staffOptions(staff, t('fashion.production.not_named'))}
      />
    </FormDialog>
  );
}
