import type { WooFieldRule } from '../../../shared/onlineStore/onlineStore.ts';
import type { ServiceContext } from '../../context.ts';
import { errorText } from '../../errors.ts';
import type { NewEvent } from './activity.ts';
import type { WooClient } from './api/client.ts';
import { WooHttpError } from './api/errors.ts';
import type { WooConnection } from './connections.ts';
import type { OpenOrders } from './orders/openOrders.ts';
import type { PromisedGoods } from './orders/otherStores.ts';
import { enqueue, hasOpenJob, hasStoppedWith, type NewJob } from './queue.ts';

/** What one job of the engine works with. */
export type StoreRun = {
  connection: WooConnection;
  /** Acts as the person who set the connection up. */
  ctx: ServiceContext;
  client: WooClient;
  /** The business's decimal places. */
  decimals: number;
  /** The connection's field rules, narrowed by its products option. */
  rules: readonly WooFieldRule[];
  /** As they were last read. */
  openOrders?: OpenOrders;
  /** What open orders of the other stores hold. */
  heldElsewhere?: PromisedGoods[];
  /** Products of which orders that are not booked here hold more or less than when they were last sent. */
  heldAnew: Set<number>;
  /** The till's categories that the store has refused in this job. */
  refusedCategories: Set<number>;
  /** Records that the store has failed with, one after the other. */
  failedInARow: number;
  /** When a person chose a side for the product in hand. */
  decidedAt?: string;
  /** What a part of the pass has ended with. */
  failure?: unknown;
  /** Exchanges everything with the business's other computers. False while that fails. */
  exchange(): Promise<boolean>;
  /** The last exchange: whether it brought all that there was when the store had answered at `until`. */
  heard?: { until: string; all: boolean };
  log(event: NewEvent): void;
  /** Awaited between records: lets the till's requests in, and throws `RunInterrupted` when the job must end. */
  yieldToTill(): Promise<void>;
  /** Runs the jobs that wait while this one, a full pass, goes on for long. Returns whether there were any. */
  runWaitingJobs(): Promise<boolean>;
  /** Tells the windows that a sale was imported or voided, and has the stock that it moved sent. */
  salesChanged(): void;
};

/** The connection was removed or given another address while its job ran, or the program is closing. */
export class RunInterrupted extends Error {}

/** So many failures in a row are the store's, such as one that can't write any more. */
const MOST_IN_A_ROW = 20;

const endsJob = (error: unknown) =>
  error instanceof RunInterrupted || /database is locked|disk is full|disk I\/O/i.test(errorText(error));

/** Anything but a failure of the store, the connection or the database concerns only the record in hand. */
async function concernsOneRecord(run: StoreRun, error: unknown): Promise<boolean> {
  if (error instanceof WooHttpError)
    return ++run.failedInARow <= MOST_IN_A_ROW && (await run.client.stillAnswers(error));
  return !endsJob(error);
}

/**
 * One part of a pass, such as its products. A store that can't list these, or takes none from this computer, may still have
 * orders. So the other parts go on, and the pass then ends with this failure. Returns whether the part is done.
 */
export async function inPart(run: StoreRun, work: () => Promise<unknown>): Promise<boolean> {
  run.failedInARow = 0;
  try {
    await work();
    return true;
  } catch (error) {
    const isOfPart =
      error instanceof WooHttpError
        ? error.retryAfterMs === null && (await run.client.answersAfter(error))
        : !endsJob(error);
    if (!isOfPart) throw error;
    run.failure ??= error;
    return false;
  }
}

/** Such a pass is tried again even where the same part would fail again: the others bring what is new. */
export function endParts({ failure }: StoreRun): void {
  if (failure !== undefined) throw new Error(errorText(failure), { cause: failure });
}

/**
 * Handles one record of a pass. If it fails for a reason of its own, it becomes a job of its own, which reports the
 * failure, and the pass goes on. Later passes meet the record again, but the same failure is reported only once.
 */
export async function isolateRecord<T>(
  run: StoreRun,
  job: NewJob,
  work: () => T | Promise<T>,
): Promise<T | undefined> {
  await run.yieldToTill();
  try {
    const done = await work();
    run.failedInARow = 0;
    return done;
  } catch (error) {
    if (!(await concernsOneRecord(run, error))) throw error;
    const { ctx, connection } = run;
    const isKnown =
      hasOpenJob(ctx, connection.id, job) || hasStoppedWith(ctx, connection.id, job, errorText(error));
    if (!isKnown) enqueue(ctx, connection.id, job);
    return undefined;
  }
}
