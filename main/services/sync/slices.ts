/** So many records are dealt with in one transaction at most, with a turn for the till before the next. */
export const SLICE = 40;
/** To work out what follows from them and to store them takes as long again. */
const SLICE_MS = 8;

/** Deals with the first records, until that has taken long enough for one transaction. Returns how many those were. */
export function dealWithFirst<Item>(items: readonly Item[], deal: (item: Item) => void): number {
  const until = performance.now() + SLICE_MS;
  let done = 0;
  for (const item of items.slice(0, SLICE)) {
    deal(item);
    done += 1;
    if (performance.now() > until) break;
  }
  return done;
}
