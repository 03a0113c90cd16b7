import {
  type PaperSpec,
  paperOfHtml,
  placedPaperOfHtml,
  printableOfHtml,
} from '../../../shared/printing/paper.ts';
import type { Offscreen, OffscreenPage } from '../shell/offscreen.ts';

/** A named size, or one in thousandths of a millimetre. */
export type PageSize = 'A4' | 'A5' | 'Letter' | 'Legal' | { width: number; height: number };

const SHEETS_MM = {
  A4: [210, 297],
  A5: [148, 210],
  Letter: [215.9, 279.4],
  Legal: [215.9, 355.6],
} as const;

/**
 * A document as a PDF, and the page size that it asks for. One that names none is laid out on A4, and one for a roll on as
 * many of the printer's `sheets` as it needs.
 */
export function renderPdf(
  offscreen: Offscreen,
  html: string,
  sheets?: PaperSpec | null,
): Promise<{ bytes: Uint8Array; pageSize: PageSize | null }> {
  return offscreen.withPage(html, { width: 800, height: 1100 }, async (page) => {
    const pageSize = await pageSizeFor(page, html, paperOfHtml(html), sheets);
    const { width, height } = toMillimetres(pageSize ?? 'A4');
    return { bytes: await page.pdf({ width: width / 25.4, height: height / 25.4 }), pageSize };
  });
}

/** The page that a loaded document is printed on; none leaves it to the printer's own paper. */
async function pageSizeFor(
  page: OffscreenPage,
  html: string,
  paper: PaperSpec | null,
  sheets?: PaperSpec | null,
): Promise<PageSize | null> {
  if (!paper) return ownPageRule(html);
  if (!paper.thermal) return sheetName(paper);
  if (sheets) {
    await page.addStyle(`@page{size:${sheets.page} !important;margin:${sheets.margin} !important}`);
    return sheetName(sheets);
  }
  const width = placedPaperOfHtml(html) ?? printableOfHtml(html) ?? paper.printableMm;
  const height = await contentHeightMm(page, width);
  await page.addStyle(`@page{size:${width}mm ${height}mm !important;margin:0 !important}`);
  return { width: Math.round(width * 1000), height: Math.round(height * 1000) };
}

const sheetName = ({ size }: PaperSpec) => (size === 'a5' ? 'A5' : size === 'letter' ? 'Letter' : 'A4');

export function toMillimetres(size: PageSize): { width: number; height: number } {
  if (typeof size !== 'string') return { width: size.width / 1000, height: size.height / 1000 };
  const [width, height] = SHEETS_MM[size];
  return { width, height };
}

/** Rounded up, with a pixel to spare: a page a hair too short would send its last line onto a second one. */
async function contentHeightMm(page: OffscreenPage, widthMm: number): Promise<number> {
  await page.resize(Math.floor((widthMm * 96) / 25.4), 1);
  return Math.ceil((((await page.contentHeight()) + 1) / 96) * 25.4);
}

function ownPageRule(html: string): PageSize | null {
  const measured = /@page[^{]*\{\s*size:\s*([\d.]+)mm\s+([\d.]+)mm/i.exec(html);
  if (measured) {
    return { width: Math.round(Number(measured[1]) * 1000), height: Math.round(Number(measured[2]) * 1000) };
  }
  const named = /@page[^{]*\{\s*size:\s*(A4|A5|A6|Letter|Legal)\b/i.exec(html)?.[1]?.toLowerCase();
  if (named === 'a6') return { width: 105_000, height: 148_000 };
  return (['A4', 'A5', 'Letter', 'Legal'] as const).find((sheet) => sheet.toLowerCase() === named) ?? null;
}
