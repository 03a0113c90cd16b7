import type { NewRules } from '../../../main/services/hr/records.ts';
import { type HeldBefore, heldSince } from '../../../shared/hr/heldBefore.ts';

type Typed = {
  /** Null until somebody chooses one. */
  chosen: string | null;
  isNew: boolean;
  earlier: HeldBefore<object>;
};

/**
 * The first day of typed hours or tax rules, or null where that makes no difference. It can also be corrected later, until it
 * is paid.
 */
export function firstDay(days: NewRules | null, { chosen, isNew, earlier }: Typed): string | null {
  const since = heldSince(earlier);
  if (!days || !(isNew || since >= days.earliest)) return null;
  return chosen ?? (isNew ? days.usual : since);
}

/** From which day those count that would be lost, because typed ones begin earlier. Empty when there are none. */
export function replacedFrom(day: string | null, { isNew, earlier }: Typed): string {
  const since = heldSince(earlier);
  return isNew && day && day < since ? since : '';
}
