import { useState } from 'react';
import { type PriceRule, priceFromCost, priceRuleProblem } from '../../../shared/catalogue/priceRules.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { currencySymbol, money, moneyInput, parseMoney, swapMarks } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Select } from '../choices/Choices.tsx';
import { Segmented } from '../choices/Tabs.tsx';
import { useResetOnChange } from '../hooks.ts';
import { Input } from './Input.tsx';
import './field.css';
import './priceRule.css';

export type PriceRuleInputProps = {
  /** In minor units. */
  cost: number;
  /** None while the selling price is typed by hand. */
  rule: PriceRule | null;
  onChange: (rule: PriceRule | null) => void;
  /** On one line, beside a line of a list. */
  compact?: boolean;
  id?: string;
  /** Whose price it is, where several stand on one screen. */
  label?: string;
};

type Change = { basis?: PriceRule['basis'] | 'manual'; kind?: PriceRule['kind']; text?: string };

/** Chooses whether a selling price is typed or follows from the cost, and shows the price that comes of it. */
export function PriceRuleInput({ cost, rule, onChange, compact, id, label }: PriceRuleInputProps) {
  const { t } = useT();
  const [text, setText] = useState(() => textOf(rule));
  useResetOnChange(JSON.stringify(rule), () => {
    // What is being typed stays as long as it means the same: "12." for 12.
    if (!rule || readValue(text, rule.kind) !== rule.value) setText(textOf(rule));
  });

  function change({ basis = rule?.basis ?? 'manual', kind = rule?.kind ?? 'percent', ...now }: Change) {
    if (now.text !== undefined) setText(now.text);
    onChange(basis === 'manual' ? null : { basis, kind, value: readValue(now.text ?? text, kind) });
  }

  const problem = rule && priceRuleProblem(rule);
  const price = ruledPrice(cost, rule);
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
            <Input
              className="price-rule-value"
              aria-label={t('products.price_rule.value')}
              aria-invalid={problem ? true : undefined}
              inputMode="decimal"
              value={text}
              onChange={(event) => change({ text: event.target.value })}
            />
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

/** The price that a rule gives; none for a typed price and for a rule that can't be. */
export function ruledPrice(cost: number, rule: PriceRule | null): number | null {
  return rule && !priceRuleProblem(rule) ? priceFromCost(cost, rule) : null;
}

function textOf(rule: PriceRule | null): string {
  if (!rule) return '';
  return rule.kind === 'flat' ? moneyInput(rule.value) : swapMarks(String(rule.value));
}

function readValue(text: string, kind: PriceRule['kind']): number {
  if (kind === 'flat') return Math.max(0, parseMoney(text));
  return readNumber(text.replace(/%\s*$/, ''), 'decimal') ?? 0;
}
