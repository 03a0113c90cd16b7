/*
 * Offers the payslips of a run, or of one person in it, for printing or as a saved PDF.
 */
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { usePrintDocument } from '../../../features/atelier/index.ts';
import { useAttempt, useSavedFile } from '../../../kit/index.ts';

/** Without `user_id`, every payslip of the run. */
type Payslips = { run_id: number; user_id?: number };

/** Prints payslips or saves them as a PDF. Draw `dialog`. */
export function usePayslips() {
  const { t } = useT();
  const { print, dialog } = usePrintDocument();
  const { attempt, busy } = useAttempt();
  const reportSaved = useSavedFile();
  return {
    dialog,
    saving: busy,
    // The HTML is fetched inside the callback, so print decides when to ask for it. The source is
    // the run even when the slip is one person's.
    print: (payslips: Payslips, title: string, reference: string) =>
      print(
        { jobType: 'report', title, reference, source: 'payroll_run', sourceId: payslips.run_id },
        async () => (await call('payroll.slip', payslips)).html,
      ),
    // Only this path sets saving; printing has no part in it.
    savePdf: (payslips: Payslips) =>
      attempt(
        async () =>
          reportSaved(await call('payroll.slipPdf', payslips), { title: t('hr.payroll.pdf_saved') }),
        {
          failed: t('common.toast.could_not_save'),
        },
      ),
  };
}
