/*
 * Offers the reasons for a stock correction as a labelled dropdown whose hint follows the mode and
 * falls away for first stock; the parent holds the value.
 */
import { useT } from '../../core/language.ts';
import { Field, Select } from '../../kit/index.ts';

/**
 * The order here is the order of the options. Each value also ends a text key, so a new one needs
 * its text under `inventory.adjust.reason`.
 */
const REASONS = ['adjustment', 'opening_stock', 'damage', 'expiry'] as const;

export type StockReason = (typeof REASONS)[number];

type Props = {
  name?: string;
  value: StockReason;
  onChange: (reason: StockReason) => void;
  mode: 'set' | 'change';
  /** The first stock of some goods corrects nothing. */
  isFirst: boolean;
};

/** Why stock changes by hand. */
export function StockReasonField({ value, onChange, mode, isFirst, ...field }: Props) {
  const { t } = useT();
  const hint = mode === 'change' ? 'inventory.adjust.delivery_hint' : 'inventory.adjust.mistyped_hint';
  return (
    <Field {...field} label={t('inventory.adjust.field.reason')} hint={!isFirst && t(hint)}>
      <Select value={value} onChange={(event) => onChange(event.target.value as StockReason)}>
        {REASONS.map((reason) => (
          <option key={reason} value={reason}>
            {t(`inventory.adjust.reason.${reason}`)}
          </option>
        ))}
      </Select>
    </Field>
  );
}
