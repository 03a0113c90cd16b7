/** Turns a finished HTML document into marks on paper. Nothing here throws: a failure is an answer. */

import { english } from '../../../shared/i18n/english.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { clampCopies } from '../../../shared/printing/jobTypes.ts';
import {
  dpiOfHtml,
  isThermal,
  labelPageOfHtml,
  paperForPrinter,
  paperOfHtml,
  paperSpec,
} from '../../../shared/printing/paper.ts';
import { placeOnRoll } from '../../../shared/printing/rollPlacement.ts';
import { clamp } from '../../../shared/rounding.ts';
import type {
  HostPrinter,
  HostPrintRequest,
  PlatformAdapter,
  PlatformLog,
  PrintOutcome,
} from '../../platform/platform.ts';
import { drawerKickCommand } from '../../services/printing/commands.ts';
import type { Shell } from '../shell/shell.ts';
import { cups } from './cups.ts';
import { printLabelsToNetwork } from './labels.ts';
import { probeNetworkPrinter, sendRaw } from './network.ts';
import { couldNotPrint, SENT } from './outcomes.ts';
import { renderPdf } from './pageSize.ts';
import { createPreviewWindows } from './previewWindow.ts';
import { printRasterToNetwork } from './roll.ts';
import { windowsSpooler } from './windows/spooler.ts';

/**
 * The part of the platform adapter that printing fills in. Because the members are picked from the
 * adapter's own type, a changed signature there shows up here as a type error.
 */
export type PrintBackend = Pick<
  PlatformAdapter,
  | 'print'
  | 'preparePrinting'
  | 'openCashDrawer'
  | 'sendRawToPrinter'
  | 'probePrinter'
  | 'renderPdf'
  | 'listSystemPrinters'
>;

/**
 * Builds the methods around one offscreen renderer, one preview opener and one spooler. The
 * spooler is chosen once by operating system, so the code below never asks again which system it
 * runs on.
 */
