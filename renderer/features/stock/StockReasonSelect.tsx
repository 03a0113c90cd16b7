/*
 * Offers the reasons for a stock correction as a bare dropdown without label or hint; the parent
 * holds the value.
 */
import { useT } from '../../core/language.ts';
import { Select } from '../../kit/index.ts';

/**
 * Each value is also the end of a text key, and the options keep this order.
 */
const REASONS = ['adjustment', 'opening_stock', 'damage', 'expiry'] as const;

export type StockReason = (typeof REASONS)[number];

/** Why stock changes by hand. */
export function StockReasonSelect(props: { value: StockReason; onChange: (reason: StockReason) => void }) {
  const { t } = useT();
  return (
    <Select value={props.value} onChange={(event) => props.onChange(event.target.value as StockReason)}>
      {REASONS.map((reason) => (
        <option key={reason} value={reason}>
          {t(`inventory.adjust.reason.${reason}`)}
        </option>
      ))}
    </Select>
  );
}
