/*
 * Draws the money part of the product form in two pieces that share one form state. The first
 * shows cost, selling price and the margin between them; the second holds the price rule, the
 * wholesale and minimum prices and the tax. Both read the price through priceOf, not straight from
 * the draft. Typing a price clears the rule, while changing the rule writes the current price
 * along with it.
 */
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import type { TaxRate } from '../../../main/services/settings/records.ts';
import { isSet } from '../../../shared/catalogue/goods.ts';
import { useT } from '../../core/language.ts';
import {
  Field,
  FormGrid,
  MoneyField,
  optionsOf,
  PriceRuleInput,
  Section,
  SelectField,
  ToggleField,
} from '../../kit/index.ts';
import type { ProductFields } from './ProductForm.tsx';
import { useMarginText } from './productData.ts';
import { costOf, priceOf } from './productDraft.ts';

type Props = ProductFields & { product: ProductDetail | null; taxRates: readonly TaxRate[] };

/** What a product costs and sells at. */
export function MainPriceFields({ form, product, taxRates }: Props) {
  const { t } = useT();
  const price = priceOf(form.values, product);
  const madeFor = costOf(form.values);
  const { tax_inclusive, tax_rate_id } = form.values;
  // The tax contained in the price, which the margin text needs. With the toggle on and a chosen
  // rate of 20 this is 20; with the toggle off, or no matching rate, it is 0.
  const taxInside = tax_inclusive ? (taxRates.find(({ id }) => id === tax_rate_id)?.rate ?? 0) : 0;
  const margin = useMarginText(madeFor, typeof price === 'number' ? price : 0, taxInside);
  // A set with at least one recipe line shows its worked-out cost in a disabled field. A set with
  // an empty recipe still takes a typed cost.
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
export function PriceFields({ form, product, taxRates }: Props) {
  const { t } = useT();
  const { field } = form;
  const { cost_price } = form.values;
  // The rule's handler stores this price next to the new rule, so the draft keeps the amount that
  // was in force before the change.
  const selling_price = priceOf(form.values, product);
  // Every business starts with a rate "No Tax", which says the same as no rate.
  const offeredRates = taxRates.filter(
    ({ id, name, rate, is_active }) =>
      id === form.values.tax_rate_id || (is_active === 1 && (rate > 0 || name !== 'No Tax')),
  );
  // The chosen rate stays on offer even when it is inactive, so the select can still show it. Any
  // other rate must be active, and a 0% rate drops out just when it is named "No Tax": a 0%
  // "Exempt" stays.
  return (
    <Section title={t('products.form.pricing')}>
      <Field name="price_rule" label={t('products.form.pricing_rule')}>
        <PriceRuleInput
          cost={typeof cost_price === 'number' ? cost_price : 0}
          price={typeof selling_price === 'number' ? selling_price : undefined}
          rule={form.values.price_rule}
          onChange={(price_rule) => form.set({ price_rule, selling_price })}
        />
      </Field>
      <FormGrid>
        <MoneyField
          {...field('wholesale_price')}
          label={t('products.form.wholesale_price')}
          hint={t('products.form.wholesale_price_hint')}
        />
        <MoneyField
          {...field('minimum_price')}
          label={t('products.form.minimum_price')}
          hint={t('products.form.minimum_price_hint')}
        />
        <SelectField
          {...field('tax_rate_id')}
          label={t('products.form.tax_rate')}
          options={optionsOf(offeredRates, t('products.form.no_tax'))}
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
