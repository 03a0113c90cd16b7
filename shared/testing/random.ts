/** Repeatable random draws for generated test data: the same seed gives the same run. */
export function randomFrom(seed: number) {
  let state = seed >>> 0;
  const draw = () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = state;
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
  /** A whole number from `low` to `high`, both included. */
  const whole = (low: number, high: number) => low + Math.floor(draw() * (high - low + 1));
  const pick = <T>(values: readonly [T, ...T[]]): T => values[whole(0, values.length - 1)] ?? values[0];
  const shuffle = <T>(values: readonly T[]): T[] =>
    values
      .map((value) => ({ value, at: draw() }))
      .sort((a, b) => a.at - b.at)
      .map(({ value }) => value);
  return { draw, whole, pick, shuffle };
}
