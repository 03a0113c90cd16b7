import type { SqlParam } from './driver.ts';

/** Collects the WHERE conditions of a list with optional filters. `where` adds one with its bound values. */
export function filters(...always: string[]) {
  const conditions = [...always];
  const params: SqlParam[] = [];
  const where = (condition: string, ...values: SqlParam[]): void => {
    conditions.push(condition);
    params.push(...values);
  };
  return { conditions, params, where };
}
