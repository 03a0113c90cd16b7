/**
 * Shares a whole number of pieces over named parts. Each part gets its exact share rounded down or up,
 * and the shares add up to the total. Parts without a weight above 0 are left out.
 */
export function splitByRatio(
  total: number,
  ratio: ReadonlyMap<string, number> | Readonly<Record<string, number>>,
): Map<string, number> {
  const entries: Iterable<[string, number]> = ratio instanceof Map ? ratio : Object.entries(ratio);
  const parts = [...entries].filter(([, weight]) => weight > 0);
  const weights = parts.reduce((sum, [, weight]) => sum + weight, 0);
  if (weights <= 0 || total <= 0) return new Map(parts.map(([name]) => [name, 0]));

  const shares = new Map(parts.map(([name, weight]) => [name, Math.floor((total * weight) / weights)]));
  const handedOut = [...shares.values()].reduce((sum, share) => sum + share, 0);
  const byRemainder = parts
    .map(([name, weight]) => ({ name, weight, remainder: (total * weight) % weights }))
    .sort((a, b) => b.remainder - a.remainder || b.weight - a.weight);
  for (const { name } of byRemainder.slice(0, total - handedOut)) shares.set(name, shares.get(name)! + 1);
  return shares;
}
