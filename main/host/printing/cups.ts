import { setTimeout as wait } from 'node:timers/promises';

import { english } from '../../../shared/i18n/english.ts';
import { paperSpec } from '../../../shared/printing/paper.ts';
import { roundTo } from '../../../shared/rounding.ts';
import { runProgram } from '../shell/run.ts';
import { NOT_ACCEPTED } from './outcomes.ts';
import type { PageSize } from './pageSize.ts';
import type { RawOrder, Spooler } from './spooler.ts';

const SHEET = /\b(A\d|Letter|Legal)\b/;

/** How long a queue may take to find its printer. */
const ANSWER_MS = 8000;
/** What queues say of a printer that is off, and of one that they have given up. */
const AWAY = /unavailable|unreachable|not responding|become available|offline|disabled/i;

/** The print queues of Linux and macOS. */
export const cups: Spooler = {
  async list() {
    const [names, chosen] = await Promise.all([
      runProgram('lpstat', ['-e'], { timeout: 5000 }),
      runProgram('lpstat', ['-d'], { timeout: 5000 }),
    ]);
    const standard = /destination: (\S+)/.exec(chosen.output)?.[1];
    return names.output
      .split('\n')
      .filter((name) => name && names.status === 0)
      .map((name) => ({ name, displayName: name.replaceAll('_', ' '), isDefault: name === standard }));
  },

  async printPdf(order) {
    const papers = typeof order.pageSize === 'string' && (await papersOf(order.printer));
    if (papers && !SHEET.test(papers)) {
      const printer = (await nameOf(order.printer)) ?? '';
      throw new Error(english('errors.print_problem.paper_too_narrow', { printer }));
    }
    await lp(order, [
      // Without it the queue's own paper applies, and cuts a long receipt short.
      ...(order.pageSize ? [`media=${mediaName(order.pageSize)}`] : []),
      ...(order.dpi ? [`printer-resolution=${order.dpi}dpi`] : []),
      'print-scaling=none',
    ]);
  },

  async printRaw(order) {
    const printer = await nameOf(order.printer);
    if (printer && (await cups.sheets(printer))) {
      throw new Error(english('errors.print_problem.no_drawer', { printer }));
    }
    await lp(order, ['raw']);
  },

  /** By the paper that its driver starts with. A queue without a driver doesn't tell, and is a receipt printer's. */
  async sheets(printer) {
    const paper = /\*(A\d|Letter|Legal)\b/.exec(await papersOf(printer))?.[1];
    if (!paper) return null;
    return paperSpec(paper === 'A5' ? 'a5' : paper.startsWith('A') ? 'a4' : 'letter');
  },

  async isAway(chosen) {
    const printer = await nameOf(chosen);
    if (!printer) return false;
    for (const until = Date.now() + ANSWER_MS; Date.now() < until; await wait(250)) {
      const [waiting, state] = await Promise.all([
        runProgram('lpstat', ['-o', printer], { timeout: 5000 }),
        runProgram('lpstat', ['-p', printer], { timeout: 5000 }),
      ]);
      if (!waiting.output) return false;
      if (AWAY.test(state.output.replaceAll(printer, ''))) return true;
    }
    return false;
  },
};

/** The papers that its driver knows, with a star at the one that it starts with. */
async function papersOf(printer: string | null): Promise<string> {
  const { output } = await runProgram('lpoptions', [...(printer ? ['-p', printer] : []), '-l'], {
    timeout: 5000,
  });
  return /^PageSize\b.*/m.exec(output)?.[0] ?? '';
}

async function nameOf(printer: string | null): Promise<string | undefined> {
  return printer || (await cups.list()).find(({ isDefault }) => isDefault)?.name;
}

function mediaName(size: PageSize): string {
  if (typeof size === 'string') return size;
  return `Custom.${roundTo(size.width / 1000, 2)}x${roundTo(size.height / 1000, 2)}mm`;
}

async function lp({ printer, title, bytes }: RawOrder, options: readonly string[]): Promise<void> {
  const { status, problem } = await runProgram(
    'lp',
    [...(printer ? ['-d', printer] : []), '-t', title, ...options.flatMap((option) => ['-o', option]), '-'],
    { timeout: 30_000, input: bytes },
  );
  if (status === 0) return;
  if (problem.includes('ENOENT')) throw new Error(english('errors.print_problem.no_cups'));
  if (/no default destination/i.test(problem))
    throw new Error(english('errors.print_problem.no_default_printer'));
  // Without a status it ran out of time.
  throw new Error((status !== undefined && problem.replace(/^lp: (Error - )?/, '')) || NOT_ACCEPTED);
}
