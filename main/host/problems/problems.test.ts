import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { setPlatform } from '../../platform/platform.ts';
import { createTestPlatform } from '../../testing/platform.ts';
import type { Question } from '../shell/dialogs.ts';
import { reportNativeCrashes } from './capture.ts';
import type { ReportClient } from './crashReports.ts';
import { CrashReports } from './crashReports.ts';
import { createReportDialogs } from './dialogs.ts';
import { reportText, type SentReport } from './report.ts';

let folder: string;
let now: number;
let arrived: SentReport[];
let answer: () => Promise<{ reference: string }>;
let client: ReportClient | undefined;
let reports: CrashReports;

class Refusal extends Error {
  status: number;
  constructor(status: number) {
    super(`Server returned ${status}`);
    this.status = status;
  }
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'problems-'));
  setPlatform(
    createTestPlatform(folder, {
      saveFile: async ({ suggestedName }) => ({ path: suggestedName }),
      revealFile: async () => ({ ok: true }),
      openExternal: async () => {},
    }),
  );
  now = Date.parse('2026-03-01T14:05:09.000Z');
  arrived = [];
  answer = async () => ({ reference: 'S-1' });
  client = {
    sendCrashReport(report) {
      arrived.push(report);
      return answer();
    },
  };
  reports = new CrashReports({
    dir: join(folder, 'crash-reports'),
    logFile: join(folder, 'logs', 'main.log'),
    circumstances: () => ({
      app_version: '1.0.0',
      device_id: 'D',
      device_name: null,
      org_code: null,
      organization_name: 'Café Aurora',
      account_email: null,
      business_type: 'cafe',
    }),
    client: () => client,
    now: () => new Date(now),
  });
});

afterEach(() => rmSync(folder, { recursive: true, force: true }));

const record = (text: string) => reports.record('main', new Error(text))!;

it('keeps secrets out of everything that support reads', () => {
  writeFileSync(
    join(folder, 'logs', 'main.log'),
    'Authorization: Basic dXNlcjpwYXNz\n{"password":"my cat, Tom"}\n',
  );
  const report = reports.record('main', new Error('refused with token="a b c" by https://till:hush@host/'))!;
  const text = reportText(report);
  for (const secret of ['dXNlcjpwYXNz', 'my cat', 'a b c', 'hush']) expect(text).not.toContain(secret);
  expect(text).toContain('https://till:[redacted]@host/');
});

it('carries the last 64 KiB of the log from the start of a line', () => {
  writeFileSync(
    join(folder, 'logs', 'main.log'),
    Array.from({ length: 9000 }, (_, n) => `line ${n}`).join('\n'),
  );
  const { log_tail } = record('x');
  expect(log_tail.length).toBeLessThanOrEqual(64 * 1024);
  expect(log_tail).toMatch(/^line \d+\n/);
  expect(log_tail.endsWith('line 8999')).toBe(true);
});

it('takes the same problem within five minutes for the same report', () => {
  const first = record('again');
  now += 4 * 60_000;
  expect(record('again').id).toBe(first.id);
  now += 2 * 60_000;
  expect(record('again').id).not.toBe(first.id);
});

it('keeps the newest twenty', () => {
  for (let n = 0; n < 22; n++) {
    now += 1000;
    record(`problem ${n}`);
  }
  expect(reports.pending().map(({ summary }) => summary)).toEqual(
    Array.from({ length: 20 }, (_, n) => `problem ${21 - n}`),
  );
});

it.each([
  [
    'a circular thing',
    Object.assign(
      {},
      {
        get self(): unknown {
          return this;
        },
      },
    ),
  ],
  ['nothing', undefined],
  [
    'a thing that refuses to be read',
    new Proxy(
      {},
      {
        get() {
          throw new Error('no');
        },
      },
    ),
  ],
])('never throws, whatever went wrong: %s', (_, error) => {
  expect(() => reports.record('main', error)).not.toThrow();
});

it('never throws when the disk takes nothing', () => {
  writeFileSync(join(folder, 'crash-reports'), 'a file where the folder should be');
  expect(reports.record('main', new Error('x'))).toBeNull();
});

