import type { KitchenDocument } from '../../../main/services/restaurant/records.ts';
import { english } from '../../../shared/i18n/english.ts';
import { call } from '../../core/calls.ts';
import { currentT } from '../../core/language.ts';
import type { ToastMessage } from '../../kit/index.ts';
import { printFailure, printOutcome, selectedTargets } from '../printPreview/index.ts';

/**
 * Prints a kitchen slip without a preview, for a waiter who has already turned to the guests. A kitchen without a real
 * printer works from its screen. Answers what went wrong, and whether any dish is on no paper at all.
 */
export async function printSlip(
  slip: KitchenDocument,
): Promise<{ trouble: ToastMessage; lost: boolean } | undefined> {
  const translator = currentT();
  const { ticket_id, ticket_no: reference, station, station_id, html } = slip;
  try {
    const plan = await call('printing.plan', { job_type: 'kitchen', station, station_id });
    const printers = plan.targets.filter(({ connection }) => connection !== 'preview');
    if (printers.length === 0) return undefined;
    const available = selectedTargets(printers, [], {});
    const targets =
      available.length > 0
        ? available
        : printers.map(({ printer_profile_id, copies }) => ({ printer_profile_id, copies }));
    const title = english('restaurant.kds.ticket_title', { ticket_no: reference });
    const document = { title, reference, html, source: 'kitchen_ticket', source_id: ticket_id || null };
    const job = await call('printing.submit', { job_type: 'kitchen', station, ...document, targets });
    if (job.job.status === 'sent' && !job.unprinted) return undefined;
    // Printers that share a station by categories each tell other cooks.
    const hasAll = (id: number | null) =>
      printers.some((printer) => printer.printer_profile_id === id && printer.categories.length === 0);
    const lost = !job.targets.some(
      ({ status, printer_profile_id }) =>
        status === 'sent' && (job.job.status === 'sent' || hasAll(printer_profile_id)),
    );
    return { trouble: printOutcome(translator, job), lost };
  } catch (failure) {
    const title = translator.t('restaurant.kds.print_failed');
    return { trouble: printFailure(translator, title, failure), lost: true };
  }
}
