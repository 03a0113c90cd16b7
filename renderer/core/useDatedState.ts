import { useState } from 'react';
import { todayInZone } from './formatting.ts';
import { useNow } from './useNow.ts';

/** A value, or how to work out one that names days counted from today. */
export type Dated<Value> = Value | (() => Value);

/**
 * State that names days, such as today or this month. It moves on at midnight, on a page that was left open, until
 * somebody chooses days of the calendar. What is counted from today, such as "Last month", is chosen as a function.
 */
export function useDatedState<Value extends string | object>(
  usual: () => Value,
): [Value, (chosen: Dated<Value>) => void] {
  useNow(60_000, todayInZone);
  const [chosen, setChosen] = useState<{ value: Dated<Value> } | null>(null);
  const value = chosen ? chosen.value : usual;
  return [typeof value === 'function' ? value() : value, (value) => setChosen({ value })];
}
