import { parentPort } from 'node:worker_threads';

import type { ServiceContext } from '../../context.ts';
import { openDatabase } from '../../db/driver.ts';
import { failureReply, type ReadReply, type ReadRequest } from './messages.ts';

type Read = (ctx: ServiceContext, ...args: never[]) => unknown;

/** Makes this worker thread answer the pool's requests. */
export function serveReads(reads: Readonly<Record<string, () => Promise<Read>>>): void {
  const reply = (message: ReadReply) => parentPort!.postMessage(message);
  parentPort!.on('message', async (request: ReadRequest) => {
    try {
      reply({ answer: runRead(await reads[request.name]!(), request) });
    } catch (error) {
      reply(failureReply(error));
    }
  });
}

/**
 * Every read gets a connection of its own. That costs a few milliseconds, and in return no cache outlives a write
 * of the main thread and an idle worker holds no file that a restore wants to replace.
 */
function runRead(read: Read, { args, databasePath, asker }: ReadRequest): unknown {
  const db = openDatabase(databasePath, { readOnly: true });
  try {
    // A larger page cache makes no report quicker, and the process would keep its memory.
    db.exec('PRAGMA busy_timeout = 5000; PRAGMA temp_store = MEMORY');
    return db.snapshot(() => read({ ...asker, db }, ...(args as never[])));
  } finally {
    db.close();
  }
}
