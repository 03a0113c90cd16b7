import { tidyQuantity } from '../quantity.ts';

export type Batch = {
  id: number;
  quantity: number;
  /** "YYYY-MM-DD"; none when the batch does not expire. */
  expiry_date?: string | null;
  /** When the batch was recorded, ISO 8601. */
  created_at?: string | null;
};

export type BatchPick = { batch_id: number; quantity: number };

/** "fefo" takes what expires first, "fifo" what came in first. */
export type PickStrategy = 'fefo' | 'fifo';

/** Which batches a quantity is taken from, in order. Picks that add up to less show a shortage. */
export function pickBatches(
  batches: readonly Batch[],
  quantity: number,
  strategy: PickStrategy,
  excludeExpired: boolean,
  today: string,
): BatchPick[] {
  const usable = batches
    .filter(
      (batch) =>
        tidyQuantity(batch.quantity) > 0 &&
        !(excludeExpired && batch.expiry_date && batch.expiry_date < today),
    )
    .sort((a, b) => (strategy === 'fefo' ? compare(expiry(a), expiry(b)) : 0) || byAge(a, b));

  const picks: BatchPick[] = [];
  // Tidied after every pick: what is left of 1.5 after 1.2 and 0.3 would otherwise pass for a shortage.
  let wanted = tidyQuantity(quantity);
  for (const batch of usable) {
    if (wanted <= 0) break;
    const taken = Math.min(tidyQuantity(batch.quantity), wanted);
    picks.push({ batch_id: batch.id, quantity: taken });
    wanted = tidyQuantity(wanted - taken);
  }
  return picks;
}

const expiry = (batch: Batch) => batch.expiry_date || '9999-12-31';
const byAge = (a: Batch, b: Batch) => compare(a.created_at ?? '', b.created_at ?? '') || a.id - b.id;
const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);
