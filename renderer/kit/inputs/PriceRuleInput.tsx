import { type PriceRule, priceFromCost, priceRuleProblem } from '../../../shared/catalogue/priceRules.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { currencySymbol, money, moneyInput, swapMarks } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Select } from '../choices/Choices.tsx';
import { Segmented } from '../choices/Tabs.tsx';
import { readAmount } from '../numbers/readAmount.ts';
import { Input } from './Input.tsx';
import { useTypedText } from './useTypedText.ts';
import './field.css';
import './priceRule.css';

export type PriceRuleInputProps = {
  /** In minor units. */
  cost: number;
  /** What it sells at, where that isn't simply what the rule makes of this cost. */
  price?: number;
  /** None while the selling price is typed by hand. */
  rule: PriceRule | null;
  onChange: (rule: PriceRule | null) => void;
  /** On one line, beside a line of a list. */
  compact?: boolean;
  id?: string;
  /** Whose price it is, where several stand on one screen. */
  label?: string;
};

type Change = { basis?: PriceRule['basis'] | 'manual'; kind?: PriceRule['kind']; value?: number };

/** Chooses whether a selling price is typed or follows from the cost, and shows the price that comes of it. */
export function PriceRuleInput({
  cost,
  price: sellsAt,
  rule,
  onChange,
  compact,
  id,
  label,
}: PriceRuleInputProps) {
  const { t } = useT();

  function change({ basis = rule?.basis ?? 'manual', kind = rule?.kind ?? 'percent', value }: Change) {
    const kept = readValue(textOf(rule), kind) ?? 0;
    onChange(basis === 'manual' ? null : { basis, kind, value: value ?? kept });
  }

  const problem = rule && priceRuleProblem(rule);
  const ruled = ruledPrice(cost, rule);
  const price = ruled === null ? null : (sellsAt ?? ruled);
  return (
    <div className="price-rule">
      <div className="price-rule-row">
        <Select
          id={id}
          aria-label={
            label ? t('products.price_rule.basis_for', { name: label }) : t('products.price_rule.basis')
          }
          value={rule?.basis ?? 'manual'}
          onChange={(event) => change({ basis: event.target.value as Change['basis'] })}
        >
          <option value="manual">{t('products.price_rule.manual')}</option>
          <option value="markup">{t('products.price_rule.markup')}</option>
          <option value="margin">{t('products.price_rule.margin')}</option>
        </Select>
        {rule && (
          <>
            <RuleValue key={rule.kind} rule={rule} invalid={problem !== null} onChange={change} />
            <Segmented
              aria-label={t('products.price_rule.kind')}
              options={[
                { value: 'percent', label: '%' },
                { value: 'flat', label: currencySymbol() },
              ]}
              value={rule.kind}
              onChange={(kind) => change({ kind })}
            />
          </>
        )}
        {compact && price !== null && (
          <span className="field-hint">{t('products.price_rule.sells_at', { price: money(price) })}</span>
        )}
      </div>
      {problem === 'margin_too_high' ? (
        <p className="field-error" role="alert">
          {t('errors.catalog.margin_too_high')}
        </p>
      ) : (
        !compact && (
          <p className="field-hint">
            {price === null
              ? t('products.price_rule.manual_hint')
              : t('products.price_rule.result', { price: money(price), cost: money(cost) })}
          </p>
        )
      )}
    </div>
  );
}

type RuleValueProps = { rule: PriceRule; invalid: boolean; onChange: (change: Change) => void };

/** The percentage, which may have its sign, or the amount. */
function RuleValue({ rule, invalid, onChange }: RuleValueProps) {
  const { t } = useT();
  const { inputProps } = useTypedText<number>(
    {
      value: rule.value,
      onChange: (value) => onChange({ value }),
      write: (value) => textOf({ ...rule, value }),
      read(text) {
        const value = text.trim() === '' ? 0 : readValue(text, rule.kind);
        return value === null ? { value: 0, problem: t('common.number.unreadable') } : { value };
      },
    },
    {},
  );
  return (
    <Input
      {...inputProps}
      className="price-rule-value"
      aria-label={t('products.price_rule.value')}
      aria-invalid={invalid || inputProps['aria-invalid'] || undefined}
      inputMode="decimal"
    />
  );
}

/** The price that a rule gives; none for a typed price and for a rule that can't be. */
export function ruledPrice(cost: number, rule: PriceRule | null): number | null {
  return rule && !priceRuleProblem(rule) ? priceFromCost(cost, rule) : null;
}

function textOf(rule: PriceRule | null): string {
  if (!rule?.value) return '';
  return rule.kind === 'flat' ? moneyInput(rule.value) : swapMarks(String(rule.value));
}

/** Null for text that is no number. */
function readValue(text: string, kind: PriceRule['kind']): number | null {
  if (kind === 'percent') return readNumber(text.replace(/%\s*$/, ''), 'decimal');
  const amount = readAmount(text);
  return typeof amount === 'string' ? null : Math.max(0, amount ?? 0);
}
