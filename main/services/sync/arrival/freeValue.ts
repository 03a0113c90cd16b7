const SHORTEST_SUFFIX = 4;

/**
 * The value with the shortest suffix that is free. The suffix comes from the uuid of the row that gives way, so every
 * device finds the same one. It is the uuid's end: uuids start with the time, and are alike there.
 */
export function freeValue(value: string, tag: string, isFree: (candidate: string) => boolean): string {
  const letters = tag.replace(/[^A-Za-z0-9]/g, '').toUpperCase() || 'X';
  for (let length = SHORTEST_SUFFIX; ; length++) {
    const candidate = `${value}-${length <= letters.length ? letters.slice(-length) : `${letters}-${length}`}`;
    if (isFree(candidate)) return candidate;
  }
}
