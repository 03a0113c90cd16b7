import type { TaxRate } from '../../../main/services/settings/records.ts';
import { isSet } from '../../../shared/catalogue/goods.ts';
import { useT } from '../../core/language.ts';
import {
  Field,
  FormGrid,
  MoneyField,
  optionsOf,
  PriceRuleInput,
  ruledPrice,
  Section,
  SelectField,
  ToggleField,
} from '../../kit/index.ts';
import type { ProductFields } from './ProductForm.tsx';
import { useMarginText } from './productData.ts';
import { costOf, type ProductDraft } from './productDraft.ts';

type TaxedFields = ProductFields & { taxRates: readonly TaxRate[] };

/** What a product costs and sells at. */
export function MainPriceFields({ form, taxRates }: TaxedFields) {
  const { t } = useT();
  const { ruled } = pricesOf(form.values);
  const price = ruled ?? form.values.selling_price;
  const madeFor = costOf(form.values);
  const { tax_inclusive, tax_rate_id } = form.values;
  const taxInside = tax_inclusive ? (taxRates.find(({ id }) => id === tax_rate_id)?.rate ?? 0) : 0;
  const margin = useMarginText(madeFor, typeof price === 'number' ? price : 0, taxInside);
  return (
    <>
      {isSet(form.values) && form.values.recipe.length > 0 ? (
        <MoneyField disabled label={t('products.recipe.cost_to_make')} value={madeFor} onChange={() => {}} />
      ) : (
        <MoneyField {...form.field('cost_price')} label={t('products.form.cost_price')} />
      )}
      <MoneyField
        name="selling_price"
        label={t('products.form.selling_price')}
        hint={margin ?? '\u00a0'}
        value={price}
        // A price typed by hand takes the place of the rule.
        onChange={(selling_price) => form.set({ selling_price, price_rule: null })}
      />
    </>
  );
}

/** How the price is worked out, its limits and its tax. */
export function PriceFields({ form, taxRates }: TaxedFields) {
  const { t } = useT();
  const { field } = form;
  const { cost, ruled } = pricesOf(form.values);
  // Every business starts with a rate "No Tax", which says the same as no rate.
  const otherRates = taxRates.filter(
    ({ id, name, rate }) => rate > 0 || name !== 'No Tax' || id === form.values.tax_rate_id,
  );
  return (
    <Section title={t('products.form.pricing')}>
      <Field name="price_rule" label={t('products.form.pricing_rule')}>
        <PriceRuleInput
          cost={cost}
          rule={form.values.price_rule}
          onChange={(price_rule) => form.set({ price_rule, ...(ruled !== null && { selling_price: ruled }) })}
        />
      </Field>
      <FormGrid>
        <MoneyField {...field('wholesale_price')} label={t('products.form.wholesale_price')} />
        <MoneyField
          {...field('minimum_price')}
          label={t('products.form.minimum_price')}
          hint={t('products.form.minimum_price_hint')}
        />
        <SelectField
          {...field('tax_rate_id')}
          label={t('products.form.tax_rate')}
          options={optionsOf(otherRates, t('products.form.no_tax'))}
        />
        <ToggleField
          {...field('tax_inclusive')}
          className="beside-fields"
          label={t('products.form.tax_inclusive')}
        />
      </FormGrid>
      <ToggleField {...field('allow_price_override')} label={t('products.form.allow_price_override')} />
    </Section>
  );
}

function pricesOf(draft: ProductDraft) {
  const cost = typeof draft.cost_price === 'number' ? draft.cost_price : 0;
  return { cost, ruled: ruledPrice(cost, draft.price_rule) };
}
