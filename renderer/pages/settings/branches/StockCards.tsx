/*
 * Holds two cards of stock settings, each with its own form and save button: one switches
 * warehouses on or off, the other sets up stock issuing. The list of departments is a field of the
 * second form. Its editor gets the value and onChange from the form's binding and hands back a new
 * array for each change, so added and removed names are stored when that card is saved.
 */
import { Plus, X } from 'lucide-react';
import { useState } from 'react';

import { useT } from '../../../core/language.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import {
  Button,
  Chip,
  ChipRow,
  Field,
  type FieldBinding,
  Icon,
  Input,
  Stack,
  ToggleField,
} from '../../../kit/index.ts';

export function WarehousesSwitchCard() {
  const { t } = useT();
  // Takes a single field out of inventory, so the patch carries nothing else from that group, for
  // example { inventory: { warehouses: true } }.
  const { warehouses } = useSettings().inventory;
  const form = useSettingsForm({
    initial: { warehouses },
    patch: (inventory) => ({ inventory }),
  });
  return (
    <SettingsCard
      title={t('settings.branches.warehouses.switch_title')}
      description={t('settings.branches.warehouses.switch_description')}
      form={form}
      saveLabel={t('common.actions.save')}
    >
      <ToggleField
        {...form.field('warehouses')}
        label={t('settings.branches.warehouses.enabled')}
        hint={t('settings.branches.warehouses.enabled_hint')}
      />
    </SettingsCard>
  );
}

export function StockIssuingCard() {
  const { t } = useT();
  const form = useSettingsForm({
    initial: useSettings().stock_issuing,
    // The form's list is readonly, so the patch gets a copy of it.
    patch: (issuing) => ({ stock_issuing: { ...issuing, departments: [...issuing.departments] } }),
  });
  // Follows the toggle before it is saved, so switching issuing off disables the fields below at
  // once. Their values stay in the form and are still part of the patch.
  const off = !form.values.enabled;
  return (
    <SettingsCard
      title={t('settings.branches.issuing.title')}
      description={t('settings.branches.issuing.description')}
      form={form}
      saveLabel={t('common.actions.save')}
    >
      <ToggleField
        {...form.field('enabled')}
        label={t('settings.branches.issuing.enabled')}
        hint={t('settings.branches.issuing.enabled_hint')}
      />
      <ToggleField
        {...form.field('require_approval')}
        disabled={off}
        label={t('settings.branches.issuing.approval')}
        hint={t('settings.branches.issuing.approval_hint')}
      />
      <Departments {...form.field('departments')} disabled={off} />
    </SettingsCard>
  );
}

function Departments({
  name,
  value: departments,
  onChange,
  disabled,
}: FieldBinding<readonly string[]> & { disabled: boolean }) {
  const { t } = useT();
  // A draft outside the form: text that was typed but not added is not saved with the card.
  const [typed, setTyped] = useState('');
  const added = typed.trim();

  function add() {
    // With 'Kitchen' in the list, ' kitchen ' is trimmed, matches regardless of case and is
    // ignored, and the text stays in the box. Chips use the name as their key and are removed by
    // name, so both rely on names being distinct.
    if (!added || departments.some((other) => other.toLowerCase() === added.toLowerCase())) return;
    onChange([...departments, added]);
    setTyped('');
  }

  return (
    <Field
      group
      name={name}
      label={t('settings.branches.issuing.departments')}
      hint={t('settings.branches.issuing.departments_note')}
    >
      <Stack gap="s">
        <ChipRow disabled={disabled}>
          {departments.map((department) => (
            <Chip
              key={department}
              className="removable"
              aria-label={t('settings.branches.issuing.remove_department', { name: department })}
              onClick={() => onChange(departments.filter((other) => other !== department))}
            >
              {department}
              <Icon icon={X} size={14} />
            </Chip>
          ))}
        </ChipRow>
        <div className="settings-adder">
          <Input
            disabled={disabled}
            aria-label={t('settings.branches.issuing.new_department')}
            placeholder={t('settings.branches.issuing.department_placeholder')}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return;
              // Otherwise the form would take the key and save.
              event.preventDefault();
              // Enter does not pass through the button and its disabled state, so add checks for
              // blank text itself.
              add();
            }}
          />
          <Button type="button" icon={Plus} disabled={disabled || !added} onClick={add}>
            {t('settings.branches.issuing.add_department')}
          </Button>
        </div>
      </Stack>
    </Field>
  );
}
