import type { SqlParam } from './driver.ts';

/** The conditions of a list, of which a request names only some. `where` adds one with its values. */
export function filters(...always: string[]) {
  const conditions = [...always];
  const params: SqlParam[] = [];
  const where = (condition: string, ...values: SqlParam[]): void => {
    conditions.push(condition);
    params.push(...values);
  };
  return { conditions, params, where };
}
