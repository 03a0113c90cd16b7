/*
 * Turns the till settings into text that form fields can edit, and turns the edited text back into
 * a settings patch. `tillValues` and `tillPatch` mirror each other, so a field converted in one
 * has to be converted back in the other. Currency rows that are not complete are left out of the
 * patch.
 */
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import { decimalText } from '../../../../shared/money.ts';
import type { AppSettings } from '../../../../shared/settings/settings.ts';
import { decimals, parseMoney } from '../../../core/formatting.ts';
import type { TypedAmount } from '../../../kit/index.ts';

export type CurrencyRow = { code: string; symbol: string; rate: string };
export type TillValues = ReturnType<typeof tillValues>;

/** The card's working copy, from five sections of the settings. */
export function tillValues({ pos, shifts, loyalty, inventory, currencies }: AppSettings) {
  // `customer_display` and `default_payment_method_id` are taken out so that they stay out of
  // `choices`, and with that out of the patch.
  const { customer_display, default_payment_method_id, quick_cash_amounts, barcode_prefix, ...choices } = pos;
  return {
    ...choices,
    quick_cash: quick_cash_amounts.map((amount) => decimalText(amount, decimals())).join(', '),
    barcode_prefix: barcode_prefix ?? '',
    shift_difference: shifts.require_authorization_above_difference as TypedAmount,
    count_approval_above: inventory.count_approval_above as TypedAmount,
    currencies_enabled: currencies.enabled,
    currencies: currencies.list.map((row): CurrencyRow => ({ ...row, rate: String(row.rate) })),
    loyalty_enabled: loyalty.enabled,
    points_per_currency_unit: String(loyalty.points_per_currency_unit),
    redemption_value: loyalty.redemption_value as TypedAmount,
  };
}

/** Sections are merged key by key, so what the card does not show stays as it is. */
export function tillPatch(values: TillValues): ChannelInput<'settings.update'> {
  // Whatever is not named here is sent under `pos`, so a value from another section must be named.
  const {
    quick_cash,
    barcode_prefix,
    shift_difference,
    count_approval_above,
    currencies_enabled,
    currencies,
    loyalty_enabled,
    points_per_currency_unit,
    redemption_value,
    ...choices
  } = values;
  // `Number` makes 0 of an empty text.
  return {
    pos: {
      ...choices,
      quick_cash_amounts: readQuickCash(quick_cash),
      barcode_prefix: barcode_prefix || null,
    },
    shifts: { require_authorization_above_difference: Number(shift_difference) },
    inventory: { count_approval_above: Number(count_approval_above) },
    loyalty: {
      enabled: loyalty_enabled,
      points_per_currency_unit: Number(points_per_currency_unit),
      redemption_value: Number(redemption_value),
    },
    currencies: {
      enabled: currencies_enabled,
      list: currencies
        .filter(isCompleteCurrency)
        .map(({ code, symbol, rate }) => ({ code, symbol: symbol || code, rate: Number(rate) })),
    },
  };
}

/**
 * A rate such as "abc" becomes NaN, which is not above 0, so the row fails.
 */
export const isCompleteCurrency = ({ code, rate }: CurrencyRow) =>
  code.trim().length === 3 && Number(rate) > 0;

/**
 * The amounts of a list; 0 stands for one that can't be read. In "2,50, 5" and in "2,50; 5" the first comma is a decimal
 * one.
 */
export function readQuickCash(text: string): number[] {
  const list = text.replace(/[،、，]/g, ',').replace(/[؛；]/g, ';');
  // A semicolon wins, then a comma with a space after it, then a bare comma. "2,50, 5" splits at
  // the second comma only, into "2,50" and "5". Trimming keeps a blank after the last comma of
  // "5,10, " from choosing the spaced form.
  const separator = list.includes(';') ? ';' : /,\s/.test(list.trim()) ? /,\s+/ : ',';
  return list
    .split(separator)
    .filter((piece) => piece.trim())
    .map((piece) => Math.max(0, parseMoney(piece)));
}
