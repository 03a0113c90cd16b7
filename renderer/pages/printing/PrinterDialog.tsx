/*
 * Edits one printer, or creates one when given null. The stored profile is turned into form values
 * by printerValues and back into the saved shape by printerInput, so the fields work on the form's
 * shape and not on the record. The chosen kind and connection decide which further fields appear.
 * Deleting runs beside the form with its own attempt and closes the dialog when it succeeds.
 */
import type { ComponentProps } from 'react';

import type { SystemPrinter } from '../../../main/platform/records.ts';
import type { PrinterProfile } from '../../../main/services/settings/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { CategoryPicker } from '../../features/pickers/index.ts';
import { BranchField } from '../../features/staff/index.ts';
import {
  Button,
  FormDialog,
  FormGrid,
  SelectField,
  TextField,
  ToggleField,
  useAttempt,
  useForm,
} from '../../kit/index.ts';
import { NetworkFields, PlacementFields, SystemPrinterField } from './PrinterFields.tsx';
import {
  CONNECTIONS,
  isAttached,
  isPlaceable,
  PRINTER_KINDS,
  printerInput,
  printerValues,
} from './printerValues.ts';

type Props = {
  /** None for a new one. */
  printer: PrinterProfile | null;
  systemPrinters: readonly SystemPrinter[];
  /**
   * Taken from the picker's own props, so the two types cannot drift apart.
   */
  categories: ComponentProps<typeof CategoryPicker>['categories'];
  onClose: () => void;
};

export function PrinterDialog({ printer, systemPrinters, categories, onClose }: Props) {
  const { t } = useT();
  // Separate from the form's saving, so the delete button shows its own progress.
  const deletion = useAttempt();
  const form = useForm({
    initial: printerValues(printer),
    // The id is undefined for a new printer. That is the only difference between creating and
    // changing one in this call.
    save: (values) => call('settings.savePrinter', { id: printer?.id, ...printerInput(values) }),
    done: t('settings.printers.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  // These values steer the layout below and are read on each render, so a changed connection swaps
  // the fields at once.
  const { kind, connection, limited, category_ids } = form.values;

  // Takes the printer as an argument because the prop may be null; the button that calls it is
  // drawn only for an existing one.
  async function remove({ id, name }: PrinterProfile) {
    const deleted = await deletion.attempt(() => call('settings.deletePrinter', { id }), {
      ask: {
        title: t('settings.printers.delete.title', { name }),
        message: t('settings.printers.delete.message'),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('settings.printers.toast.deleted'),
      failed: t('common.toast.did_not_work'),
    });
    // Without a truthy result the dialog stays open and the entered values are kept.
    if (deleted) form.close();
  }

  // An attached printer is picked from the system's list, while others are given a branch; a
  // network printer thus shows its address fields and the branch. Choosing a4 over the network
  // adds a hint but does not block the choice here. The delete button is of type button so that a
  // click does not submit the form. The chosen categories live in the form's values and not in the
  // picker, which is mounted only while the limit is switched on. The child fields get an
  // undefined printerId for a new printer.
  return (
    <FormDialog
      form={form}
      title={t(printer ? 'settings.printers.modal.edit_title' : 'settings.printers.modal.new_title')}
      actions={
        printer && (
          <Button type="button" variant="danger" loading={deletion.busy} onClick={() => remove(printer)}>
            {t('common.actions.delete')}
          </Button>
        )
      }
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        label={t('settings.printers.field.name')}
        placeholder={t('settings.printers.field.name_placeholder')}
      />
      <FormGrid>
        <SelectField
          {...form.field('kind')}
          label={t('settings.printers.field.used_for')}
          options={PRINTER_KINDS.map((value) => ({ value, label: t(`settings.printers.kind.${value}`) }))}
        />
        <SelectField
          {...form.field('connection')}
          label={t('settings.printers.field.connection')}
          hint={
            kind === 'a4' && connection === 'network'
              ? t('errors.print_problem.sheets_over_network')
              : undefined
          }
          options={CONNECTIONS.map((value) => ({ value, label: t(`settings.printers.connection.${value}`) }))}
        />
      </FormGrid>
      {connection === 'network' && <NetworkFields form={form} printerId={printer?.id} />}
      {isAttached(connection) ? (
        <SystemPrinterField form={form} printers={systemPrinters} />
      ) : (
        <BranchField {...form.field('branch_id')} />
      )}
      <SelectField
        {...form.field('paper_width')}
        label={t('settings.printers.field.paper_width')}
        hint={t('settings.printers.field.paper_width_hint')}
        options={[
          { value: 58, label: '58 mm' },
          { value: 80, label: '80 mm' },
          { value: 148, label: '148 mm (A5)' },
          { value: 210, label: '210 mm (A4)' },
          { value: 216, label: t('settings.printers.paper.letter') },
        ]}
      />
      {isPlaceable(form.values) && <PlacementFields form={form} printerId={printer?.id} />}
      <ToggleField {...form.field('is_default')} label={t('settings.printers.field.is_default')} />
      <ToggleField
        {...form.field('is_active')}
        label={t('settings.printers.field.in_use')}
        hint={t('settings.printers.field.in_use_hint')}
      />
      <section className="printer-section" aria-label={t('settings.printers.items_aria')}>
        <ToggleField
          {...form.field('limited')}
          label={t('settings.printers.limit')}
          hint={t('settings.printers.limit_hint')}
        />
        {limited && (
          <>
            <CategoryPicker
              categories={categories}
              chosen={category_ids}
              onChange={(ids) => form.set({ category_ids: ids })}
            />
            <p className="printer-note">{t('settings.printers.limit_note')}</p>
          </>
        )}
      </section>
    </FormDialog>
  );
}
