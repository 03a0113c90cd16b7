/*
 * Turns a stored connection into flat form values, and those values back into the input for a
 * save. While being edited, the options lie beside the connection's own fields, missing texts are
 * empty strings and the rate limit is text; `connectionInput` undoes each of these. An option that
 * needs no conversion passes through both ways by the spreads alone.
 */
import type { WooConnectionSummary } from '../../../main/services/onlineStore/records.ts';
import { DEFAULT_WOO_OPTIONS, type WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { FormState } from '../../kit/index.ts';

/** The editor's working copy: a connection with its options beside it. Stored keys are never filled in. */
export function valuesOf(
  connection: WooConnectionSummary | null,
  cash_on_delivery: WooOptions['cash_on_delivery'],
) {
  const options = connection?.options ?? { ...DEFAULT_WOO_OPTIONS, cash_on_delivery };
  return {
    ...options,
    // Nothing is chosen for a new one: it is asked.
    conflict_policy: connection ? options.conflict_policy : null,
    name: connection?.name ?? '',
    store_url: connection?.store_url ?? 'https://',
    is_active: connection?.is_active ?? true,
    consumer_key: '',
    consumer_secret: '',
    import_orders_from: options.import_orders_from ?? '',
    webhook_public_url: options.webhook_public_url ?? '',
    rate_limit_per_minute: String(options.rate_limit_per_minute),
  };
}

export type ConnectionValues = ReturnType<typeof valuesOf>;
export type ConnectionForm = FormState<ConnectionValues>;

export function connectionInput(values: ConnectionValues) {
  // Both keys are picked out so that the rest holds options only, and the result carries neither
  // of them. The rate limit is held between 10 and 600: '900' gives 600, while 'abc' is NaN,
  // becomes 0 and ends as 10.
  const { name, store_url, is_active, consumer_key: _key, consumer_secret: _secret, ...options } = values;
  return {
    name,
    store_url,
    is_active,
    options: {
      ...options,
      conflict_policy: options.conflict_policy ?? DEFAULT_WOO_OPTIONS.conflict_policy,
      import_orders_from: options.import_orders_from || null,
      webhook_public_url: options.webhook_public_url || null,
      rate_limit_per_minute: clamp(Number(options.rate_limit_per_minute) || 0, 10, 600),
    },
  };
}
