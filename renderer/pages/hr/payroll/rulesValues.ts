import type { HrSettingsWithRules } from '../../../../main/services/hr/records.ts';
import { type PayrollRules, payrollRulesFor } from '../../../../shared/hr/payroll/rules.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { today } from '../../../core/dates.ts';
import { decimals } from '../../../core/formatting.ts';
import { minorUnits, type TypedAmount } from '../../../kit/index.ts';

/** The tax rules as their form holds them: rates are typed percentages. */

export type BandValues = { up_to: TypedAmount; rate: string };
export type RulesValues = ReturnType<typeof valuesOf>;

/** In major units. */
const NEW_BAND_WIDTH = 1_000_000;

/** Both round away only what the arithmetic adds: 0.04955 * 100 is 4.955000000000001. */
const pct = (fraction: number | undefined) =>
  fraction === undefined ? '' : String(roundTo(fraction * 100, 8));
const rate = (text: string) => roundTo((readNumber(text) ?? 0) / 100, 10);

export function valuesOf({ settings, rules }: HrSettingsWithRules) {
  return {
    country: settings.country,
    payslip_note: settings.payslip_note ?? '',
    ...ruleValues(rules),
  };
}

/** The full rules that the form holds, or without any, a country's built-in ones. */
export function fullRules(country: string, own?: Partial<PayrollRules>): PayrollRules {
  return payrollRulesFor(country, { day: today(), decimals: decimals() }, own);
}

export function builtInValues(country: string) {
  return ruleValues(fullRules(country));
}

function ruleValues(rules: PayrollRules) {
  return {
    label: rules.label,
    tax_name: rules.tax_name,
    bands: rules.bands.map((band): BandValues => ({ up_to: band.up_to, rate: pct(band.rate) })),
    pension_employee: pct(rules.pension?.employee),
    pension_employer: pct(rules.pension?.employer),
    housing_fund: pct(rules.housing_fund?.employee),
    health_employee: pct(rules.health?.employee),
    health_employer: pct(rules.health?.employer),
    rent_relief: pct(rules.rent_relief?.rate),
    rent_relief_cap: (rules.rent_relief?.cap ?? null) as TypedAmount,
    exempt_up_to: rules.exempt_up_to as TypedAmount,
    personal_allowance: rules.personal_allowance as TypedAmount,
    contributions_relieved: rules.contributions_relieved,
  };
}

/** Null while the form holds its country's built-in rules, which then stay in force also when the law changes. */
export function ownRules(values: RulesValues) {
  const own = rulesOf(values);
  const builtIn = rulesOf({ ...values, ...builtInValues(values.country) });
  return JSON.stringify(own) === JSON.stringify(builtIn) ? null : own;
}

/** An emptied scheme is sent as null; left out, it would come back from the country's preset. */
export function rulesOf(values: RulesValues) {
  const {
    label,
    tax_name,
    contributions_relieved,
    pension_employee,
    pension_employer,
    health_employee,
    rent_relief,
  } = values;
  return {
    label,
    tax_name,
    contributions_relieved,
    bands: values.bands.map((band) => ({
      up_to: band.up_to === null ? null : minorUnits(band.up_to),
      rate: rate(band.rate),
    })),
    pension:
      pension_employee || pension_employer
        ? { employee: rate(pension_employee), employer: rate(pension_employer) }
        : null,
    housing_fund: values.housing_fund ? { employee: rate(values.housing_fund) } : null,
    health: health_employee
      ? { employee: rate(health_employee), employer: rate(values.health_employer) }
      : null,
    rent_relief: rent_relief ? { rate: rate(rent_relief), cap: minorUnits(values.rent_relief_cap) } : null,
    exempt_up_to: minorUnits(values.exempt_up_to),
    personal_allowance: minorUnits(values.personal_allowance),
  };
}

/** Closes the last band and opens a new one above it, at the same rate. */
export function withBandAdded(bands: readonly BandValues[]): BandValues[] {
  const top = { up_to: null, rate: bands.at(-1)?.rate ?? '0' };
  const up_to = minorUnits(bands.at(-2)?.up_to ?? null) + NEW_BAND_WIDTH * 10 ** decimals();
  return [...bands.slice(0, -1), { ...top, up_to }, top];
}

/** Whichever band is then the last has no upper limit. */
export function withoutBand(bands: readonly BandValues[], place: number): BandValues[] {
  return bands
    .toSpliced(place, 1)
    .map((band, index, left) => (index === left.length - 1 ? { ...band, up_to: null } : band));
}
