import type { BenchRow } from './bench.ts';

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

/** A read that is asked for again and again, after its first time. */
export function timed(name: string, limit: number, read: () => unknown): BenchRow {
  read();
  return { name, value: medianTime(9, read), unit: 'ms', limit };
}
