import type { SqlParam } from '../../db/driver.ts';

/** A WHERE condition of those tests whose value is given. Each test has one parameter. */
export function matching(tests: Record<string, string | number | null | undefined>): {
  sql: string;
  params: SqlParam[];
} {
  const given = Object.entries(tests).filter(([, value]) => value);
  return { sql: given.map(([test]) => test).join(' AND ') || 'TRUE', params: given.map(([, value]) => value) };
}
