/*
 * Edits a measurement template, or makes a new one when none is given: its name, whom it is for,
 * and a list of measurements with an optional lowest and highest value. The rows live in the form
 * as text and become numbers only when saved, so a half-typed number can stand while editing.
 * Changing, adding and removing a row each put a new array into the form. The whole list is sent
 * on save, in the order shown.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useRef } from 'react';
import type { MeasurementTemplate } from '../../../main/services/atelier/measurements/records.ts';
import type { TEMPLATE_GENDERS } from '../../../shared/fashion/measurements.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Button,
  Field,
  FormDrawer,
  FormGrid,
  IconButton,
  Input,
  NumberInput,
  Row,
  SelectField,
  TextField,
  useForm,
} from '../../kit/index.ts';

/**
 * Limits only the button that adds rows. It is disabled from the sixtieth row on, and removing one
 * enables it again.
 */
const MOST_FIELDS = 60;

/** A row keeps its code when its label changes, so what was measured before stays its values. New rows have none. */
type FieldRow = { key: number; code?: string; label: string; min: string; max: string };

export function TemplateEditor({
  template,
  onClose,
}: {
  /**
   * Left out for a new template, which then starts without a name or rows and is saved without an
   * id.
   */
  template?: MeasurementTemplate;
  onClose: () => void;
}) {
  const { t } = useT();
  // Counts down to give new rows the keys -1, -2 and so on, which keeps them apart from stored
  // rows, whose key is their id. The count never goes back, so the key of a removed row is not
  // used again. The negative sign also tells the name input of a new row to take the focus.
  const lastKey = useRef(0);
  const form = useForm({
    initial: {
      name: template?.name ?? '',
      gender: (template?.gender ?? 'unisex') as (typeof TEMPLATE_GENDERS)[number],
      rows: (template?.fields ?? []).map(
        ({ id, code, label, min, max }): FieldRow => ({
          key: id,
          code,
          label,
          min: String(min ?? ''),
          max: String(max ?? ''),
        }),
      ),
    },
    // A name made only of spaces counts as missing. One such row is enough to produce the message,
    // which belongs to the list as a whole and not to the single row.
    check: ({ rows }) => ({
      rows:
        rows.some(({ label }) => label.trim() === '') &&
        t('errors.atelier_clients.every_measurement_needs_name'),
    }),
    // An existing template keeps its garment even when it is renamed, while a new one takes its
    // name as the garment. The row's key is left out because it only serves React, and the code
    // goes along so that a stored measurement is recognised after its label changes.
    save: ({ name, gender, rows }) =>
      call('atelier.saveTemplate', {
        id: template?.id,
        name,
        garment: template?.garment ?? name,
        gender,
        fields: rows.map(({ code, label, min, max }) => ({
          code,
          label,
          min: readNumber(min),
          max: readNumber(max),
        })),
      }),
    done: t('fashion.measure.template_saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { name, rows } = form.values;
  // The row is found by identity, so it has to be an object from the current list; one from an
  // earlier render would match nothing and the change would be lost. The other rows keep their
  // objects.
  const change = (row: FieldRow, patch: Partial<FieldRow>) =>
    form.set({ rows: rows.map((it) => (it === row ? { ...row, ...patch } : it)) });
  // The new row has no code and goes to the end of the list.
  const add = () => form.set({ rows: [...rows, { key: --lastKey.current, label: '', min: '', max: '' }] });

  // Saving needs a name and at least one row. The labels of the rows are left to the form's check,
  // which can say what is wrong, where the button could only stay disabled.
  return (
    <FormDrawer
      form={form}
      title={
        template
          ? t('fashion.measure.edit_template', { name: template.name })
          : t('fashion.measure.new_template')
      }
      saveLabel={t('fashion.measure.save_template')}
      canSave={name.trim() !== '' && rows.length > 0}
    >
      <FormGrid>
        <TextField
          {...form.field('name')}
          label={t('fashion.groups.name')}
          maxLength={120}
          required
          autoFocus
        />
        <SelectField
          {...form.field('gender')}
          label={t('fashion.atelier.for')}
          options={[
            { value: 'female', label: t('fashion.measure.women') },
            { value: 'male', label: t('fashion.measure.men') },
            { value: 'unisex', label: t('fashion.measure.anyone') },
          ]}
        />
      </FormGrid>
      <p className="muted">{t('fashion.measure.range_note')}</p>
      {rows.length > 0 && (
        <div className="template-fields">
          <div aria-hidden>
            <span>{t('fashion.measure.measurement')}</span>
            <span>{t('fashion.measure.lowest_in')}</span>
            <span>{t('fashion.measure.highest_in')}</span>
          </div>
          {rows.map((row, place) => (
            <div key={row.key}>
              <Input
                aria-label={t('fashion.measure.measurement_n', { n: place + 1 })}
                value={row.label}
                maxLength={120}
                autoFocus={row.key < 0}
                onChange={(event) => change(row, { label: event.target.value })}
              />
              <Field>
                <NumberInput
                  aria-label={t('fashion.measure.lowest', { label: row.label })}
                  value={row.min}
                  min={0}
                  max={500}
                  onChange={(min) => change(row, { min })}
                />
              </Field>
              <Field>
                <NumberInput
                  aria-label={t('fashion.measure.highest', { label: row.label })}
                  value={row.max}
                  min={0}
                  max={500}
                  onChange={(max) => change(row, { max })}
                />
              </Field>
              <IconButton
                icon={Trash2}
                label={t('fashion.measure.remove', { label: row.label })}
                onClick={() => form.set({ rows: rows.toSpliced(place, 1) })}
              />
            </div>
          ))}
        </div>
      )}
      <Row>
        <Button type="button" icon={Plus} disabled={rows.length >= MOST_FIELDS} onClick={add}>
          {t('fashion.measure.add')}
        </Button>
      </Row>
    </FormDrawer>
  );
}
