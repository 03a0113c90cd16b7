import type { OrderDetail, RestaurantOrderItem } from '../../../../main/services/restaurant/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { splitEvenly } from '../../../../shared/restaurant/splitPlans.ts';
import type { PlannedBill } from '../../../../shared/restaurant/tableOrder.ts';
import { clamp } from '../../../../shared/rounding.ts';
import type { ChosenCustomer } from '../../../features/quickCreate/index.ts';

/** `parts` holds how much of each line, by its id, is on this bill. */
export type DraftBill = {
  label: string;
  customer: ChosenCustomer | null;
  parts: ReadonlyMap<number, number>;
};

/** The new bills while they are put together. With `guests`, every line is shared evenly instead. */
export type SplitDraft = { bills: readonly DraftBill[]; active: number; guests: number | null };

type Line = Pick<RestaurantOrderItem, 'id' | 'quantity' | 'unit_price' | 'modifiers_json'>;

/** The order itself is bill 1, and the table may have others from an earlier split. */
export function newBill(
  { t }: Translator,
  { siblings }: Pick<OrderDetail, 'siblings'>,
  index: number,
): DraftBill {
  const labels = Array.from({ length: index + siblings.length + 1 }, (_, place) =>
    t('restaurant.split.bill_label', { n: place + 2 }),
  );
  const free = labels.filter((label) => siblings.every(({ note }) => note !== label));
  return { label: free[index]!, customer: null, parts: new Map() };
}

export function draftOf(bills: readonly DraftBill[], guests: number | null = null): SplitDraft {
  return { bills, active: 0, guests };
}

export function changeActiveBill(draft: SplitDraft, changes: Partial<DraftBill>): SplitDraft {
  return {
    ...draft,
    bills: draft.bills.map((bill, index) => (index === draft.active ? { ...bill, ...changes } : bill)),
  };
}

/** How much of a line stays on the order. */
export function leftOf({ bills }: SplitDraft, line: Line): number {
  return bills.reduce((left, bill) => left - (bill.parts.get(line.id) ?? 0), line.quantity);
}

/** Moves one unit of a line onto the active bill or back, or as much of one as there is. */
export function stepLine(draft: SplitDraft, line: Line, by: 1 | -1): SplitDraft {
  const parts = new Map(draft.bills[draft.active]?.parts);
  const held = parts.get(line.id) ?? 0;
  return changeActiveBill(draft, {
    parts: parts.set(line.id, clamp(held + by, 0, held + leftOf(draft, line))),
  });
}

/** One entry for each bill of the draft, also for an empty one. */
export function planOf({ bills, guests }: SplitDraft, lines: readonly Line[]): PlannedBill[] {
  const shares = guests && (splitEvenly(lines, guests)[0]?.items ?? []);
  return bills.map(({ label, customer, parts }) => ({
    label,
    customer_id: customer?.id,
    items: shares || [...parts].flatMap(([item_id, quantity]) => (quantity > 0 ? { item_id, quantity } : [])),
  }));
}

const SPLIT_PROBLEMS = new Map([
  ['An item on the plan is not on this order', 'not_on_order'],
  ['More of an item is being moved than the order has', 'too_many'],
  ['Put something on a new bill', 'empty_bill'],
  ['Leave at least one item on this bill', 'keep_one'],
]);

export function splitProblem({ tk }: Translator, problem: string): string {
  return tk(`restaurant.split.problem.${SPLIT_PROBLEMS.get(problem)}`, undefined, problem);
}
