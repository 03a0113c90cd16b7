import { english } from '../../../shared/i18n/english.ts';
import { isThermal, paperOfHtml } from '../../../shared/printing/paper.ts';
import { resolveReceiptLayout } from '../../../shared/printing/receiptLayoutRules.ts';
import type { ReceiptSettings } from '../../../shared/settings/receipt.ts';
import { KeyedQueue } from '../../keyedQueue.ts';
import {
  type HostPrinter,
  type HostPrintRequest,
  type PrintOutcome,
  platform,
} from '../../platform/platform.ts';
import { receiptTrailerCommand } from './commands.ts';
import type { TargetError } from './jobs.ts';
import { formatPrinterAddress, parsePrinterAddress } from './reachability.ts';

export type TargetPrinter = HostPrinter & { is_active: number };

export type Printout = {
  html: string;
  title: string;
  copies: number;
  /** Given for a receipt: its resolution, and whether the drawer opens after it. */
  receipt?: ReceiptSettings;
  /** How a roll ends on a network printer. */
  cutting: Pick<ReceiptSettings, 'feed_lines' | 'cut_after_print'>;
};

type TargetOutcome = Pick<PrintOutcome, 'html' | 'printed'> & {
  status: 'sent' | 'skipped' | 'failed';
  error?: TargetError;
};

/** Each copy is a connection of its own. Another job between them would end up on their paper. */
const printerQueue = new KeyedQueue();

export async function sendToOne(
  printer: TargetPrinter | undefined,
  printout: Printout,
): Promise<TargetOutcome> {
  if (!printer) return failed('no_printer', english('errors.print_problem.printer_gone'));
  if (printer.is_active !== 1) {
    const message = english('errors.print_problem.switched_off', { printer: printer.name });
    return { status: 'skipped', error: { code: 'printer_inactive', message } };
  }
  try {
    return await printerQueue.run(queueKey(printer), () => printOn(printer, printout));
  } catch (error) {
    platform().log.error(`Printing to ${printer.name} failed`, error);
    const message = error instanceof Error && error.message;
    return failed('print_failed', message || english('errors.print_problem.not_accepted'));
  }
}

/** Two profiles can name one printer. */
function queueKey({ connection, address, device_id }: HostPrinter): string {
  const network = connection === 'network' && parsePrinterAddress(address);
  if (network) return formatPrinterAddress(network).toLowerCase();
  return JSON.stringify([device_id ?? platform().deviceId(), connection === 'preview', address]);
}

async function printOn(profile: TargetPrinter, printout: Printout): Promise<TargetOutcome> {
  const host = platform();
  const { html, title, copies, receipt } = printout;
  if (profile.connection === 'network' && host.supports('print')) {
    const { ok, code, message } = await host.probePrinter(profile);
    if (!ok) return failed(code, message);
  }
  const dpi = receipt?.layout ? resolveReceiptLayout(receipt).dpi : undefined;
  const outcome = await host.print({
    html,
    profile,
    copies,
    title,
    dpi,
    ending: endingOf(profile, printout),
  });
  const { ok, unconfirmed, message, printed } = outcome;
  if (!ok) return { ...failed(unconfirmed ? 'unconfirmed' : 'rejected', message), printed };
  if (opensDrawer(printout) && profile.connection !== 'network') {
    // The document is on paper by now, so a failure here must not invite a retry that prints it again.
    const opened = await host.openCashDrawer(profile);
    if (!opened.ok) host.log.warn(`The drawer pulse did not reach ${profile.name}: ${opened.message}`);
  }
  return { status: 'sent', html: outcome.html };
}

const opensDrawer = ({ receipt }: Printout) =>
  !!receipt?.open_drawer_after_print && isThermal(receipt.paper_width);

/**
 * Feeds and cuts after each copy, and opens the drawer once. It travels with them: another computer's printout would come
 * before it, on the same piece of paper. An attached printer's driver ends the page itself.
 */
function endingOf({ connection }: HostPrinter, printout: Printout): HostPrintRequest['ending'] {
  const { html, cutting } = printout;
  if (connection !== 'network' || !paperOfHtml(html)?.thermal) return undefined;
  const { feed_lines, cut_after_print: cut } = cutting;
  return (isLastCopy) =>
    receiptTrailerCommand({ feed_lines, cut, open_drawer: isLastCopy && opensDrawer(printout) });
}

function failed(code: string, message: string): TargetOutcome {
  return { status: 'failed', error: { code, message } };
}
