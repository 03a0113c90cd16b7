/*
 * Draws the form for the barcode part of a label template. The component keeps no state of its
 * own: a control merges its one changed setting into the current barcode and hands a whole new
 * template to onChange, and shows the change once that template comes back as a prop.
 */
import { BARCODE_BOUNDS, type LabelBarcode } from '../../../../shared/labels/template.ts';
import type { Symbology } from '../../../../shared/printing/barcodes/symbologies.ts';
import { useT } from '../../../core/language.ts';
import { Checkbox, Field, FormGrid, Select } from '../../../kit/index.ts';
import type { TemplateEditor } from '../templateEdits.ts';
import { MeasureField } from './MeasureField.tsx';

export function BarcodeSettings({
  template,
  onChange,
  symbologies,
}: TemplateEditor & { symbologies: readonly Symbology[] }) {
  const { t } = useT();
  const { barcode, freeform } = template;
  // Narrows a plain string to a key in the list. It gives undefined for "auto" and for a key that
  // is not listed, which brings up the hint for automatic choice and makes the select's handler
  // store "auto".
  const find = (wanted: string) => symbologies.find(({ key }) => key === wanted)?.key;
  const chosen = find(barcode.symbology);
  // The patch is laid over the barcode of this render, so two calls from one event would lose the
  // first patch.
  const set = (patch: Partial<LabelBarcode>) => onChange({ ...template, barcode: { ...barcode, ...patch } });
  // One key picks both the value and its bounds, so a field can't be held to another setting's
  // limits.
  const measure = (key: keyof typeof BARCODE_BOUNDS) => ({
    value: barcode[key],
    bounds: BARCODE_BOUNDS[key],
    // MeasureField has already dropped unreadable and out-of-bounds input.
    onChange: (value: number) => set({ [key]: value }),
  });

  return (
    <>
      <Field
        label={t('products.labels.barcode.kind')}
        hint={chosen ? t(`products.labels.symbology.${chosen}`) : t('products.labels.barcode.auto_hint')}
      >
        <Select
          value={barcode.symbology}
          onChange={({ target }) => set({ symbology: find(target.value) ?? 'auto' })}
        >
          <option value="auto">{t('products.labels.barcode.auto')}</option>
          {symbologies.map(({ key, label }) => (
            <option key={key} value={key}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      <FormGrid>
        <MeasureField
          {...measure('module')}
          label={t('products.labels.barcode.module')}
          hint={t('products.labels.barcode.module_hint')}
        />
        <MeasureField
          {...measure('height')}
          label={t('products.labels.barcode.height')}
          disabled={freeform}
          hint={freeform ? t('products.labels.barcode.height_hint') : undefined}
        />
        <MeasureField
          {...measure('quietZone')}
          label={t('products.labels.barcode.quiet_zone')}
          hint={t('products.labels.barcode.quiet_zone_hint')}
        />
        <MeasureField
          {...measure('ratio')}
          label={t('products.labels.barcode.ratio')}
          hint={t('products.labels.barcode.ratio_hint')}
        />
      </FormGrid>
      <Checkbox
        label={t('products.labels.barcode.show_text')}
        checked={barcode.showText}
        onChange={(showText) => set({ showText })}
      />
      {barcode.showText && (
        <FormGrid>
          <MeasureField {...measure('textSize')} label={t('products.labels.barcode.text_size')} />
        </FormGrid>
      )}
    </>
  );
}
