import { english } from '../../../shared/i18n/english.ts';
import { narrowerRoll, type PaperSpec, printableOfHtml, rollDots } from '../../../shared/printing/paper.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { HostPrinter, HostPrintRequest, PrintOutcome } from '../../platform/platform.ts';
import { type CapturedBitmap, inkHeight, rasterToEscPos, rowsOf } from '../../services/printing/commands.ts';
import type { Offscreen, OffscreenPage } from '../shell/offscreen.ts';
import { sendRaw } from './network.ts';
import { SENT } from './outcomes.ts';
import { decodePng, shrinkToWidth, timeSlices } from './pictures.ts';

const HEAD_DPI = 203;
/** The tallest picture. A longer printout (two metres) takes several. */
const MAX_PICTURE_HEIGHT = 16_000;
/**
 * The most rows that the browser hands over at once. Its answer is joined, parsed, decoded and unpacked in one go, each
 * time into new memory: a whole picture would hold up the till for 40 ms, and on a busy computer for 100.
 */
const CAPTURE_HEIGHT = 2000;
/** Ten metres. Anything longer is a mistake, and would use up the roll. */
const MAX_ROWS = 80_000;
const BLANK_ROWS_KEPT = 16;
const IDLE_TIMEOUT_MS = 15_000;
/** The slowest roll printers do 50 mm a second, which is 400 rows. */
const MS_PER_ROW = 2.5;

/** Hinted strokes are up to a dot wider, which fills the zeros of a monospaced font: 2027 would read 2827. */
const ON_ROLL = `html{text-rendering:geometricPrecision}
html,body{margin:0 !important}
body{padding-left:0 !important;padding-right:0 !important}`;

type RollDocument = { html: string; spec: PaperSpec; dpi: number | null } & Pick<HostPrintRequest, 'ending'>;

/**
 * Prints a roll document as an ESC/POS picture, and ends the roll after each copy. The cut goes over the same connection,
 * or another computer's slip would come before it, and two slips out on one piece of paper.
 */
export async function printRasterToNetwork(
  offscreen: Offscreen,
  { html, spec, dpi, ending = () => Uint8Array.of() }: RollDocument,
  profile: HostPrinter,
  copies: number,
): Promise<PrintOutcome> {
  const dots = rollDots(narrowerRoll(spec, profile) ?? spec);
  const widthMm = Math.max(spec.printableMm, printableOfHtml(html) ?? 0);
  const { bytes, rows } = await offscreen.withPage(html, { width: dots, height: 1 }, (page) =>
    rasterise(page, dots, widthMm, dpi ?? HEAD_DPI),
  );
  if (rows === 0) return { ok: false, message: english('errors.print_problem.empty') };
  for (let copy = 0; copy < copies; copy++) {
    const outcome = await sendRaw(profile.address, Buffer.concat([bytes, ending(copy === copies - 1)]), {
      timeoutMs: IDLE_TIMEOUT_MS,
      printingMs: rows * MS_PER_ROW,
      escPos: true,
    });
    if (!outcome.ok) return { ...outcome, printed: copy };
  }
  return SENT;
}

async function rasterise(page: OffscreenPage, dots: number, widthMm: number, dpi: number) {
  const headZoom = dots / ((widthMm * 96) / 25.4);
  async function layOut(oversampling: number) {
    const width = Math.round(dots * oversampling);
    await page.addStyle(`${ON_ROLL}html{zoom:${(headZoom * width) / dots} !important}`);
    await page.resize(width, 1);
    return { width, height: (await page.contentHeight()) + 8 };
  }

  let canvas = await layOut(1);
  if (canvas.height > MAX_ROWS) throw new Error(english('errors.print_problem.too_long'));
  // A higher resolution is drawn larger and then shrunk, which smooths text and lines.
  const oversampling = clamp(dpi / HEAD_DPI, 1, Math.max(1, MAX_PICTURE_HEIGHT / canvas.height));
  if (oversampling > 1) canvas = await layOut(oversampling);

  const commands: Uint8Array[] = [];
  const pause = timeSlices();
  let rows = 0;
  let inked = false;
  for (let top = 0; top < canvas.height; top += MAX_PICTURE_HEIGHT) {
    const height = Math.min(MAX_PICTURE_HEIGHT, canvas.height - top);
    const picture = await shrinkToWidth(await capture(page, { width: canvas.width, height, top }), dots);
    const ink = inkHeight(picture);
    const isLast = top + height === canvas.height;
    const used = isLast ? rowsOf(picture, 0, ink + BLANK_ROWS_KEPT) : picture;
    for (const command of rasterToEscPos(used)) {
      commands.push(command);
      await pause();
    }
    rows += used.height;
    inked ||= ink > 0;
  }
  return { bytes: Buffer.concat(commands), rows: inked ? rows : 0 };
}

async function capture(
  page: OffscreenPage,
  { width, height, top }: { width: number; height: number; top: number },
): Promise<CapturedBitmap> {
  const data = new Uint8Array(width * height * 4);
  for (let done = 0; done < height; done += CAPTURE_HEIGHT) {
    const rows = Math.min(CAPTURE_HEIGHT, height - done);
    const png = await page.capture({ width, height: rows, top: top + done });
    await decodePng(png, data.subarray(done * width * 4));
  }
  return { data, width, height };
}
