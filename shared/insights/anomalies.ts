import { clamp, roundTo } from '../rounding.ts';

/** What is usual: medians, which a few wild figures do not move. */
export type Baseline = {
  median: number;
  /** The scaled median distance from the median: the usual spread. */
  mad: number;
  n: number;
};

export type Sensitivity = 'low' | 'normal' | 'high';
export type Severity = 'low' | 'medium' | 'high';

/** The median of the finite values; 0 without any. */
export function median(values: readonly number[]): number {
  const sorted = values.filter(Number.isFinite).sort((a, b) => a - b);
  const upper = sorted[sorted.length >> 1];
  if (upper === undefined) return 0;
  const lower = sorted[(sorted.length - 1) >> 1] ?? upper;
  return (lower + upper) / 2;
}

export function mad(values: readonly number[]): number {
  const middle = median(values);
  // The factor makes the figure comparable with a standard deviation.
  return 1.4826 * median(values.map((value) => Math.abs(value - middle)));
}

export function baseline(values: readonly number[]): Baseline {
  return { median: median(values), mad: mad(values), n: values.filter(Number.isFinite).length };
}

/** How many spreads a value lies from the usual. A floor under the spread keeps steady figures from alarming. */
export function robustZ(value: number, usual: Baseline, minSpread = 0): number {
  return (value - usual.median) / Math.max(usual.mad, minSpread, 0.05 * Math.abs(usual.median), 1e-9);
}

/** The z that a finding must reach. */
export function threshold(sensitivity: Sensitivity, multiplier = 1): number {
  const base = { low: 4.5, normal: 3.5, high: 2.5 }[sensitivity];
  return base * clamp(multiplier, 0.5, 3);
}

export function severityOf(z: number, needed: number): Severity {
  const over = Math.abs(z) / needed;
  if (over >= 2) return 'high';
  return over >= 1.4 ? 'medium' : 'low';
}

export function peerCompare(
  value: number,
  peerValues: readonly number[],
  minSpread = 0,
): { z: number; peers: Baseline } {
  const peers = baseline(peerValues);
  return { z: robustZ(value, peers, minSpread), peers };
}

/** Each "not useful" raises the bar of a kind of finding by 15 %, each "useful" lowers it by a factor of 1.1. */
export function tunedMultiplier(useful: number, notUseful: number): number {
  return clamp(roundTo(1.15 ** notUseful / 1.1 ** useful, 3), 0.5, 3);
}
