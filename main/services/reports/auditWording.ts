/*
 * Puts audit entries into words: one function words the action, the other sums up the JSON of what
 * changed. Both work from their arguments alone, and the caller decides how money looks.
 */
import { formatDuration } from '../../../shared/durations.ts';
import { statusInEnglish } from '../../../shared/statuses.ts';
import { parseJson } from '../../json.ts';

const ACTIONS = new Map([
  ['auth.login', 'Signed in'],
  ['auth.logout', 'Signed out'],
  ['staff.clock_in', 'Clocked in'],
  ['staff.clock_out', 'Clocked out'],
]);

/**
 * The word has to end the field's name: `unit_price` matches, `price_list` does not.
 */
const MONEY_FIELD = /(^|_)(total|amount|price|cost|balance|float|cash|difference|paid)$/;

/** "inventory.issue.approve" as "Inventory issue approve". */
export function describeAction(action: string): string {
  return ACTIONS.get(action) ?? statusInEnglish(action.replaceAll('.', ' ').trim());
}

/** The first four plain fields of an audit entry's JSON, on one line. */
export function summariseChange(json: string | null, money: (amount: number) => string): string {
  const change = parseJson(json) ?? '';
  if (typeof change !== 'object') return String(change);
  // To `typeof` null is an object, so empty fields drop out with the nested ones before the four
  // are counted.
  return Object.entries(change)
    .filter(([, value]) => typeof value !== 'object')
    .slice(0, 4)
    .map(([field, value]) => {
      if (typeof value === 'number' && field === 'minutes') return `worked: ${formatDuration(value)}`;
      const isMoney = typeof value === 'number' && MONEY_FIELD.test(field);
      return `${field.replaceAll('_', ' ')}: ${isMoney ? money(value) : value}`;
    })
    .join(' · ')
    .slice(0, 160);
}
