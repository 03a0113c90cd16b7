/**
 * Holds the label key and the lowest and highest value of each numeric setting in one table, from
 * which the key type is derived, so a new entry extends both.
 */
const PERCENT = { min: 0, max: 100 };

/** The labels and bounds of the settings that are numbers. */
export const NUMBERS = {
  deposit_percent: { label: 'settings.fashion.deposit_percent', ...PERCENT },
  cancellation_keep_percent: { label: 'settings.fashion.cancellation_keep', ...PERCENT },
  express_surcharge_percent: { label: 'settings.fashion.express_surcharge', ...PERCENT },
  rush_surcharge_percent: { label: 'settings.fashion.rush_surcharge', ...PERCENT },
  alteration_warranty_days: { label: 'settings.fashion.warranty_days', min: 0, max: 365, whole: true },
  at_risk_hours: { label: 'settings.fashion.at_risk_hours', min: 1, max: 720, whole: true },
  remeasure_months: { label: 'settings.fashion.remeasure_months', min: 1, max: 60, whole: true },
  overhead_percent: { label: 'settings.fashion.overhead', ...PERCENT },
  target_margin_percent: { label: 'settings.fashion.target_margin', min: 0, max: 95 },
  uncollected_after_days: { label: 'settings.fashion.uncollected_days', min: 1, max: 365, whole: true },
  storage_fee_after_days: { label: 'settings.fashion.storage_fee_after', min: 0, max: 365, whole: true },
} as const;

export type NumberKey = keyof typeof NUMBERS;

/**
 * Calls `valueFor` for the keys in order; a repeated key is computed again and its last value
 * stays. An empty list gives `{}`. With `['at_risk_hours']` and `(key) => NUMBERS[key].min` the
 * result is `{ at_risk_hours: 1 }`. The cast restores the key names, which `Object.fromEntries`
 * widens to `string`.
 */
export function mapNumbers<Key extends NumberKey, Value>(
  keys: readonly Key[],
  valueFor: (key: Key) => Value,
): Record<Key, Value> {
  return Object.fromEntries(keys.map((key) => [key, valueFor(key)])) as Record<Key, Value>;
}