export function createPrintBackend(
  shell: Pick<Shell, 'offscreen' | 'openWindow' | 'translator'>,
  log: PlatformLog,
): PrintBackend {
  const { offscreen } = shell;
  const showPreview = createPreviewWindows(shell);
  const spooler = process.platform === 'win32' ? windowsSpooler : cups;

  // Turns a rejected or throwing job into an answer and logs it under the given line. The await
  // must stay: returning the bare promise would leave the try block before it rejects, and the
  // error would reach the caller.
  async function attempt(logLine: string, work: () => Promise<PrintOutcome>): Promise<PrintOutcome> {
    try {
      return await work();
    } catch (error) {
      log.error(logLine, error);
      return couldNotPrint(error);
    }
  }

  /** Asked for once it is needed: a network printer shows no title. */
  const titleOf = ({ title }: HostPrintRequest) => title && sayAgain(shell.translator(), title);

  // Routes by connection: a preview opens a window, a network printer gets commands from
  // printOnNetwork, and everything else, a request without a profile included, goes to a queue of
  // the system. A preview is answered before copies and resolution are worked out, as it uses
  // neither.
  function printHtml(request: HostPrintRequest): Promise<PrintOutcome> {
    const { html, profile } = request;
    if (profile?.connection === 'preview') {
      return attempt('Print failed', async () => {
        await showPreview(
          profile.name,
          html,
          titleOf(request) || shell.translator().t('shell.native.print_preview'),
        );
        return { ok: true, message: 'Preview opened' };
      });
    }
    const copies = clampCopies(request.copies);
    const asked = request.dpi ?? dpiOfHtml(html);
    // The request's own resolution wins over the document's. A value is rounded and kept within
    // 150 to 600, so 96 becomes 150 and 1200 becomes 600. Null stays null, and the CUPS spooler
    // then passes no resolution to the queue.
    const dpi = asked === null ? null : clamp(Math.round(asked), 150, 600);
    if (profile?.connection === 'network') return printOnNetwork(request, profile, copies, dpi);
    return attempt('Print failed', async () => {
      const paper = paperForPrinter(profile);
      // A sheet paper known from the profile settles the matter. For a thermal or unknown paper
      // the queue is asked, and an empty address becomes null, which stands for the default
      // printer. If no sheet comes of it, a document with a profile is placed on the roll before
      // it is rendered; without a profile the HTML stays as it is.
      const sheets =
        paper && !isThermal(paper) ? paperSpec(paper) : await spooler.sheets(profile?.address || null);
      const pdf = await renderPdf(offscreen, profile && !sheets ? placeOnRoll(html, profile) : html, sheets);
      const order = {
        ...pdf,
        dpi,
        printer: profile?.address || null,
        title: titleOf(request) || 'Zorvaline',
      };
      // Each copy is a job of its own: many roll drivers ignore a count, or cut only after the last.
      for (let copy = 0; copy < copies; copy++) await spooler.printPdf(order);
      // Asked after all copies are queued, since a queue also takes jobs for a printer that is
      // switched off. The jobs may still come out later, so the answer is marked unconfirmed
      // rather than a plain failure. Without a profile this check is skipped and the job counts as
      // sent.
      if (profile && (await spooler.isAway(order.printer))) {
        const message = english('errors.print_problem.away', { printer: profile.name });
        return { ok: false, unconfirmed: true, message };
      }
      return SENT;
    });
  }

  // Sorts the document by the paper it declares, before any connection is opened. Label pages need
  // a label printer and thermal paper goes out as a raster; sheets and documents that declare no
  // paper are refused with a reason.
  async function printOnNetwork(
    { html, ending }: HostPrintRequest,
    profile: HostPrinter,
    copies: number,
    dpi: number | null,
  ) {
    const { name, kind } = profile;
    const spec = paperOfHtml(html);
    // Labels on a sheet name its paper too.
    const labelPage = spec ? null : labelPageOfHtml(html);
    // The resolution and ending of the request are not handed on: label printing takes its
    // resolution from the profile.
    if (labelPage && kind === 'label') {
      return attempt('Label print failed', () =>
        printLabelsToNetwork(offscreen, { html, labelPage }, profile, copies),
      );
    }
    if (labelPage) {
      const message = english('errors.print_problem.not_for_labels', { printer: name, kind });
      return { ok: false, message };
    }
    // Also true when no paper was found at all; the message then speaks of a sheet in general
    // terms.
    if (!spec?.thermal) {
      if (kind === 'a4') return { ok: false, message: english('errors.print_problem.sheets_over_network') };
      // The reason becomes part of the message key, so both words must exist as keys under
      // print_problem. Both messages receive the same two values.
      const reason = kind === 'label' ? 'label_rolls_only' : 'not_for_sheets';
      const message = english(`errors.print_problem.${reason}`, {
        printer: name,
        paper: spec?.label ?? english('errors.print_problem.a_sheet'),
      });
      return { ok: false, message };
    }
    return attempt('Network print failed', () =>
      printRasterToNetwork(offscreen, { html, spec, dpi, ending }, profile, copies),
    );
  }

  // Passes the bytes on unchanged, over the network or through the queue of the system. For label
  // printers the escPos option is off. A preview has no device to take bytes, so it is refused.
  async function sendRawToPrinter(profile: HostPrinter, bytes: Uint8Array): Promise<PrintOutcome> {
    if (profile.connection === 'network')
      return sendRaw(profile.address, bytes, { escPos: profile.kind !== 'label' });
    if (profile.connection === 'preview') {
      return { ok: false, message: english('errors.print_problem.only_previews', { printer: profile.name }) };
    }
    // Caught here rather than by attempt, so the error's own words reach the caller and nothing is
    // logged. With CUPS that includes the refusal of a queue that starts with sheet paper.
    try {
      await spooler.printRaw({ printer: profile.address || null, title: 'Zorvaline', bytes });
      return SENT;
    } catch (error) {
      return { ok: false, message: error instanceof Error ? error.message : String(error) };
    }
  }

  return {
    print: printHtml,
    preparePrinting: () => offscreen.keepReady(),
    sendRawToPrinter,
    // Checks only the kind set in the profile. A queue on Linux or macOS is checked once more by
    // its driver's paper when the raw job is sent.
    async openCashDrawer(profile) {
      // A sheet or label printer would print the pulse as a page of nonsense.
      if (profile.kind === 'a4' || profile.kind === 'label') {
        return { ok: false, message: english('errors.print_problem.no_drawer', { printer: profile.name }) };
      }
      return sendRawToPrinter(profile, drawerKickCommand());
    },
    probePrinter: probeNetworkPrinter,
    renderPdf: async (html) => (await renderPdf(offscreen, html)).bytes,
    // A failed listing gives an empty list and a warning in the log, so the caller sees the same
    // result as on a system without printers.
    listSystemPrinters: () =>
      spooler.list().catch((error) => {
        log.warn('System printers could not be listed', error);
        return [];
      }),
  };
}
