import { modifierTotal, parseModifiers } from '../catalogue/modifiers.ts';
import { allowsFractionalQuantity, QUANTITY_EPSILON, tidyQuantity, type UnitFields } from '../quantity.ts';
import { roundHalfUp, roundTo } from '../rounding.ts';

export type OrderLine = { unit_price: number; quantity: number; modifiers_json?: string | null };

/** The price of one unit with its modifiers. */
export function unitWithChoices(line: Omit<OrderLine, 'quantity'>): number {
  return line.unit_price + modifierTotal(parseModifiers(line.modifiers_json));
}

export function lineAmount(line: OrderLine): number {
  return roundHalfUp(unitWithChoices(line) * line.quantity);
}

/** The dish's name, and which share of it this is after an even split: in English, unless `say` says it again. */
export function lineName(
  { name, share_label }: { name: string; share_label?: string | null },
  say = (english: string) => english,
): string {
  return share_label ? say(`${name} (${share_label})`) : name;
}

type Share = { quantity: number; share_label?: string | null };

/** A cook is told how many, unless it is a share of a single dish. */
export function hasCount({ quantity, share_label }: Share): boolean {
  return !share_label || quantity >= 1;
}

type DishToMake = Share &
  UnitFields & {
    /** The line that was divided. The same for all shares of a dish. */
    share_of: string | null;
    modifiers_json: string | null;
    note: string | null;
    prep_minutes: number | null;
  };

/**
 * Puts the shares of a dish together again: the kitchen makes it once, however many guests pay for it, and whole, also
 * when one of them has paid or left.
 */
export function joinShares<Line extends DishToMake>(lines: readonly Line[]): Line[] {
  const dishes = Map.groupBy(lines, (line) =>
    line.share_label ? `${line.share_of} ${line.modifiers_json}` : line,
  );
  return [...dishes.values()].map((shares) => {
    const [first] = shares as [Line];
    if (!first.share_label) return first;
    const quantity = tidyQuantity(shares.reduce((sum, share) => sum + share.quantity, 0));
    const isWhole = !allowsFractionalQuantity(first);
    return {
      ...first,
      quantity: isWhole ? Math.ceil(quantity) : quantity,
      share_label: isWhole || shares.length > 1 ? null : first.share_label,
      note: [...new Set(shares.flatMap(({ note }) => note || []))].join(' · ') || null,
      prep_minutes: shares.find((share) => share.prep_minutes !== null)?.prep_minutes ?? null,
    };
  });
}

/** "1× Burger, 2× Beer" */
export function listDishes(lines: readonly { quantity: number; name: string }[]): string {
  return lines.map(({ quantity, name }) => `${quantity}× ${name}`).join(', ');
}

export function subtotalOf(lines: readonly OrderLine[]): number {
  return lines.reduce((sum, line) => sum + lineAmount(line), 0);
}

/** Finer than stock is counted: a guest's share of a dear dish is a quantity with many decimals. */
export const SHARE_DECIMALS = 12;

/** A new bill: how much of which items of the order moves onto it. */
export type PlannedBill = {
  label?: string | null;
  customer_id?: number | null;
  /** `share_label` marks a part of a line that is split evenly. */
  items: readonly { item_id: number; quantity: number; share_label?: string | null }[];
};

export type SplitAmounts = {
  /** The amount of each new bill, in plan order. */
  bills: number[];
  /** The amount left on the order. */
  remaining: number;
  /** Why the plan can't be carried out, in English. */
  problem: string | null;
};

/** The amounts of a split plan, given even when the plan has a problem. */
export function planAmounts(
  items: readonly (OrderLine & { id: number })[],
  bills: readonly PlannedBill[],
): SplitAmounts {
  const order = new Map(items.map((item) => [item.id, item]));
  const left = new Map(items.map((item) => [item.id, item.quantity]));
  let problem: string | null = null;

  const amounts = bills.map((bill) => {
    let amount = 0;
    for (const part of bill.items) {
      const item = order.get(part.item_id);
      if (!item) {
        problem ??= 'An item on the plan is not on this order';
        continue;
      }
      const rest = left.get(item.id)! - part.quantity;
      left.set(item.id, rest);
      if (part.quantity <= 0 || rest < -QUANTITY_EPSILON) {
        problem ??= 'More of an item is being moved than the order has';
      }
      amount += lineAmount({ ...item, quantity: part.quantity });
    }
    return amount;
  });

  const staying = items.filter((item) => left.get(item.id)! > QUANTITY_EPSILON);
  const remaining = staying.reduce(
    (sum, item) => sum + lineAmount({ ...item, quantity: roundTo(left.get(item.id)!, SHARE_DECIMALS) }),
    0,
  );
  if (bills.every((bill) => bill.items.length === 0)) problem ??= 'Put something on a new bill';
  if (staying.length === 0) problem ??= 'Leave at least one item on this bill';
  return { bills: amounts, remaining, problem };
}
