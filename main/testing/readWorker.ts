// A worker for the tests of the read pool, with reads that misbehave.
import { msg } from '../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../context.ts';
import { AppError } from '../errors.ts';
import { serveReads } from '../platform/longReads/serveReads.ts';

const branchName = ({ db }: ServiceContext) => db.prepare('SELECT name FROM branches').get()!.name;

serveReads({
  cached: async () => (ctx) => ctx.db.remember('branch', () => branchName(ctx)),
  write: async () => (ctx) => ctx.db.exec(`UPDATE branches SET name = 'Changed'`),
  crash: async () => () => process.exit(3),
  refuse: async () => () => {
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'audit.view' }, 403);
  },
  /** Reads, counts itself in `gate[0]`, waits until `gate[1]` is set, and reads again. */
  twice: async () => (ctx, gate: Int32Array) => {
    const before = branchName(ctx);
    Atomics.add(gate, 0, 1);
    Atomics.wait(gate, 1, 0);
    return [before, ctx.db.transaction(() => branchName(ctx))];
  },
});
