import type {
  BrandRow,
  CategoryRow,
  ProductDetail,
  UnitRow,
} from '../../../main/services/catalogue/records.ts';
import type { TaxRate } from '../../../main/services/settings/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import {
  Combobox,
  Field,
  FormGrid,
  Input,
  NumberField,
  Section,
  Select,
  Textarea,
  Toggle,
} from '../../kit/index.ts';
import { PriceFields } from './PriceFields.tsx';
import { ProductPicture } from './ProductPicture.tsx';
import { isMadeOfOthers, type ProductDraft } from './productDraft.ts';
import { RecipeEditor } from './RecipeEditor.tsx';
import { StockFields } from './StockFields.tsx';

export type ProductFields = { draft: ProductDraft; change: (patch: Partial<ProductDraft>) => void };

export type ProductLists = {
  categories: readonly CategoryRow[];
  units: readonly UnitRow[];
  /** Empty where the business shows none. */
  brands: readonly BrandRow[];
  taxRates: readonly TaxRate[];
};

type Props = ProductFields & {
  lists: ProductLists;
  /** The stored product; none while it is new. */
  product: ProductDetail | null;
};

const TYPES = ['standard', 'service', 'bundle', 'composite', 'serialized'] as const;

/** Draws the fields of a product; whoever shows it loads and saves them. */
export function ProductForm({ draft, change, lists, product }: Props) {
  const { t } = useT();
  const moduleOn = useApp((app) => app.moduleOn);
  return (
    <>
      <div className="product-head">
        <ProductPicture path={draft.image_path} onChange={(image_path) => change({ image_path })} />
        <Field label={t('products.form.name')} required className="product-name">
          <Input
            autoFocus={!product}
            value={draft.name}
            placeholder={t('products.form.name_placeholder')}
            onChange={(event) => change({ name: event.target.value })}
          />
        </Field>
        <Field label={t('products.form.category')}>
          <Combobox
            allowCustom
            value={draft.category_id ? String(draft.category_id) : draft.category_name}
            options={lists.categories.map(({ id, name }) => ({ value: String(id), label: name }))}
            placeholder={t('products.form.category_placeholder')}
            onChange={(value) => {
              const known = lists.categories.find(({ id }) => String(id) === value);
              change({ category_id: known?.id ?? null, category_name: known ? '' : value });
            }}
          />
        </Field>
        <Field label={t('products.form.type')}>
          <Select
            value={draft.product_type}
            onChange={(event) => change({ product_type: event.target.value as ProductDraft['product_type'] })}
          >
            {TYPES.map((type) => (
              <option key={type} value={type}>
                {t(`products.form.type_${type}`)}
              </option>
            ))}
          </Select>
        </Field>
      </div>

      <FormGrid>
        <Field label={t('products.form.barcode')} hint={t('products.form.barcode_hint')}>
          <Input value={draft.barcode} onChange={(event) => change({ barcode: event.target.value })} />
        </Field>
        <Field label={t('products.form.sku')} hint={t('products.form.sku_hint')}>
          <Input value={draft.sku} onChange={(event) => change({ sku: event.target.value })} />
        </Field>
      </FormGrid>

      {isMadeOfOthers(draft) && (
        <RecipeEditor
          lines={draft.recipe}
          onChange={(recipe) => change({ recipe })}
          excludeId={product?.id}
        />
      )}

      <PriceFields draft={draft} change={change} taxRates={lists.taxRates} />

      <StockFields draft={draft} change={change} units={lists.units} product={product} />

      <Section title={t('products.form.more')}>
        <FormGrid>
          {lists.brands.length > 0 && (
            <Field label={t('products.form.brand')}>
              <Select
                value={draft.brand_id ?? ''}
                onChange={(event) => change({ brand_id: Number(event.target.value) || null })}
              >
                <option value="">{t('products.form.no_brand')}</option>
                {lists.brands.map((brand) => (
                  <option key={brand.id} value={brand.id}>
                    {brand.name}
                  </option>
                ))}
              </Select>
            </Field>
          )}
          <Field label={t('products.form.manufacturer')}>
            <Input
              value={draft.manufacturer}
              onChange={(event) => change({ manufacturer: event.target.value })}
            />
          </Field>
          {moduleOn('pharmacy') && (
            <Field label={t('products.form.generic_name')}>
              <Input
                value={draft.generic_name}
                onChange={(event) => change({ generic_name: event.target.value })}
              />
            </Field>
          )}
          <NumberField
            label={t('products.form.warranty_days')}
            value={draft.warranty_days}
            onChange={(warranty_days) => change({ warranty_days })}
          />
          {moduleOn('restaurant') && (
            <NumberField
              label={t('products.form.prep_minutes')}
              value={draft.prep_minutes}
              onChange={(prep_minutes) => change({ prep_minutes })}
            />
          )}
        </FormGrid>
        <Field label={t('products.form.description')}>
          <Textarea
            value={draft.description}
            onChange={(event) => change({ description: event.target.value })}
          />
        </Field>
        {moduleOn('pharmacy') && (
          <Toggle
            checked={draft.is_restricted}
            onChange={(is_restricted) => change({ is_restricted })}
            label={t('products.form.is_restricted')}
          />
        )}
        <Toggle
          checked={draft.is_active}
          onChange={(is_active) => change({ is_active })}
          label={t('products.form.is_active')}
          hint={t('products.form.is_active_hint')}
        />
      </Section>
    </>
  );
}
