import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { LONG_READS } from '../../host/longReads/reads.ts';
import { ReadPool } from './pool.ts';

type Reads = typeof LONG_READS;
type Read<Name extends keyof Reads> = Awaited<ReturnType<Reads[Name]>>;
type ReadArguments<Fn> = Fn extends (ctx: ServiceContext, ...args: infer Args) => unknown ? Args : never;
type ReadAnswer<Fn> = Fn extends (...args: never[]) => infer Answer ? Answer : never;

const pool = new ReadPool(
  new URL(
    import.meta.url.endsWith('.ts') ? '../../host/longReads/worker.ts' : './reads/worker.js',
    import.meta.url,
  ),
);

/**
 * Runs a read of `reads.ts` in a worker thread, as the user and branch of `ctx`, so that the till goes on selling.
 * The read sees one snapshot of everything committed so far and can't write. Its refusals arrive as `AppError`.
 */
export function longRead<Name extends keyof Reads>(
  ctx: ServiceContext,
  name: Name,
  ...args: ReadArguments<Read<Name>>
): Promise<ReadAnswer<Read<Name>>> {
  return pool.run(ctx, name, args) as Promise<ReadAnswer<Read<Name>>>;
}

/** Before the database is closed or replaced. */
export function stopLongReads(db: NodeSqliteDriver): Promise<void> {
  return pool.close(db);
}
