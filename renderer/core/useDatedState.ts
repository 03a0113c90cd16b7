import { useState } from 'react';
import { todayInZone } from './formatting.ts';
import { useNow } from './useNow.ts';

/**
 * State whose first value names a day, such as today or this month. It moves on at midnight, on a page that was left
 * open, until somebody chooses another value.
 */
export function useDatedState<Value>(usual: () => Value): [Value, (chosen: Value) => void] {
  useNow(60_000, todayInZone);
  const [chosen, setChosen] = useState<{ value: Value } | null>(null);
  return [chosen ? chosen.value : usual(), (value) => setChosen({ value })];
}
