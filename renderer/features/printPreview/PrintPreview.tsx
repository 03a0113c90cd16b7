/*
 * Shows a modal with the finished document beside the printers it can go to, and submits the print
 * job. While it is open, one query plans the printers for the job type and station and another
 * lists the known ones; from these come the further printers and the default ticks for a sheet.
 * What the person changed lies over those defaults, and the same merged record feeds both the list
 * on screen and the submitted targets. After a job that missed some printers the window stays open
 * with just those ticked, so the next press is a retry.
 */
import { Printer } from 'lucide-react';
import { type ReactNode, useState } from 'react';

import type { PrintJobRecord } from '../../../main/services/printing/records.ts';
import { BROWSER_PRINTER } from '../../../shared/printing/documentPaper.ts';
import { call } from '../../core/calls.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Modal, Spinner, useResetOnChange, useToast } from '../../kit/index.ts';
import { DocumentFrame } from './DocumentFrame.tsx';
import {
  onlyMissed,
  otherPrinters,
  PrinterList,
  type Selections,
  selectedTargets,
  sheetPrinterSelections,
} from './PrinterList.tsx';
import { printFailure, printOutcome } from './printOutcome.ts';
import { usePassOn } from './usePassOn.tsx';
import type { PrintPreviewRequest } from './usePrintPreview.ts';
import './printPreview.css';

export type PrintPreviewProps = PrintPreviewRequest & {
  open: boolean;
  onClose: () => void;
  /**
   * Called once at least one printer took the document, even if others missed it. A retry that
   * reaches another printer calls it again.
   */
  onPrinted?: (job: PrintJobRecord) => void;
  /** Further buttons of the screen that prints. */
  extraActions?: ReactNode;
  printLabel?: string;
  /** For a job type that is routed to a roll, but whose document may be a sheet. */
  preferSheetPrinter?: boolean;
};

/** Shows a document as it will be printed, with the printers that will get it. */
export function PrintPreview(props: PrintPreviewProps) {
  const { open, onClose, jobType, station, html, title, reference, source, sourceId } = props;
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  // Empty means that the plan and the sheet choice apply unchanged. The first change stores the
  // whole merged record, so the sheet choice of that moment is kept with it.
  const [changed, setSelections] = useState<Selections>({});
  const [busy, setBusy] = useState(false);
  const passOn = usePassOn(props);
  const inBrowser = appKind() !== 'desktop';
  // Identifies what is on screen. When it changes, as on closing and reopening, the ticks are
  // cleared, and the list, which has it as its key, is mounted afresh and folded again.
  const shown = `${open} ${jobType} ${station} ${reference}`;
  useResetOnChange(shown, () => setSelections({}));

  const plan = useQuery(
    'printing.plan',
    { job_type: jobType, station, station_id: props.stationId },
    { enabled: open },
  );
  const printers = useQuery('printing.printers', {}, { enabled: open });
  const others = otherPrinters(translator, plan.data, printers.data);
  const sheets = sheetPrinterSelections(html, plan.data, printers.data, props.preferSheetPrinter);
  const selections = { ...sheets, ...changed };
  // Whether a print could reach anything at all. Cleared ticks of planned printers are not looked
  // at here: the button stays enabled then, and print() decides what happens.
  const somewhere =
    inBrowser ||
    plan.data?.targets.some(({ available }) => available) ||
    others.some(({ key }) => selections[key]?.chosen);

  async function print() {
    if (!plan.data || !html) return;
    const targets = selectedTargets(plan.data.targets, others, selections);
    // In a browser no printer has to be ticked: an empty list becomes one copy for
    // BROWSER_PRINTER. On the desktop it ends in the message below.
    if (targets.length === 0 && inBrowser) targets.push({ system_printer: BROWSER_PRINTER, copies: 1 });
    if (targets.length === 0) {
      toast.push({ title: t('reports.preview.choose_printer'), level: 'error' });
      return;
    }
    setBusy(true);
    try {
      const job = await call('printing.submit', {
        job_type: jobType,
        station,
        reference,
        title,
        html,
        source,
        source_id: sourceId,
        targets,
      });
      toast.push(printOutcome(translator, job));
      const isOnPaper = job.targets.some(({ status }) => status === 'sent');
      if (isOnPaper) props.onPrinted?.(job);
      // It stays for another try, or another printer: most people can't get at the log's "Retry".
      if (job.job.status !== 'sent') return setSelections(onlyMissed(job, plan.data, others));
      // Where the job counts as sent but none of its targets does, the window stays open with the
      // ticks as they are.
      if (!isOnPaper) return;
      setSelections({});
      onClose();
    } catch (failure) {
      toast.push(printFailure(translator, t('reports.preview.could_not_print'), failure));
    } finally {
      setBusy(false);
    }
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      title={title}
      description={t('reports.preview.description')}
      footer={
        <>
          {passOn.buttons}
          {props.extraActions}
          <Button onClick={onClose}>{t('common.actions.cancel')}</Button>
          <Button
            variant="primary"
            icon={Printer}
            loading={busy}
            disabled={!html || !plan.data || !somewhere}
            onClick={print}
          >
            {props.printLabel ?? t('reports.preview.print')}
          </Button>
        </>
      }
    >
      {passOn.emailRow}
      <div className="print-preview">
        {html ? (
          <DocumentFrame html={html} title={t('reports.preview.frame', { title })} />
        ) : (
          <div className="print-preview-waiting">
            <Spinner label={t('reports.preview.preparing')} />
          </div>
        )}
        <PrinterList
          key={shown}
          html={html}
          plan={plan.data}
          error={plan.error}
          loading={plan.loading && !plan.data}
          others={others}
          selections={selections}
          onChange={(key, selection) => setSelections({ ...selections, [key]: selection })}
        />
      </div>
    </Modal>
  );
}
