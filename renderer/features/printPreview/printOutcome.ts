/*
 * Turns the end of a print request into a toast. printOutcome() handles a job that came back with
 * a result for each printer, printFailure() a request that threw. Both only build the message;
 * showing it is left to the caller.
 */
import type { PrintJobTarget } from '../../../main/services/printing/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { errorCode, errorMessage } from '../../core/refusals.ts';
import type { ToastMessage } from '../../kit/index.ts';

/** What a request to print that failed is told as. Where a linked till lost the answer, the main till has printed. */
export function printFailure({ t }: Pick<Translator, 't'>, title: string, failure: unknown): ToastMessage {
  // Only the title changes for a lost answer. The text of the error itself stays as the body.
  const isLost = errorCode(failure) === 'lan_unreachable';
  const body = errorMessage(failure);
  return { title: isLost ? t('reports.preview.may_be_printed') : title, body, level: 'error' };
}

type TargetOutcome = Pick<PrintJobTarget, 'printer_name' | 'status' | 'error_code' | 'error_message'>;

/** How the printing went, in one message that names every printer with trouble. */
export function printOutcome(
  translator: Pick<Translator, 't' | 'tk' | 'list'>,
  { targets, unprinted = [] }: { targets: readonly TargetOutcome[]; unprinted?: readonly string[] },
): ToastMessage {
  const { t, list } = translator;
  // A printer without items neither succeeded nor failed: it gets a line of its own but has no
  // influence on the level.
  const empty = targets.filter(({ error_code }) => error_code === 'no_items');
  const tried = targets.filter((target) => !empty.includes(target));
  const failed = tried.filter(({ status }) => status !== 'sent');
  const lines = [
    ...failed.map(({ printer_name, error_message }) =>
      t('reports.preview.printer_failed', {
        printer: sayAgain(translator, printer_name),
        error: error_message ? sayAgain(translator, error_message) : t('reports.preview.failed'),
      }),
    ),
    ...empty.map(({ printer_name }) =>
      t('reports.preview.printer_empty', { printer: sayAgain(translator, printer_name) }),
    ),
    ...(unprinted.length > 0 ? [t('reports.preview.on_no_printer', { items: list(unprinted) })] : []),
  ];
  // Items that no printer took spoil the success even if no printer failed. One printer that sent
  // and one unprinted item give info. If all printers were without items and something is
  // unprinted, failed and tried are both 0, which makes it an error.
  const isComplete = failed.length === 0 && unprinted.length === 0;
  return {
    title: t(isComplete ? 'reports.preview.sent' : 'reports.preview.some_failed'),
    body: lines.length > 0 ? lines.join('\n') : undefined,
    level: isComplete ? 'success' : failed.length === tried.length ? 'error' : 'info',
  };
}
