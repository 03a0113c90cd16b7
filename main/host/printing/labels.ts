import { english } from '../../../shared/i18n/english.ts';
import type { LabelPage } from '../../../shared/printing/paper.ts';
import type { HostPrinter, PrintOutcome } from '../../platform/platform.ts';
import { labelCommands, packMono, rowsOf } from '../../services/printing/commands.ts';
import type { Offscreen } from '../shell/offscreen.ts';
import { sendRaw } from './network.ts';
import { SENT } from './outcomes.ts';
import { decodePng, timeSlices } from './pictures.ts';

/** The rows of label pages in one capture and one connection. */
const BATCH_HEIGHT = 12_000;
const IDLE_TIMEOUT_MS = 20_000;
/** The slowest label printers do 50 mm a second. */
const MS_PER_MM = 20;

/** Takes away the backdrop, spacing and outlines that a label document has on a screen. */
const LABELS_AS_PAPER = `html,body{margin:0 !important;padding:0 !important;background:#fff !important}
.pg{position:absolute !important;left:0 !important;margin:0 !important;box-shadow:none !important;
outline:none !important;background:#fff !important}`;

/** Prints each label page as one TSPL or ZPL job. The printer makes the copies. */
export function printLabelsToNetwork(
  offscreen: Offscreen,
  { html, labelPage }: { html: string; labelPage: LabelPage },
  profile: HostPrinter,
  copies: number,
): Promise<PrintOutcome> {
  const dpi = profile.dpi && profile.dpi >= 150 ? Math.min(profile.dpi, 600) : 203;
  const zoom = dpi / 96;
  const width = Math.round((labelPage.width * dpi) / 25.4);
  // Whole rows, so that every label of a batch lies on the dots exactly like the first.
  const pageRows = Math.round((labelPage.height * dpi) / 25.4);
  const batch = Math.max(1, Math.floor(BATCH_HEIGHT / pageRows));
  const job = { widthMm: labelPage.width, heightMm: labelPage.height, gapMm: labelPage.gap, copies };

  return offscreen.withPage(html, { width, height: pageRows }, async (page) => {
    const pages = await page.evaluate<number>(`document.querySelectorAll('.pg').length`);
    if (pages === 0) return { ok: false, message: english('errors.print_problem.no_labels') };
    await page.addStyle(`${LABELS_AS_PAPER}html{zoom:${zoom} !important}`);
    const pause = timeSlices();
    for (let first = 0; first < pages; first += batch) {
      const count = Math.min(batch, pages - first);
      await page.evaluate(`document.querySelectorAll('.pg').forEach((page, index) => {
        const place = index - ${first};
        page.style.display = place >= 0 && place < ${count} ? '' : 'none';
        page.style.top = place * ${pageRows / zoom} + 'px';
      })`);
      const picture = await decodePng(await page.capture({ width, height: count * pageRows }));
      const commands: Uint8Array[] = [];
      for (let place = 0; place < count; place++) {
        const mono = packMono(rowsOf(picture, place * pageRows, (place + 1) * pageRows));
        commands.push(labelCommands(profile.label_language, mono, job, dpi));
        await pause();
      }
      const outcome = await sendRaw(profile.address, Buffer.concat(commands), {
        timeoutMs: IDLE_TIMEOUT_MS,
        printingMs: count * copies * (labelPage.height + labelPage.gap) * MS_PER_MM,
      });
      if (!outcome.ok) return outcome;
    }
    return SENT;
  });
}
