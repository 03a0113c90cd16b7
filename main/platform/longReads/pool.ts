import { Worker } from 'node:worker_threads';

import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { type ReadReply, type ReadRequest, unwrapReply } from './messages.ts';

/** Enough that a searched list doesn't wait behind a report. */
const MAX_WORKERS = 3;
/** A worker with nothing to do gives its memory back, some 50 MB. Starting one takes a tenth of a second. */
const IDLE_TIMEOUT = 30_000;

type Task = { db: NodeSqliteDriver; request: ReadRequest; settle(reply: ReadReply): void };
type Thread = { worker: Worker; task: Task | null; idleTimer?: NodeJS.Timeout };

const closedError = () => new Error('The database was closed before the read was done');

/** Worker threads that run one read at a time each. They start on demand, and one that dies is replaced. */
export class ReadPool {
  #workerFile: URL;
  #threads = new Set<Thread>();
  #queue: Task[] = [];
  #closed = new WeakSet<NodeSqliteDriver>();

  constructor(workerFile: URL) {
    this.#workerFile = workerFile;
  }

  async run(ctx: ServiceContext, name: string, args: unknown[]): Promise<unknown> {
    const { db, user, branchId, deviceId, origin } = ctx;
    if (db.inTransaction()) throw new Error(`The read "${name}" would not see the open transaction`);
    if (this.#closed.has(db)) throw closedError();
    const request = { name, args, databasePath: db.path, asker: { user, branchId, deviceId, origin } };
    const reply = await new Promise<ReadReply>((settle) => {
      this.#queue.push({ db, request, settle });
      this.#startQueued();
    });
    return unwrapReply(reply);
  }

  /** Fails the reads of this database, now and from now on. Resolves once no worker has it open. */
  async close(db: NodeSqliteDriver): Promise<void> {
    this.#closed.add(db);
    for (const task of this.#queue) if (task.db === db) task.settle({ error: closedError() });
    this.#queue = this.#queue.filter((task) => task.db !== db);
    const reading = [...this.#threads].filter(({ task }) => task?.db === db);
    await Promise.all(reading.map((thread) => this.#end(thread, closedError())));
  }

  #startQueued(): void {
    while (this.#queue.length > 0) {
      const idle = [...this.#threads].find(({ task }) => !task);
      if (!idle && this.#threads.size >= MAX_WORKERS) return;
      const thread = idle ?? this.#spawn();
      clearTimeout(thread.idleTimer);
      thread.worker.ref();
      thread.task = this.#queue.shift()!;
      try {
        thread.worker.postMessage(thread.task.request);
      } catch (error) {
        // An argument that can't be copied, such as a function.
        this.#finish(thread, { error });
      }
    }
  }

  #spawn(): Thread {
    // Other options of this process (a test runner's loader, a debugger port) are not for the worker.
    const execArgv = process.execArgv.filter((option) => option === '--enable-source-maps');
    const thread: Thread = { worker: new Worker(this.#workerFile, { execArgv }), task: null };
    thread.worker.on('message', (reply: ReadReply) => {
      this.#finish(thread, reply);
      this.#startQueued();
    });
    thread.worker.on('error', (error) => this.#end(thread, error));
    thread.worker.on('exit', (code) => this.#end(thread, new Error(`The read's worker exited (${code})`)));
    this.#threads.add(thread);
    return thread;
  }

  #finish(thread: Thread, reply: ReadReply): void {
    if (!thread.task) return;
    thread.task.settle(reply);
    thread.task = null;
    thread.worker.unref();
    thread.idleTimer = setTimeout(() => this.#end(thread), IDLE_TIMEOUT).unref();
  }

  /** A worker in the middle of an SQL statement ends when that statement does. */
  async #end(thread: Thread, error?: unknown): Promise<void> {
    if (!this.#threads.delete(thread)) return;
    clearTimeout(thread.idleTimer);
    thread.task?.settle({ error });
    thread.task = null;
    this.#startQueued();
    await thread.worker.terminate();
  }
}
