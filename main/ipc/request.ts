import { AsyncLocalStorage } from 'node:async_hooks';

/** Kept for the length of one request, across its waits. */
type RequestRecord = { readonly atEnd: ((succeeded: boolean) => void)[] };

const records = new AsyncLocalStorage<RequestRecord>();

/** Runs `fn` as one request, and then what it left with `whenRequestEnds`. */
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

/** Tells `fn` whether the request was answered or refused. Outside a request, it succeeds at once. */
export function whenRequestEnds(fn: (succeeded: boolean) => void): void {
  const record = records.getStore();
  if (record) record.atEnd.push(fn);
  else fn(true);
}

/** The same object throughout one request, for what it must not share with others that run beside it. */
export function currentRequest(): object | undefined {
  return records.getStore();
}
