/** Stored choices may come from an older version or another device, so nothing about their form is taken for granted. */

export function usable(
  captions: readonly { readonly title?: string; readonly body?: string }[] | null | undefined,
): { title: string; body: string }[] {
  return (captions ?? [])
    .map((caption) => ({ title: caption.title?.trim() ?? '', body: caption.body?.trim() ?? '' }))
    .filter((caption) => caption.title || caption.body);
}

/** "#" and six hexadecimal digits, in lower case. */
export function hex(value: unknown): string | null {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? value.toLowerCase() : null;
}

export function numberWithin(value: unknown, min: number, max: number, fallback: number): number {
  return typeof value === 'number' && Number.isFinite(value) ? Math.min(max, Math.max(min, value)) : fallback;
}

export function pct(value: unknown, fallback: number): number {
  return numberWithin(value, 0, 100, fallback);
}

export function pick<Allowed extends string>(
  value: unknown,
  allowed: readonly Allowed[],
  fallback: Allowed,
): Allowed {
  return allowed.find((candidate) => candidate === value) ?? fallback;
}
