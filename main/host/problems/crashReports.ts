import { randomUUID } from 'node:crypto';
import {
  closeSync,
  fstatSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  rmSync,
} from 'node:fs';
import { arch, release, type } from 'node:os';
import { join } from 'node:path';
import { writeFileAtomic } from '../../files.ts';
import { Loop } from '../../platform/loops.ts';
import { platform } from '../../platform/platform.ts';
import { redact } from '../../platform/redact.ts';
import type { ApiClient } from '../../services/cloud/apiClient.ts';
import { type Circumstances, type ProblemKind, type ProblemReport, summarise } from './report.ts';

const LOG_TAIL_BYTES = 64 * 1024;
const MAX_PENDING = 20;
const MAX_SENT = 20;
/** The same problem again within this time is the same report. */
const REPEAT_MS = 5 * 60_000;

export type ReportClient = Pick<ApiClient, 'sendCrashReport'>;

type Folder = 'pending' | 'sent';

export type ReportSendResult =
  { ok: true; reference: string | null } | { ok: false; error: string; retry: boolean };

export interface CrashReportOptions {
  /** Holds the reports, each a small file of its own that outlives a crash. */
  dir: string;
  logFile: string;
  circumstances(): Circumstances;
  client(): ReportClient | undefined;
  now?(): Date;
}

/** What went wrong on this computer, kept until support has it. */
export class CrashReports {
  #options: CrashReportOptions;
  #sending = new Map<string, Promise<ReportSendResult>>();
  #outbox = new Loop('Sending problem reports', () => this.sendPending({ all: this.sendsAutomatically() }));

  constructor(options: CrashReportOptions) {
    this.#options = options;
  }

  /** Never throws: noting a failure must not cause another. */
  record(kind: ProblemKind, error: unknown, note?: string): ProblemReport | null {
    try {
      const found = summarise(error);
      const summary = redact(found.summary);
      const now = this.#now();
      const same = this.pending().find(
        (report) =>
          report.kind === kind &&
          report.summary === summary &&
          now.getTime() - Date.parse(report.occurred_at) < REPEAT_MS,
      );
      if (same) return same;
      const report: ProblemReport = {
        id: randomUUID(),
        kind,
        summary,
        detail: redact(found.detail),
        occurred_at: now.toISOString(),
        os: `${type()} ${release()} ${arch()}`,
        ...this.#options.circumstances(),
        note: note?.trim() || null,
        contact_email: null,
        log_tail: this.#logTail(),
      };
      this.#write('pending', report);
      this.#trim('pending', MAX_PENDING);
      platform().log.info(`Problem report ${report.id} recorded (${kind}): ${summary}`);
      return report;
    } catch {
      return null;
    }
  }

  /** Newest first. */
  pending(): ProblemReport[] {
    return this.#read('pending');
  }

  sent(): ProblemReport[] {
    return this.#read('sent');
  }

  awaitingConsent(): ProblemReport[] {
    return this.pending().filter(({ approved }) => !approved);
  }

