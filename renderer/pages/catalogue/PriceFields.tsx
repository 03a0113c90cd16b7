import type { TaxRate } from '../../../main/services/settings/records.ts';
import { useT } from '../../core/language.ts';
import {
  Field,
  FormGrid,
  MoneyInput,
  PriceRuleInput,
  ruledPrice,
  Section,
  Select,
  Toggle,
  type TypedAmount,
} from '../../kit/index.ts';
import type { ProductFields } from './ProductForm.tsx';
import { useMarginText } from './productData.ts';

/** What a product costs and sells at. */
export function PriceFields({ draft, change, taxRates }: ProductFields & { taxRates: readonly TaxRate[] }) {
  const { t } = useT();
  const cost = typeof draft.cost_price === 'number' ? draft.cost_price : 0;
  const ruled = ruledPrice(cost, draft.price_rule);
  const price = ruled ?? draft.selling_price;
  const profit = useMarginText(cost, typeof price === 'number' ? price : 0);
  const unread = (amount: TypedAmount) =>
    typeof amount === 'string' ? t('errors.validation.enter_valid_number') : undefined;

  return (
    <Section title={t('products.form.pricing')}>
      <FormGrid>
        <Field label={t('products.form.cost_price')} error={unread(draft.cost_price)}>
          <MoneyInput value={draft.cost_price} onChange={(cost_price) => change({ cost_price })} />
        </Field>
        <Field label={t('products.form.selling_price')} error={unread(price)} hint={profit}>
          <MoneyInput
            value={price}
            // A price typed by hand takes the place of the rule.
            onChange={(selling_price) => change({ selling_price, price_rule: null })}
          />
        </Field>
      </FormGrid>
      <Field label={t('products.form.pricing_rule')}>
        <PriceRuleInput
          cost={cost}
          rule={draft.price_rule}
          onChange={(price_rule) => change({ price_rule, ...(ruled !== null && { selling_price: ruled }) })}
        />
      </Field>
      <FormGrid>
        <Field label={t('products.form.wholesale_price')} error={unread(draft.wholesale_price)}>
          <MoneyInput
            value={draft.wholesale_price}
            onChange={(wholesale_price) => change({ wholesale_price })}
          />
        </Field>
        <Field
          label={t('products.form.minimum_price')}
          hint={t('products.form.minimum_price_hint')}
          error={unread(draft.minimum_price)}
        >
          <MoneyInput value={draft.minimum_price} onChange={(minimum_price) => change({ minimum_price })} />
        </Field>
        <Field label={t('products.form.tax_rate')}>
          <Select
            value={draft.tax_rate_id ?? ''}
            onChange={(event) => change({ tax_rate_id: Number(event.target.value) || null })}
          >
            <option value="">{t('products.form.no_tax')}</option>
            {taxRates.map((tax) => (
              <option key={tax.id} value={tax.id}>
                {tax.name}
              </option>
            ))}
          </Select>
        </Field>
        <Toggle
          className="beside-fields"
          checked={draft.tax_inclusive}
          onChange={(tax_inclusive) => change({ tax_inclusive })}
          label={t('products.form.tax_inclusive')}
        />
      </FormGrid>
      <Toggle
        checked={draft.allow_price_override}
        onChange={(allow_price_override) => change({ allow_price_override })}
        label={t('products.form.allow_price_override')}
      />
    </Section>
  );
}
