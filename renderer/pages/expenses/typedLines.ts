/*
 * Converts expense and requisition lines between their stored form and the form they have while
 * being typed, where quantity is text and an amount or category may still be missing. Stored items
 * go in through typedLines, withNewLine appends to them, and pricedLine turns a typed line back
 * into a priced one, which linesTotal sums. The functions return new values and leave their
 * arguments untouched.
 */
import type { PricedLine } from '../../../main/services/expenses/records.ts';
import { lineAmount } from '../../../shared/expenses/lines.ts';
import { quantityOrOne } from '../../../shared/typedNumbers.ts';
import { minorUnits, type TypedAmount } from '../../kit/index.ts';

/** A line of an expense or a requisition as it is being typed. */
export type TypedLine = {
  /**
   * Identifies the line while it is being edited and is dropped again by pricedLine, so it never
   * becomes part of the priced line.
   */
  key: number;
  category_id: number | null;
  description: string;
  quantity: string;
  unit_amount: TypedAmount;
};

/**
 * The amount is left out of the accepted type because pricedLine works it out afresh from quantity
 * and unit amount. Keys are the positions 0, 1, 2 and so on; a null description becomes an empty
 * string so a text input can hold it.
 */
export function typedLines(items: readonly Omit<PricedLine, 'amount'>[] = []): TypedLine[] {
  return items.map(({ category_id, description, quantity, unit_amount }, key) => ({
    key,
    category_id,
    description: description ?? '',
    quantity: String(quantity),
    unit_amount,
  }));
}

export function withNewLine(
  lines: readonly TypedLine[],
  category_id: number | null,
  unit_amount: TypedAmount = null,
): TypedLine[] {
  // One more than the last line's key, so it stays unique as long as keys rise down the list.
  // After keys 0, 1, 2 the new one is 3; removing the middle line and adding again still gives 3,
  // where the list's length would give 2 and collide. An empty list starts at 1.
  const key = (lines.at(-1)?.key ?? 0) + 1;
  return [...lines, { key, category_id, description: '', quantity: '1', unit_amount }];
}

/**
 * Accepts a half-typed line without failing, so a total can be shown during typing. A category not
 * yet chosen becomes 0, and a description of nothing but spaces becomes null.
 */
export function pricedLine(typed: TypedLine): PricedLine {
  const line = {
    category_id: typed.category_id ?? 0,
    description: typed.description.trim() || null,
    quantity: quantityOrOne(typed.quantity),
    unit_amount: minorUnits(typed.unit_amount),
  };
  return { ...line, amount: lineAmount(line) };
}

export function linesTotal(lines: readonly TypedLine[]): number {
  return lines.reduce((sum, line) => sum + pricedLine(line).amount, 0);
}

type Filed = { category_id: number | null; category_name?: string | null };

export type CategoryChoice = { id: number; name: string };

/** The active categories, and the archived ones that a record is already filed under. */
export function categoryChoices(active: readonly CategoryChoice[], used: readonly Filed[]): CategoryChoice[] {
  // Keyed by id, so the active entry wins over a name carried by a record. With active 1 Rent and
  // 2 Fuel, and used entries 2 Petrol, 7 Travel and 7 Travel, the result is Rent, Fuel, Travel: 2
  // keeps its active name and 7 is added once, after the active ones.
  const choices = new Map(active.map((category) => [category.id, category]));
  for (const { category_id: id, category_name: name } of used) {
    // Entries without a category or without a name are passed over, since they could not be
    // offered as a readable choice.
    if (id && name && !choices.has(id)) choices.set(id, { id, name });
  }
  return [...choices.values()];
}
