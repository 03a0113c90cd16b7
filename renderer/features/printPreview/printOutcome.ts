import type { PrintJobTarget } from '../../../main/services/printing/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { ToastMessage } from '../../kit/index.ts';

type TargetOutcome = Pick<PrintJobTarget, 'printer_name' | 'status' | 'error_code' | 'error_message'>;

/** How the printing went, in one message that names every printer with trouble. */
export function printOutcome(
  translator: Pick<Translator, 't' | 'tk' | 'list'>,
  { targets }: { targets: readonly TargetOutcome[] },
): ToastMessage {
  const { t } = translator;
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
  ];
  return {
    title: t(failed.length > 0 ? 'reports.preview.some_failed' : 'reports.preview.sent'),
    body: lines.length > 0 ? lines.join('\n') : undefined,
    level: failed.length === 0 ? 'success' : failed.length === tried.length ? 'error' : 'info',
  };
}
