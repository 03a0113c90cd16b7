/*
 * Gets a person to a working shift in one of two ways: the form opens a new one with a float, a
 * note and a branch, or a button joins the shift of a colleague. The two run separately, the first
 * through `useForm` and the second through `useAttempt`, but report success and failure in the
 * same words.
 */
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { moneyInput } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { FormDialog, MoneyField, TextField, type TypedAmount, useAttempt, useForm } from '../../kit/index.ts';
import { BranchField, switchBranch } from '../staff/index.ts';
import { ColleaguesShift } from './ColleaguesShift.tsx';

type Props = { onClose: () => void; onDone?: () => void };

/**
 * Asks for the opening float; an empty field opens with none. The program can only suppose in which branch the drawer
 * stands, so whoever opens it sees that, and may correct it.
 */
export function OpenShiftDialog({ onClose, onDone }: Props) {
  const { t } = useT();
  const form = useForm({
    initial: { opening_float: null as TypedAmount, note: '', branch_id: null as number | null },
    async save({ opening_float, note, branch_id }) {
      // The request to open names no branch, so the session has to be switched before it is sent.
      // If switching throws, no shift is opened. An empty branch, or the one already at work,
      // skips the switch.
      if (branch_id && branch_id !== useApp.getState().session?.branch_id) await switchBranch(branch_id);
      await call('cash.openShift', { opening_float: Number(opening_float), note: note.trim() || null });
    },
    refusals: { 'errors.cash.opening_float_cannot_negative': 'opening_float' },
    done: t('sales.cash.open_dialog.opened'),
    failed: t('sales.cash.open_dialog.failed'),
    onSaved: onDone,
    onClose,
  });
  const joining = useAttempt();
  // Joining sends only the id of the shift: whatever was typed as float or note is not used.
  async function join(id: number) {
    const joined = await joining.attempt(() => call('cash.joinShift', { id }), {
      done: t('sales.cash.open_dialog.opened'),
      failed: t('sales.cash.open_dialog.failed'),
    });
    // A falsy result leaves the dialog open, so that the person can try again or open a shift
    // instead.
    if (!joined) return;
    onDone?.();
    onClose();
  }
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('sales.cash.open_dialog.title')}
      description={t('sales.cash.open_dialog.intro')}
      saveLabel={t('sales.cash.open_shift')}
    >
      <ColleaguesShift busy={joining.busy} onJoin={join} />
      <MoneyField
        {...form.field('opening_float')}
        autoFocus
        label={t('sales.cash.stat.opening_float')}
        placeholder={moneyInput(0)}
      />
      <BranchField {...form.field('branch_id')} />
      <TextField {...form.field('note')} label={t('sales.cash.open_dialog.note')} />
    </FormDialog>
  );
}
