import { useState } from 'react';
import { errorMessage } from '../../core/refusals.ts';
import { useToast } from './Toast.tsx';

export type EachMessages<Item> = {
  /** How a failure names its item. */
  name: (item: Item) => string;
  done: (items: readonly Item[]) => string;
  failed: (count: number) => string;
};

/**
 * Does the same for several things, one after another: one that fails holds up none of the others. Tells how it went,
 * and answers those that went well.
 */
export function useEach() {
  const { push } = useToast();
  const [busy, setBusy] = useState(false);

  async function each<Item>(
    items: readonly Item[],
    work: (item: Item) => Promise<unknown>,
    words: EachMessages<Item>,
  ): Promise<Item[]> {
    setBusy(true);
    const done: Item[] = [];
    const failures: string[] = [];
    for (const item of items) {
      await work(item).then(
        () => done.push(item),
        (failure) => failures.push(`${words.name(item)}: ${errorMessage(failure)}`),
      );
    }
    setBusy(false);
    if (done.length > 0) push({ title: words.done(done), level: 'success' });
    if (failures.length > 0) {
      const body = failures.map((failure, place) => <div key={place}>{failure}</div>);
      push({ title: words.failed(failures.length), body, level: 'error' });
    }
    return done;
  }
  return { busy, each };
}