it('sends a report once, though a dialog and the outbox both take it up, and leaves its own fields out', async () => {
  const { id } = record('x');
  await Promise.all([reports.send(id), reports.sendPending({ all: true })]);
  expect(arrived).toHaveLength(1);
  expect(arrived[0]).not.toHaveProperty('id');
  expect(reports.pending()).toEqual([]);
  expect(reports.sent()).toMatchObject([{ id, sent_reference: 'S-1' }]);
});

it.each([
  ['no connection', 0, true],
  ['a busy service', 503, true],
  ['a refusal', 400, false],
])(
  'after %s the report waits, and goes by itself later only when that can help',
  async (_, status, retry) => {
    answer = () => Promise.reject(new Refusal(status));
    const { id } = record('x');
    expect(await reports.send(id)).toMatchObject({ ok: false, retry });
    expect(reports.awaitingConsent()).toHaveLength(retry ? 0 : 1);
    answer = async () => ({ reference: 'S-2' });
    expect(await reports.sendPending()).toBe(retry ? 1 : 0);
  },
);

it('tries only one report while the service is down', async () => {
  for (const text of ['a', 'b', 'c']) record(text);
  answer = () => Promise.reject(new Refusal(0));
  await reports.sendPending({ all: true });
  expect(arrived).toHaveLength(1);
});

it('an id from outside never leads out of the folder', async () => {
  const secret = join(folder, 'crash-reports', 'keep.json');
  mkdirSync(join(folder, 'crash-reports', 'pending'), { recursive: true });
  writeFileSync(secret, '{"occurred_at":""}');
  reports.discard('../keep');
  expect(await reports.send('../keep')).toMatchObject({ ok: false, retry: false });
  expect(readdirSync(join(folder, 'crash-reports'))).toContain('keep.json');
});

it('tells once of the dumps that a crash left', () => {
  const dumps = join(folder, 'browser', 'Crashpad', 'pending');
  mkdirSync(dumps, { recursive: true });
  writeFileSync(join(dumps, 'a.dmp'), '');
  reportNativeCrashes(reports, [join(folder, 'browser', 'Crashpad'), join(folder, 'not-there')]);
  writeFileSync(join(dumps, 'b.dmp'), '');
  for (let start = 0; start < 2; start++) {
    now += 600_000;
    reportNativeCrashes(reports, [join(folder, 'browser', 'Crashpad')]);
  }
  expect(reports.pending().map(({ summary }) => summary)).toEqual([
    'Zorvaline closed unexpectedly (1 crash dump: b.dmp)',
    'Zorvaline closed unexpectedly (1 crash dump: a.dmp)',
  ]);
});

function answering(label: string, checked = false) {
  const asked: Question[] = [];
  const dialogs = createReportDialogs(reports, {
    async ask(question) {
      asked.push(question);
      return { button: question.buttons.indexOf(label), checked };
    },
  });
  return { asked, dialogs };
}

it('“Don’t send” drops every waiting report, and “Not now” none', async () => {
  record('a');
  record('b');
  await answering('Not now').dialogs.offerReports('last-time');
  expect(reports.pending()).toHaveLength(2);
  await answering('Don’t send').dialogs.offerReports('last-time');
  expect(reports.pending()).toHaveLength(0);
  expect(arrived).toHaveLength(0);
});

it('once a shop sends automatically nobody is asked again', async () => {
  record('a');
  await answering('Not now', true).dialogs.offerReports('reopened');
  const { asked, dialogs } = answering('Not now');
  await dialogs.offerReports('reopened');
  expect(asked).toHaveLength(0);
  expect(arrived).toHaveLength(1);
});

it('offers mail when the report cannot be sent from here', async () => {
  client = undefined;
  record('a');
  const { asked, dialogs } = answering('Send report');
  await dialogs.offerReports('last-time');
  expect(asked.at(-1)).toMatchObject({ title: 'Report not sent', buttons: ['Email it instead', 'Close'] });
});
