/** The child process of the Windows spooler: it takes a request as its argument and replies on stdout. */

import { readFileSync } from 'node:fs';

import { errorsWindowsPrinting } from '../../../../shared/locales/en/errors/windowsPrinting.ts';
import type { SystemPrinter } from '../../../platform/records.ts';
import type { PdfOrder, RawOrder } from '../spooler.ts';
import { defaultPrinter, isAway, listPrinterNames, printPages, printRaw, takesSheets } from './winspool.ts';

/**
 * A job's bytes wait in `file`, because the request itself travels as JSON in a command-line
 * argument.
 */
export type SpoolerRequest =
  | { action: 'list' }
  | { action: 'isAway'; printer: string | null }
  | ({ action: 'raw'; file: string } & Omit<RawOrder, 'bytes'>)
  | ({ action: 'pdf'; file: string } & Omit<PdfOrder, 'bytes'>);

/**
 * `ok` has to stay the first key: the parent skips any line that doesn't start with `{"ok":`.
 */
export type SpoolerReply = { ok: boolean; problem?: string; printers?: SystemPrinter[]; isAway?: boolean };

async function answer(request: SpoolerRequest): Promise<SpoolerReply> {
  if (request.action === 'list') {
    const standard = defaultPrinter();
    const printers = listPrinterNames().map((name) => ({
      name,
      displayName: name,
      isDefault: name === standard,
    }));
    return { ok: true, printers };
  }
  const printer = request.printer ?? defaultPrinter();
  if (!printer) throw new Error(errorsWindowsPrinting['errors.print_problem.no_default_printer']);
  if (request.action === 'isAway') return { ok: true, isAway: isAway(printer) };
  const bytes = readFileSync(request.file);
  if (request.action === 'raw') {
    // Judged by the driver's paper width: 210 mm is over the limit of 120 and refused, 72 mm goes
    // through.
    if (takesSheets(printer)) {
      const problem = errorsWindowsPrinting['errors.print_problem.no_drawer'];
      // A function, because a plain replacement string would give `$&` in a printer's name a
      // special meaning.
      throw new Error(problem.replace('{printer}', () => printer));
    }
    printRaw(printer, request.title, bytes);
  } else {
    // Loaded only now: the drawer should not wait for it.
    const { renderPages } = await import('./pdfPages.ts');
    // The resolution is known only once the device is open, so drawing is passed as a callback.
    await printPages({ ...request, printer }, (dpi) => renderPages(bytes, dpi));
  }
  return { ok: true };
}

const reply = await answer(JSON.parse(process.argv[2] ?? '')).catch(
  (error: Error): SpoolerReply => ({ ok: false, problem: error.message }),
);
// The leading line break ends whatever a driver left unfinished on stdout, so the reply starts its
// own line.
process.stdout.write(`\n${JSON.stringify(reply)}\n`);
