/*
 * Creates or edits a branch in a form dialog. Without a branch the fields start blank and the save
 * carries an undefined id; with one they are filled from its row. Custom fields are kept by their
 * own hook, keyed by the branch's uuid, and join the same save through their payload.
 */
import type { BranchRow } from '../../../../main/services/users/records.ts';
import { refreshBootstrapSoon } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { FormDialog, TextField, ToggleField, useForm } from '../../../kit/index.ts';

type BranchDialogProps = { branch?: BranchRow; branches: readonly BranchRow[]; onClose: () => void };

/**
 * The other branches decide whether the in-use toggle appears: it takes an existing branch and
 * another one that is active. While it is hidden, is_active is sent as it was loaded.
 */
export function BranchDialog({ branch, branches, onClose }: BranchDialogProps) {
  const { t } = useT();
  const customFields = useCustomFields('branches', branch?.uuid ?? null);
  // Just a stored 0 opens as not in use. A new branch has undefined there, which is not 0, so it
  // starts in use.
  const form = useForm({
    initial: {
      name: branch?.name ?? '',
      code: branch?.code ?? '',
      address: branch?.address ?? '',
      phone: branch?.phone ?? '',
      is_active: branch?.is_active !== 0,
    },
    customFields,
    // Address and phone are optional, so an emptied field is sent as null and not as ''.
    save: ({ address, phone, ...values }) =>
      call('branches.save', {
        ...values,
        id: branch?.id,
        address: address || null,
        phone: phone || null,
        custom_fields: customFields.payload(),
      }),
    refusals: { duplicate: 'code' },
    done: t('settings.branches.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onSaved: refreshBootstrapSoon,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t(branch ? 'settings.branches.modal.edit_title' : 'settings.branches.modal.new_title')}
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={120}
        label={t('settings.branches.field.name')}
      />
      <TextField
        {...form.field('code')}
        onChange={(code) => form.set({ code: code.toUpperCase() })}
        required
        maxLength={20}
        label={t('settings.branches.field.code')}
      />
      <TextField {...form.field('address')} maxLength={500} label={t('settings.branches.field.address')} />
      <TextField
        {...form.field('phone')}
        type="tel"
        dir="ltr"
        maxLength={40}
        label={t('settings.branches.field.phone')}
      />
      {branch && branches.some(({ id, is_active }) => id !== branch.id && is_active) && (
        <ToggleField
          {...form.field('is_active')}
          label={t('settings.printers.field.in_use')}
          hint={t('settings.branches.field.in_use_hint')}
        />
      )}
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
