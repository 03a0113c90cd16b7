import {
  pulls,
  pushes,
  type SyncDirection,
  type WooFieldRule,
  type WooOptions,
  type WooProductField,
} from '../../../../shared/onlineStore/onlineStore.ts';
import type { FieldValue } from '../records.ts';

/** Which way each field of a pair of products travels. */

export type FieldSnapshot = { [field in WooProductField]?: FieldValue };

export type WooDecision = Record<'push' | 'pull' | 'clashes', WooProductField[]>;

export type DecisionInput = {
  local: FieldSnapshot;
  remote: FieldSnapshot;
  /** Null when the two sides never agreed. */
  agreed: FieldSnapshot | null;
  policy: WooOptions['conflict_policy'];
  rules: readonly WooFieldRule[];
  localTime: string | null;
  remoteTime: string | null;
};

/** The first rule of each field, narrowed by the products option. Fields that don't travel are left out. */
export function narrowedRules({ field_rules, products }: WooOptions): WooFieldRule[] {
  return field_rules
    .filter((rule, index) => field_rules.findIndex(({ field }) => field === rule.field) === index)
    .map((rule) => ({ ...rule, direction: narrow(rule.direction, products) }))
    .filter(({ direction }) => direction !== 'off');
}

function narrow(one: SyncDirection, other: SyncDirection): SyncDirection {
  const push = pushes(one) && pushes(other);
  const pull = pulls(one) && pulls(other);
  if (push) return pull ? 'both' : 'push';
  return pull ? 'pull' : 'off';
}

const same = (one: FieldSnapshot, other: FieldSnapshot, field: WooProductField) =>
  (one[field] ?? null) === (other[field] ?? null);

export function decide(input: DecisionInput): WooDecision {
  const { local, remote, agreed } = input;
  const decision: WooDecision = { push: [], pull: [], clashes: [] };
  for (const { field, direction } of input.rules) {
    if (direction === 'off' || same(local, remote, field)) continue;
    if (direction !== 'both') decision[direction].push(field);
    else if (agreed && same(remote, agreed, field)) decision.push.push(field);
    else if (agreed && same(local, agreed, field)) decision.pull.push(field);
    else decision[whenBothChanged(input)].push(field);
  }
  return decision;
}

function whenBothChanged({ policy, localTime, remoteTime }: DecisionInput): keyof WooDecision {
  const moment = (time: string | null) => Date.parse(time ?? '') || 0;
  if (policy === 'newest') return moment(localTime) >= moment(remoteTime) ? 'push' : 'pull';
  if (policy === 'core') return 'push';
  return policy === 'woocommerce' ? 'pull' : 'clashes';
}

/** The rule for a field of which the store holds no value: the till's is sent when it has changed, and never replaced. */
export function withoutStoreValue(
  rule: WooFieldRule,
  local: FieldSnapshot,
  agreed: FieldSnapshot | null,
): WooFieldRule {
  const unchanged = rule.direction === 'both' && agreed && same(local, agreed, rule.field);
  return { ...rule, direction: pushes(rule.direction) && !unchanged ? 'push' : 'off' };
}

/**
 * The rule for a field in which nobody has entered anything at the till, such as a description: the store's is taken, and never
 * emptied. What was emptied here after the two had agreed travels like any change.
 */
export function withoutTillValue(
  rule: WooFieldRule,
  local: FieldSnapshot,
  agreed: FieldSnapshot | null,
): WooFieldRule {
  const value = local[rule.field];
  if (value || value === false || agreed?.[rule.field] !== undefined) return rule;
  return takenOnly(rule);
}

export const takenOnly = (rule: WooFieldRule): WooFieldRule => ({
  ...rule,
  direction: pulls(rule.direction) ? 'pull' : 'off',
});

/** Fields on which the sides are equal become agreed; the others keep what was agreed before. */
export function agreedAfter(
  local: FieldSnapshot,
  remote: FieldSnapshot,
  before: FieldSnapshot | null,
): FieldSnapshot {
  const equal = Object.entries(local).filter(([field]) => same(local, remote, field as WooProductField));
  return { ...before, ...Object.fromEntries(equal) };
}
