import { AsyncLocalStorage } from 'node:async_hooks';

/** Kept for the length of one request, across its waits. */
type RequestRecord = { onSuccess: (() => void)[] };

const records = new AsyncLocalStorage<RequestRecord>();

/**
 * Runs `fn` as one request. What it left with `whenRequestSucceeds` happens once it has answered, and not at
 * all when it is refused.
 */
export async function asRequest<T>(fn: () => Promise<T>): Promise<T> {
  const record: RequestRecord = { onSuccess: [] };
  const answer = await records.run(record, fn);
  for (const done of record.onSuccess) done();
  return answer;
}

/** Outside a request, `fn` runs at once. */
export function whenRequestSucceeds(fn: () => void): void {
  const record = records.getStore();
  if (record) record.onSuccess.push(fn);
  else fn();
}
