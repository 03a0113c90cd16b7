type Plain = Readonly<Record<string, unknown>>;

/** An object with named fields: neither a list nor null. */
export function isPlainObject(value: unknown): value is Plain {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/**
 * Lays one object over another, field by field all the way down. A list, null, text or number replaces what was
 * there. Neither input changes, but parts of both may stand in the answer.
 */
export function deepMerge(base: Plain, over: Plain): Record<string, unknown> {
  // No prototype is asked: a stored field named "constructor" or "__proto__" is a field like any other.
  const merged = new Map(Object.entries(base));
  for (const [key, value] of Object.entries(over)) {
    if (value === undefined) continue;
    const before = merged.get(key);
    merged.set(key, isPlainObject(before) && isPlainObject(value) ? deepMerge(before, value) : value);
  }
  return Object.fromEntries(merged);
}
