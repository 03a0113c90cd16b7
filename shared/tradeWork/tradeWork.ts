import type { ModuleKey } from '../business/modules.ts';
import { roundMoney } from '../money.ts';

/** Work of a trade that the till can bill, in the order in which the till's work sheet lists it. */
export const TRADE_WORK_KINDS = [
  'laundry_ticket',
  'repair_job',
  'atelier_order',
  'preorder',
  'gym_membership',
  'appointment',
  'dispense',
  'restaurant_order',
] as const;
export type TradeWorkKind = (typeof TRADE_WORK_KINDS)[number];

/** The till lists open work while one of these is on. */
export const TRADE_WORK_MODULES: readonly ModuleKey[] = [
  'laundry',
  'repair',
  'atelier',
  'gym',
  'appointments',
  'pharmacy',
  'restaurant',
  'production',
];

/** What a cart line bills of the work. */
export const TRADE_WORK_PARTS = ['deposit', 'balance', 'full', 'charge'] as const;
export type TradeWorkPart = (typeof TRADE_WORK_PARTS)[number];

export type TradeSource = { kind: TradeWorkKind; id: number; part: TradeWorkPart };

type WithSource = { source?: TradeSource | null };

export type TradeGroup<L> = { key: string; source: TradeSource; lines: L[] };

export function tradeSourceKey(source: TradeSource): string;
export function tradeSourceKey(source: TradeSource | null | undefined): string | null;
export function tradeSourceKey(source: TradeSource | null | undefined): string | null {
  return source ? `${source.kind}:${source.id}:${source.part}` : null;
}

/** The cart's trade work, one group per work and part, in order of first appearance. */
export function tradeGroups<L extends WithSource>(lines: readonly L[]): TradeGroup<L>[] {
  const groups = new Map<string, TradeGroup<L>>();
  for (const line of lines) {
    if (!line.source) continue;
    const key = tradeSourceKey(line.source);
    const group = groups.get(key);
    if (group) group.lines.push(line);
    else groups.set(key, { key, source: line.source, lines: [line] });
  }
  return [...groups.values()];
}

export type CartPaymentKind = 'sale' | 'deposit' | 'mixed';

export function cartPaymentKind(lines: readonly WithSource[]): CartPaymentKind {
  const deposits = lines.filter((line) => line.source?.part === 'deposit').length;
  if (deposits === 0) return 'sale';
  return deposits === lines.length ? 'deposit' : 'mixed';
}

/**
 * Whether the receipt of a deposit says what is still to pay. A repair has no price until it is done, so where nothing is
 * left of what it has come to so far, the customer may still have to pay.
 */
export function knowsWhatIsLeft(deposit: { source_kind: string; owing_after: number }): boolean {
  return deposit.source_kind !== 'repair_job' || deposit.owing_after > 0;
}

/** The till's address with one piece of work already chosen. `amount` is for a deposit. */
export function chargeAtTillPath(
  kind: TradeWorkKind,
  id: number,
  part: TradeWorkPart,
  amount?: number | null,
): string {
  const path = `/pos?work=${tradeSourceKey({ kind, id, part })}`;
  return amount && amount > 0 ? `${path}&amount=${roundMoney(amount)}` : path;
}
