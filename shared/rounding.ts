/** To a whole number, halves going up: 2.5 gives 3 and −2.5 gives −2. */
export function roundHalfUp(value: number): number {
  if (Number.isInteger(value)) return value + 0;
  // Products such as 100 × 0.145 arrive a hair under the half that they mean; the slack closes that gap.
  const slack = Number.EPSILON * Math.max(1, Math.abs(value) * 4);
  return Math.floor(value + slack + 0.5);
}

/** The same to some decimals: 12.25 to one decimal is 12.3. */
export function roundTo(value: number, decimals: number): number {
  return roundHalfUp(value * 10 ** decimals) / 10 ** decimals;
}

/** A value held between two bounds. */
export function clamp(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), high);
}
