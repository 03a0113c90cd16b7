import type { NodeSqliteDriver } from '../../db/driver.ts';
import { parseJson } from '../../json.ts';

type Parsed = { text: string; value: unknown };

const kept = new WeakMap<NodeSqliteDriver, Map<string, Parsed>>();

/**
 * `parseJson` with a cache, for texts that are read far more often than they change and may hold pictures. `name` tells whose text
 * it is; only the very same text gets the same answer, which must not be changed.
 */
export function parseKept(db: NodeSqliteDriver, name: string, text: string): unknown {
  let texts = kept.get(db);
  if (!texts) {
    texts = new Map();
    kept.set(db, texts);
  }
  const known = texts.get(name);
  if (known?.text === text) return known.value;
  const value = parseJson(text);
  texts.set(name, { text, value });
  return value;
}
