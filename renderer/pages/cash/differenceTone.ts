/**
 * A surplus is ok, a shortage bad; zero and null get no tone.
 */
export function differenceTone(difference: number | null): 'ok' | 'bad' | undefined {
  if (!difference) return undefined;
  return difference > 0 ? 'ok' : 'bad';
}
