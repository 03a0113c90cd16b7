import type { IssueLine, StockIssue } from '../../../../main/services/inventory/issues/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import type { CollectorChoice } from './choices.tsx';

export type StepMode = 'issue' | 'receive' | 'return';

/** A line with what is being entered for it: `typed` and `limit` are in the line's unit. */
export type StepLine = IssueLine & {
  typed: string;
  limit: number;
  chosenBatch: number | null;
  /** Null until somebody has said which numbered pieces go. */
  serials: string[] | null;
};

/** A hand-over, receipt or return while it is being filled in. */
export type Step = { mode: StepMode; lines: StepLine[]; note: string; collector: CollectorChoice };

export function begin(issue: StockIssue, mode: StepMode): Step {
  const lines = issue.items.map((line) => {
    const limit = limitOf(line, mode);
    return {
      ...line,
      limit,
      typed: String(mode === 'return' ? 0 : limit),
      chosenBatch: line.batch_id,
      serials: null,
    };
  });
  const collector: CollectorChoice = {
    kind: issue.collector_name ? 'other' : 'staff',
    user: issue.collected_by ?? issue.requested_by,
    name: issue.collector_name ?? '',
  };
  return { mode, lines, note: '', collector };
}

/** What was typed, with the present limits: somebody else may have booked the same return. */
export function followed(typed: StepLine[], stored: StepLine[]): StepLine[] {
  const limits = new Map(stored.map(({ id, limit }) => [id, limit]));
  if (typed.every(({ id, limit }) => limits.get(id) === limit)) return typed;
  return stored.map((line) => ({ ...line, ...typed.find(({ id }) => id === line.id), limit: line.limit }));
}

function limitOf(line: IssueLine, mode: StepMode): number {
  if (mode === 'issue') return line.requested_in_unit;
  if (mode === 'receive') return line.issued_in_unit;
  // A department receives what it is handed.
  return tidyQuantity(tidyQuantity(line.quantity_received - line.quantity_returned) / line.unit_factor);
}

export const typedQuantity = (line: StepLine) => readNumber(line.typed) ?? 0;

export function isShort({ mode, lines }: Step): boolean {
  return mode === 'receive' && lines.some((line) => typedQuantity(line) < line.limit);
}

/** Whether somebody has to say which pieces go. What a department used up has no numbers left to name. */
export function asksSerials(mode: StepMode, line: StepLine, issue: StockIssue): boolean {
  const leaves = mode === 'issue' || (mode === 'return' && issue.to_warehouse_id !== null);
  return leaves && line.track_serials === 1 && typedQuantity(line) > 0;
}

/**
 * A typing slip must not count as 0: at a receipt that would write the whole line off. Nor must more than the limit count
 * as that: more would leave the store than is written down.
 */
export function canSend({ mode, lines }: Step): boolean {
  const fits = (typed: number | null, limit: number) => typed !== null && typed >= 0 && typed <= limit;
  const readable = lines.every(({ typed, limit }) => typed === '' || fits(readNumber(typed), limit));
  return readable && (mode !== 'return' || lines.some((line) => typedQuantity(line) > 0));
}
