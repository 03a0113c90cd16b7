/*
 * Creates or edits a warehouse in a form dialog, with custom fields joined to the same save.
 * Purposes go through purposeOf, both to fill the form and to compare warehouses. From the stored
 * rows and the unsaved values the dialog works out whether a branch would lose its last selling
 * point. It then shows a warning, which does not hold back the save.
 */
import type { WarehouseRow } from '../../../../main/services/inventory/records.ts';
import type { BranchRow } from '../../../../main/services/users/records.ts';
import { refreshBootstrapSoon } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import {
  FormDialog,
  Notice,
  optionsOf,
  SelectField,
  TextField,
  ToggleField,
  useForm,
} from '../../../kit/index.ts';

/**
 * The select offers them in this order, and each needs a label and a hint text under
 * settings.branches.warehouses.purpose.
 */
const WAREHOUSE_PURPOSES = ['store', 'selling', 'processing'] as const;

/** Undefined for a purpose that this version does not know. */
export function purposeOf(warehouse?: WarehouseRow) {
  // An empty or missing purpose counts as 'store', and so does a missing warehouse.
  return WAREHOUSE_PURPOSES.find((purpose) => purpose === (warehouse?.purpose || 'store'));
}

type WarehouseDialogProps = {
  warehouse?: WarehouseRow;
  branches: readonly BranchRow[];
  /**
   * Expected to include the other warehouses of the branch: one left out here could make the
   * edited one look like the last selling point.
   */
  warehouses: readonly WarehouseRow[];
  onClose: () => void;
};

export function WarehouseDialog({ warehouse, branches, warehouses, onClose }: WarehouseDialogProps) {
  const { t } = useT();
  const customFields = useCustomFields('warehouses', warehouse?.uuid ?? null);
  // Taken from the stored row, not the form. The toggle is locked for the present default, while
  // on another warehouse it can be switched on and off again before saving.
  const isDefault = Boolean(warehouse?.is_default);
  const form = useForm({
    initial: {
      name: warehouse?.name ?? '',
      code: warehouse?.code ?? '',
      branch_id: warehouse?.branch_id ?? null,
      // Not presumed: dishes take nothing from a kitchen that is called a store.
      purpose: (warehouse && purposeOf(warehouse)) ?? null,
      is_default: isDefault,
    },
    customFields,
    save: (values) =>
      call('inventory.saveWarehouse', {
        ...values,
        id: warehouse?.id,
        custom_fields: customFields.payload(),
      }),
    refusals: { duplicate: 'code' },
    done: t('settings.branches.warehouses.toast.saved'),
    failed: t('common.toast.could_not_save'),
    // A second warehouse switches the "warehouses" setting on, until the business has chosen.
    onSaved: refreshBootstrapSoon,
    onClose,
  });
  const { purpose, branch_id } = form.values;
  // True when the stored row sells and no other warehouse with the same branch_id does. Warehouses
  // without a branch share null and so are compared with each other. A new warehouse counts as a
  // store here, so it gives no warning.
  const lastSellingPoint =
    purposeOf(warehouse) === 'selling' &&
    !warehouses.some(
      (other) =>
        other.id !== warehouse?.id &&
        other.branch_id === warehouse?.branch_id &&
        purposeOf(other) === 'selling',
    );
  // Say branch 3 has one selling warehouse: changing its purpose to 'store' or moving it to branch
  // 4 brings up the warning, and putting the value back removes it.
  const leavesNone = lastSellingPoint && (purpose !== 'selling' || branch_id !== warehouse?.branch_id);
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t(`settings.branches.warehouses.modal.${warehouse ? 'edit' : 'new'}_title`)}
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={120}
        label={t('settings.branches.warehouses.field.name')}
      />
      <TextField
        {...form.field('code')}
        onChange={(code) => form.set({ code: code.toUpperCase() })}
        required
        maxLength={40}
        label={t('settings.branches.warehouses.field.code')}
      />
      <SelectField
        {...form.field('branch_id')}
        label={t('settings.branches.warehouses.field.branch')}
        options={optionsOf(branches, t('settings.branches.warehouses.field.no_branch'))}
      />
      <SelectField
        {...form.field('purpose')}
        required={!warehouse}
        label={t('settings.branches.warehouses.field.purpose')}
        hint={purpose && t(`settings.branches.warehouses.purpose.${purpose}.hint`)}
        options={WAREHOUSE_PURPOSES.map((value) => ({
          value,
          label: t(`settings.branches.warehouses.purpose.${value}.label`),
        }))}
      />
      <ToggleField
        {...form.field('is_default')}
        disabled={isDefault}
        label={t('settings.branches.warehouses.field.is_default')}
        hint={isDefault && t('settings.branches.warehouses.field.is_default_hint')}
      />
      {leavesNone && (
        <Notice tone="warn">
          {t('settings.branches.warehouses.no_selling_point', { branch: warehouse?.branch_name ?? '' })}
        </Notice>
      )}
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
