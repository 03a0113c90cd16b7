/*
 * Lays out the fields of a product and passes each change into the form state it is given; loading
 * and saving happen outside. Fields that depend on each other are set together in one call, such
 * as the category's id and name, or the recipe and the cost that follows from it. Prices, stock,
 * picture and recipe are drawn by parts of their own, which get the same form or single values of
 * it. Modules, and lists that are empty, decide which of the lesser fields appear.
 */
import type {
  BrandRow,
  CategoryRow,
  ProductDetail,
  UnitRow,
} from '../../../main/services/catalogue/records.ts';
import type { TaxRate } from '../../../main/services/settings/records.ts';
import { isSet } from '../../../shared/catalogue/goods.ts';
import { usualUnit } from '../../../shared/quantity.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { SupplierChoice, useSeesSuppliers } from '../../features/quickCreate/index.ts';
import {
  Combobox,
  Field,
  FormGrid,
  type FormState,
  NumberField,
  optionsOf,
  Section,
  SelectField,
  TextareaField,
  TextField,
  ToggleField,
} from '../../kit/index.ts';
import { ListActions } from './ListActions.tsx';
import { MainPriceFields, PriceFields } from './PriceFields.tsx';
import { ProductPicture } from './ProductPicture.tsx';
import type { ProductDraft } from './productDraft.ts';
import { RecipeEditor } from './RecipeEditor.tsx';
import { recipeCost } from './recipeLines.ts';
import { FirstStockOrigin, MainStockField, StockFields } from './StockFields.tsx';

/**
 * Shared with the price fields, so that all parts work on one draft.
 */
export type ProductFields = { form: FormState<ProductDraft> };

/**
 * May be empty while still loading; the form then draws with fewer options.
 */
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

/**
 * Each entry needs a text under "products.form.type_" followed by its name. The constant type lets
 * the keys built from it be checked.
 */
const TYPES = ['standard', 'service', 'bundle', 'composite', 'serialized'] as const;

/** Draws the fields of a product; whoever shows it loads and saves them. */
export function ProductForm({ form, lists, product }: Props) {
  const { t } = useT();
  const moduleOn = useApp((app) => app.moduleOn);
  const hasSuppliers = useSeesSuppliers();
  const { values: draft, field } = form;
  // Null when no usual unit is found for the type, for example while the units are still loading.
  const unitOf = (type: string) => usualUnit(lists.units, type)?.id ?? null;
  // Changing the type moves the unit along only if it is still the usual one of the old type. Say
  // that is unit 1 for standard and 4 for service: a draft with unit 1 switches to 4, but one set
  // by hand to 7 keeps it. Choosing serialized also switches serials on, and leaving that type
  // does not switch them off. For a set, each change of the recipe writes the new cost into the
  // draft in the same step.
  return (
    <>
      {/* What every product needs stands in the first screenful: name, barcode, price and stock. */}
      <div className="product-head">
        <ProductPicture path={draft.image_path} onChange={field('image_path').onChange} />
        <TextField
          {...field('name')}
          required
          autoFocus={!product}
          className="product-name"
          data-scan-input="false"
          label={t('products.form.name')}
          placeholder={t('products.form.name_placeholder')}
        />
        <Field name="category_id" label={t('products.form.category')}>
          <Combobox
            allowCustom
            value={draft.category_id ? `#${draft.category_id}` : draft.category_name}
            options={lists.categories.map(({ id, name }) => ({ value: `#${id}`, label: name }))}
            placeholder={t('products.form.category_placeholder')}
            createLabel={(name) => t('common.actions.create_named', { name })}
            onChange={(value) => {
              // Known categories carry "#" and their id as value, typed names come as plain text.
              // "#12" finds category 12, while "Drinks" finds none and is taken as a new name.
              const known = lists.categories.find(({ id }) => `#${id}` === value);
              // Exactly one of the two is filled: a known category clears the name, and a typed
              // one clears the id. Setting them apart could leave an old id beside a new name.
              form.set({ category_id: known?.id ?? null, category_name: known ? '' : value });
            }}
          />
        </Field>
        <SelectField
          {...field('product_type')}
          onChange={(product_type) =>
            form.set({
              product_type,
              ...(product_type === 'serialized' && { track_serials: true }),
              ...(draft.unit_id === unitOf(draft.product_type) && { unit_id: unitOf(product_type) }),
            })
          }
          label={t('products.form.type')}
          options={TYPES.map((value) => ({ value, label: t(`products.form.type_${value}`) }))}
        />
      </div>
      <FormGrid columns={4}>
        <TextField
          {...field('barcode')}
          data-holds-code={!isSet(draft)}
          label={t('products.form.barcode')}
          hint={t('products.form.barcode_hint')}
        />
        <TextField {...field('sku')} label={t('products.form.sku')} hint={t('products.form.sku_hint')} />
      </FormGrid>
      <FormGrid columns={4}>
        <MainPriceFields form={form} product={product} taxRates={lists.taxRates} />
        <MainStockField form={form} product={product} />
      </FormGrid>
      <FirstStockOrigin form={form} />

      {isSet(draft) && (
        <RecipeEditor
          lines={draft.recipe}
          onChange={(recipe) => form.set({ recipe, cost_price: recipeCost(recipe) })}
          excludeId={product?.id}
        />
      )}
      <PriceFields form={form} product={product} taxRates={lists.taxRates} />
      <StockFields form={form} units={lists.units} product={product} />

      <Section title={t('products.form.more')} action={<ListActions />}>
        <FormGrid>
          {lists.brands.length > 0 && (
            <SelectField
              {...field('brand_id')}
              label={t('products.form.brand')}
              options={optionsOf(lists.brands, t('products.form.no_brand'))}
            />
          )}
          {hasSuppliers && (
            <Field name="supplier_id" label={t('products.form.supplier')}>
              <SupplierChoice {...field('supplier_id')} none={t('products.form.no_supplier')} />
            </Field>
          )}
          <TextField {...field('manufacturer')} label={t('products.form.manufacturer')} />
          {moduleOn('pharmacy') && (
            <TextField {...field('generic_name')} label={t('products.form.generic_name')} />
          )}
          <NumberField {...field('warranty_days')} label={t('products.form.warranty_days')} />
          {moduleOn('restaurant') && (
            <NumberField {...field('prep_minutes')} label={t('products.form.prep_minutes')} />
          )}
        </FormGrid>
        <TextareaField {...field('description')} label={t('products.form.description')} />
        {moduleOn('pharmacy') && (
          <ToggleField {...field('is_restricted')} label={t('products.form.is_restricted')} />
        )}
        <ToggleField
          {...field('is_active')}
          label={t('products.form.is_active')}
          hint={t('products.form.is_active_hint')}
        />
      </Section>
    </>
  );
}
