import type { ServiceContext } from '../../context.ts';
import { after, serve } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { savePdf, sharePdf } from '../documents/pdf.ts';
import { slipToPrint } from '../restaurant/kitchen/slips.ts';
import { getSettings } from '../settings/settings.ts';
import { dispatchPrintJob, retryPrintJob } from './dispatcher.ts';
import { itemFilterFor } from './itemFilters.ts';
import { getJob, type JobDescription, listJobs } from './jobs.ts';
import { alignmentTest, testConnection, testDrawer, testPrint } from './printerChecks.ts';
import { listPrinters, printerChoices } from './printers.ts';
import { deleteRoute, planFor, routing, saveRoute } from './routes.ts';

const manage = { permission: 'settings.manage' } as const;
/** Whoever may open a document may print it, and which that is was asked when it was made. */
const print = {};

export function registerPrintingHandlers(): void {
  serve('printing.routes', manage, (ctx) => ({ ...routing(ctx), printers: listPrinters(ctx) }));
  serve('printing.saveRoute', manage, after(saveRoute, routing));
  serve('printing.deleteRoute', manage, after(deleteRoute, routing));

  serve('printing.plan', print, planFor);
  serve('printing.printers', print, async (ctx) => ({
    profiles: printerChoices(ctx),
    system: await platform()
      .listSystemPrinters()
      .catch(() => []),
  }));
  serve('printing.submit', print, async (ctx, request) => {
    const record = await dispatchPrintJob(ctx, {
      ...request,
      ...kitchenSlip(ctx, request),
      receipt: request.job_type === 'receipt' ? getSettings(ctx.db).receipt : undefined,
      itemFilter: itemFilterFor(ctx, request.source, request.source_id),
    });
    if (request.source === 'kitchen_ticket') announcePrinting();
    return record;
  });

  serve('printing.jobs', manage, listJobs);
  serve('printing.retryJob', { ...manage, once: true }, async (ctx, { id }) => {
    const { job } = getJob(ctx, id);
    const itemFilter = itemFilterFor(ctx, job.source, job.source_id);
    const record = await retryPrintJob(ctx, id, { ...kitchenSlip(ctx, job), itemFilter });
    audit(ctx, 'printing.job_retried', 'print_job', id, undefined, { status: record.job.status });
    announcePrinting();
    return record;
  });

  serve('printing.testConnection', manage, testConnection);
  serve('printing.alignmentTest', manage, alignmentTest);
  serve('settings.testPrint', { permission: 'receipt.configure' }, testPrint);
  serve('settings.testDrawer', manage, testDrawer);

  serve('documents.pdf', {}, (_ctx, document) => savePdf(document));
  serve('documents.share', {}, (_ctx, document) => sharePdf(document));
}

/** Another window may still offer a kitchen slip to whoever sent it, as may a linked till that has lost the answer. */
function announcePrinting(): void {
  platform().broadcast('event.dataChanged', { channel: 'printing.submit' });
}

/** A kitchen slip is made again whenever it is printed: its order may have changed while it waited for a printer. */
function kitchenSlip(
  ctx: ServiceContext,
  { source, source_id }: Pick<JobDescription, 'source' | 'source_id'>,
) {
  return source === 'kitchen_ticket' && source_id ? { html: slipToPrint(ctx, source_id) } : undefined;
}
