import type { ProductDetail, UnitRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { StockPlaceField, useProductUnits } from '../../features/stock/index.ts';
import { Field, FormGrid, NumberField, Row, Section, Select, Toggle } from '../../kit/index.ts';
import { SetStockButton } from './ProductActions.tsx';
import type { ProductFields } from './ProductForm.tsx';
import { ProductUnitsEditor } from './ProductUnitsEditor.tsx';
import { stockOf } from './productData.ts';
import { rowsFrom } from './unitRows.ts';

type Props = ProductFields & { units: readonly UnitRow[]; product: ProductDetail | null };

/** What a product is measured in, and how its stock is kept. */
export function StockFields({ draft, change, units, product }: Props) {
  const { t, number } = useT();
  const moduleOn = useApp((app) => app.moduleOn);
  const savedUnits = useProductUnits(product ? [product.id] : []).get(product?.id ?? 0) ?? [];
  const stockUnit = units.find((unit) => unit.id === draft.unit_id) ?? null;
  const stocked = moduleOn('inventory') && draft.product_type !== 'service';
  const counted = stocked && draft.track_stock;
  return (
    <>
      <Section
        title={t('products.form.stock')}
        action={
          counted &&
          product && (
            <Row>
              <span className="num">
                {t('products.form.on_hand', { quantity: number(stockOf(product)) })}
              </span>
              <SetStockButton product={product} />
            </Row>
          )
        }
      >
        {stocked && (
          <Toggle
            checked={draft.track_stock}
            onChange={(track_stock) => change({ track_stock })}
            label={t('products.form.track_stock')}
          />
        )}
        <FormGrid>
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
          {counted && (
            <NumberField
              label={t('products.form.reorder_level')}
              hint={t('products.form.reorder_level_hint')}
              value={draft.reorder_level}
              onChange={(reorder_level) => change({ reorder_level })}
            />
          )}
          {counted && !product && (
            <>
              <NumberField
                label={t('products.form.opening_stock')}
                value={draft.opening_stock}
                onChange={(opening_stock) => change({ opening_stock })}
              />
              <StockPlaceField
                value={draft.opening_warehouse_id}
                onChange={(opening_warehouse_id) => change({ opening_warehouse_id })}
              />
            </>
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
      <ProductUnitsEditor
        stockUnit={stockUnit}
        value={draft.units ?? rowsFrom(savedUnits)}
        onChange={(units) => change({ units })}
      />
    </>
  );
}
