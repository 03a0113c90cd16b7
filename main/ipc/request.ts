import { AsyncLocalStorage } from 'node:async_hooks';

/** State that lives for one request, across its awaits. */
type RequestRecord = { readonly atEnd: ((succeeded: boolean) => void)[] };

const records = new AsyncLocalStorage<RequestRecord>();

/** Runs `fn` as one request, then the callbacks that it registered with `whenRequestEnds`. */
export async function asRequest<T>(fn: () => Promise<T>): Promise<T> {
  const record: RequestRecord = { atEnd: [] };
  let succeeded = false;
  try {
    const answer = await records.run(record, fn);
    succeeded = true;
    return answer;
  } finally {
    for (const end of record.atEnd) end(succeeded);
  }
}

/** Calls `fn` with whether the request succeeded. Outside a request it is called at once, with true. */
export function whenRequestEnds(fn: (succeeded: boolean) => void): void {
  const record = records.getStore();
  if (record) record.atEnd.push(fn);
  else fn(true);
}

/** Identifies the current request, as a key for state that concurrent requests must not share. */
export function currentRequest(): object | undefined {
  return records.getStore();
}
