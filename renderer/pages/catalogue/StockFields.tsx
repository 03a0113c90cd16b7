import type { UnitRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Field, FormGrid, Input, Section, Select, Toggle } from '../../kit/index.ts';
import type { ProductFields } from './ProductForm.tsx';

type Props = ProductFields & { units: readonly UnitRow[]; isNew: boolean };

/** What a product is measured in, and how its stock is kept. */
export function StockFields({ draft, change, units, isNew }: Props) {
  const { t } = useT();
  const moduleOn = useApp((app) => app.moduleOn);
  const stocked = moduleOn('inventory') && draft.product_type !== 'service';
  const counted = stocked && draft.track_stock;
  return (
    <Section title={t('products.form.stock')}>
      {stocked && (
        <Toggle
          checked={draft.track_stock}
          onChange={(track_stock) => change({ track_stock })}
          label={t('products.form.track_stock')}
        />
      )}
      <FormGrid columns={3}>
        <Field label={t('products.form.unit')}>
          <Select
            value={draft.unit_id ?? ''}
            onChange={(event) => change({ unit_id: Number(event.target.value) || null })}
          >
            <option value="">{t('products.form.no_unit')}</option>
            {units.map((unit) => (
              <option key={unit.id} value={unit.id}>
                {unit.name}
              </option>
            ))}
          </Select>
        </Field>
        {counted && isNew && (
          <Field label={t('products.form.opening_stock')}>
            <Input
              inputMode="decimal"
              value={draft.opening_stock}
              onChange={(event) => change({ opening_stock: event.target.value })}
            />
          </Field>
        )}
        {counted && (
          <Field label={t('products.form.reorder_level')} hint={t('products.form.reorder_level_hint')}>
            <Input
              inputMode="decimal"
              value={draft.reorder_level}
              onChange={(event) => change({ reorder_level: event.target.value })}
            />
          </Field>
        )}
      </FormGrid>
      {counted && (
        <div>
          <Toggle
            checked={draft.track_batches}
            onChange={(track_batches) => change({ track_batches })}
            label={t('products.form.track_batches')}
          />
          <Toggle
            checked={draft.track_expiry}
            onChange={(track_expiry) => change({ track_expiry })}
            label={t('products.form.track_expiry')}
          />
          {moduleOn('serials') && (
            <Toggle
              checked={draft.track_serials}
              onChange={(track_serials) => change({ track_serials })}
              label={t('products.form.track_serials')}
            />
          )}
        </div>
      )}
    </Section>
  );
}
