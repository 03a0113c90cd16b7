/** How long one run takes, in milliseconds: the middle of `runs` of them. `before` makes each ready and is not timed. */
export function medianTime(runs: number, run: (i: number) => void, before?: () => void): number {
  return median(
    Array.from({ length: runs }, (_, i) => {
      before?.();
      const start = performance.now();
      run(i);
      return performance.now() - start;
    }),
  );
}

export function median(values: number[]): number {
  return values.sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN;
}
