/*
 * Collects an amount, a reason and a drawer for one cash movement, and sends them together as
 * `cash.movement`. The form is made first, because the drawer field from `useCashPlace` reads its
 * `place` and `amount`. What is settled there comes back as `said`, which is spread into the
 * request.
 */
import { useOnce } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  FormDialog,
  MoneyField,
  TextField,
  ToggleField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { useCashPlace } from './useCashPlace.tsx';

type Props = { kind: 'cash_in' | 'cash_out'; onClose: () => void };

/** Cash that is paid into a drawer or taken out of it by hand: the owner often takes it from a cashier's. */
export function MovementDialog({ kind, onClose }: Props) {
  const { t } = useT();
  const once = useOnce();
  const form = useForm({
    initial: { amount: null as TypedAmount, reason: '', is_owners: false, place: null as string | null },
    // `said` is declared further down, which works because this runs only at saving, after the
    // render has set it. `canSave` holds back an empty amount, which `Number` would turn into 0.
    save: ({ amount, reason, is_owners }) =>
      once('cash.movement', {
        kind,
        amount: Number(amount),
        reason: reason.trim(),
        is_owners,
        ...said,
      }),
    refusals: { 'errors.cash.amount_must_greater_than_zero': 'amount' },
    done: t('sales.cash.movement.recorded'),
    failed: t('sales.cash.movement.failed'),
    onClose,
  });
  // Without "none" among the offers, the person's own open drawer is preselected even if it holds
  // less than the amount, or else the only open one. Two colleagues' drawers and no own one leave
  // the choice empty.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    amount: Number(form.values.amount),
    cameIn: kind === 'cash_in',
    offers: ['own', 'open', 'counted'],
  });
  const direction = kind === 'cash_in' ? 'in' : 'out';
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t(`sales.cash.movement.title_${direction}`)}
      description={
        kind === 'cash_out' && t('sales.cash.movement.change_back', { cash_in: t('sales.cash.cash_in') })
      }
      saveLabel={t('sales.cash.movement.record')}
      canSave={form.values.amount !== null && form.values.reason.trim() !== ''}
    >
      <MoneyField {...form.field('amount')} required autoFocus label={t('sales.cash.movement.amount')} />
      <TextField
        {...form.field('reason')}
        required
        label={t('sales.cash.movement.reason')}
        placeholder={t(`sales.cash.movement.reason_placeholder_${direction}`)}
      />
      <ToggleField {...form.field('is_owners')} label={t(`pos.register.reason.owner_${direction}`)} />
      {placeField}
    </FormDialog>
  );
}