  discard(id: string): void {
    rmSync(this.#file('pending', id), { force: true });
  }

  /** A dialog and the outbox may take up the same report; it still leaves once. */
  send(id: string): Promise<ReportSendResult> {
    const running = this.#sending.get(id);
    if (running) return running;
    const sending = this.#send(id).finally(() => this.#sending.delete(id));
    this.#sending.set(id, sending);
    return sending;
  }

  /** Oldest first, until the service can't be reached. Answers how many arrived. */
  async sendPending({ all = false } = {}): Promise<number> {
    let arrived = 0;
    for (const report of this.pending().reverse()) {
      if (!all && !report.approved) continue;
      const result = await this.send(report.id);
      if (result.ok) arrived++;
      else if (result.retry) break;
    }
    return arrived;
  }

  startOutbox(): void {
    this.#outbox.start({ first: 30_000, every: 30 * 60_000 });
  }

  stopOutbox(): void {
    this.#outbox.stop();
  }

  sendsAutomatically(): boolean {
    try {
      return JSON.parse(readFileSync(this.#preferences(), 'utf8')).auto_send === true;
    } catch {
      return false;
    }
  }

  setSendsAutomatically(on: boolean): void {
    try {
      mkdirSync(this.#options.dir, { recursive: true });
      writeFileAtomic(this.#preferences(), JSON.stringify({ auto_send: on }));
    } catch (error) {
      platform().log.warn('The report preference could not be saved', error);
    }
  }

  async #send(id: string): Promise<ReportSendResult> {
    const report = this.#readOne(this.#file('pending', id));
    if (!report) return { ok: false, error: 'That report is no longer here.', retry: false };
    const client = this.#options.client();
    if (!client) {
      return { ok: false, error: 'No Zorvaline server is set up on this computer.', retry: false };
    }
    const { id: _, approved, sent_reference, sent_at, ...content } = report;
    let reference: string | null;
    try {
      reference = (await client.sendCrashReport(content)).reference ?? null;
    } catch (error) {
      const retry = isPassing(error);
      if (retry) this.#keep('pending', { ...report, approved: true });
      return { ok: false, error: error instanceof Error ? error.message : String(error), retry };
    }
    // Gone from the waiting ones first: support would rather miss the copy here than receive the report twice.
    this.discard(id);
    this.#keep('sent', { ...report, sent_reference: reference, sent_at: this.#now().toISOString() });
    this.#trim('sent', MAX_SENT);
    return { ok: true, reference };
  }

  /** The end of the log from the start of a line. */
  #logTail(): string {
    let log: number | undefined;
    try {
      log = openSync(this.#options.logFile, 'r');
      const start = Math.max(0, fstatSync(log).size - LOG_TAIL_BYTES);
      const bytes = Buffer.alloc(LOG_TAIL_BYTES);
      const tail = bytes.subarray(0, readSync(log, bytes, 0, LOG_TAIL_BYTES, start));
      return redact(tail.subarray(start > 0 ? tail.indexOf('\n') + 1 : 0).toString('utf8'));
    } catch {
      return '';
    } finally {
      if (log !== undefined) closeSync(log);
    }
  }

  #read(folder: Folder): ProblemReport[] {
    let names: string[];
    try {
      names = readdirSync(join(this.#options.dir, folder));
    } catch {
      return [];
    }
    return names
      .filter((name) => name.endsWith('.json'))
      .map((name) => this.#readOne(join(this.#options.dir, folder, name)))
      .filter((report) => report !== undefined)
      .sort((a, b) => (a.occurred_at < b.occurred_at ? 1 : -1));
  }

  #readOne(file: string): ProblemReport | undefined {
    try {
      const report: ProblemReport | null = JSON.parse(readFileSync(file, 'utf8'));
      return report && typeof report.occurred_at === 'string' ? report : undefined;
    } catch {
      return undefined;
    }
  }

  #write(folder: Folder, report: ProblemReport): void {
    mkdirSync(join(this.#options.dir, folder), { recursive: true });
    writeFileAtomic(this.#file(folder, report.id), JSON.stringify(report, null, 2));
  }

  /** What became of a report doesn't hang on whether this computer could note it. */
  #keep(folder: Folder, report: ProblemReport): void {
    try {
      this.#write(folder, report);
    } catch (error) {
      platform().log.warn('A problem report could not be kept', error);
    }
  }

  #trim(folder: Folder, count: number): void {
    for (const { id } of this.#read(folder).slice(count)) rmSync(this.#file(folder, id), { force: true });
  }

  #file(folder: Folder, id: string): string {
    return join(this.#options.dir, folder, `${id.replace(/[^a-z0-9-]/gi, '')}.json`);
  }

  #preferences(): string {
    return join(this.#options.dir, 'preferences.json');
  }

  #now(): Date {
    return this.#options.now?.() ?? new Date();
  }
}

/** Everything but a refusal: no connection, too many calls, trouble on the other side. */
function isPassing(error: unknown): boolean {
  const status = error instanceof Error && 'status' in error ? Number(error.status) : 0;
  return status === 0 || status === 429 || status >= 500;
}
