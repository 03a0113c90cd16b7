import { ROLL_PRINTABLE_MM } from './receiptPaper.ts';

/** One paper that documents are laid out for. */
export interface PaperSpec {
  size: 58 | 80 | 'a4' | 'a5' | 'letter';
  label: string;
  /** Whether it is a roll. */
  thermal: boolean;
  widthMm: number;
  printableMm: number;
  charsPerLine: number;
  /** The size and margin of the page rule. */
  page: string;
  margin: string;
}

const PAPERS: Readonly<Record<string, PaperSpec>> = {
  '58': {
    size: 58,
    label: '58 mm roll',
    thermal: true,
    widthMm: 58,
    printableMm: ROLL_PRINTABLE_MM['58'],
    charsPerLine: 32,
    page: '48mm 297mm',
    margin: '0',
  },
  '80': {
    size: 80,
    label: '80 mm roll',
    thermal: true,
    widthMm: 80,
    printableMm: ROLL_PRINTABLE_MM['80'],
    charsPerLine: 48,
    page: '72mm 297mm',
    margin: '0',
  },
  a4: {
    size: 'a4',
    label: 'A4',
    thermal: false,
    widthMm: 210,
    printableMm: 182,
    charsPerLine: 96,
    page: 'A4',
    margin: '14mm',
  },
  a5: {
    size: 'a5',
    label: 'A5',
    thermal: false,
    widthMm: 148,
    printableMm: 128,
    charsPerLine: 64,
    page: 'A5',
    margin: '10mm',
  },
  letter: {
    size: 'letter',
    label: 'US Letter',
    thermal: false,
    widthMm: 215.9,
    printableMm: 187.9,
    charsPerLine: 96,
    page: 'letter',
    margin: '14mm',
  },
};

/** Nothing named, or nothing known, is the 80 mm roll. */
export function paperSpec(size?: number | string | null): PaperSpec {
  const name = String(size ?? 80).toLowerCase();
  return (Object.hasOwn(PAPERS, name) && PAPERS[name]) || PAPERS['80']!;
}

export function isThermal(size?: number | string | null): boolean {
  return paperSpec(size).thermal;
}

/** The width of a roll printer's head. */
export function rollDots(spec: PaperSpec): number {
  return spec.size === 58 ? 384 : 576;
}

// Finished documents carry what they were laid out for in comments of their style sheet.

export function paperOfHtml(html: string): PaperSpec | null {
  const size = readMarker(html, 'paper', '[a-z0-9]+');
  return size === undefined ? null : paperSpec(size);
}

/** The printable width of a roll document, in millimetres. */
export function printableOfHtml(html: string): number | null {
  const paper = paperOfHtml(html);
  if (!paper?.thermal) return null;
  const own = Number(readMarker(html, 'printable', '[\\d.]+'));
  return own >= 20 && own <= 80 ? own : paper.printableMm;
}

/** The paper whose whole width a document was moved onto. */
export function placedPaperOfHtml(html: string): 58 | 80 | null {
  const paper = readMarker(html, 'placed', '(?:58|80)');
  return paper === undefined ? null : paper === '58' ? 58 : 80;
}

export function dpiOfHtml(html: string): number | null {
  const dpi = Number(readMarker(html, 'dpi', '\\d{2,4}'));
  return dpi >= 72 && dpi <= 1200 ? dpi : null;
}

/** One page of labels and the gap to the next, in millimetres. */
export type LabelPage = { width: number; height: number; gap: number };

export function labelPageOfHtml(html: string): LabelPage | null {
  const figures = readMarker(html, 'label', '[\\d.]+x[\\d.]+x[\\d.]+')?.split('x').map(Number);
  const [width, height, gap] = figures ?? [];
  return width && height ? { width, height, gap: gap || 0 } : null;
}

function readMarker(html: string, name: string, value: string): string | undefined {
  return new RegExp(`/\\*zorvaline-${name}:(${value})\\*/`).exec(html)?.[1];
}

type PrinterPaper = { kind?: string | null; paper_width?: number | string | null };

/** The narrow roll of a printer that gets a document for a wide one: on paper it is better small than cut off. */
export function narrowerRoll({ size }: PaperSpec, printer: PrinterPaper): PaperSpec | null {
  return size === 80 && paperForPrinter(printer) === 58 ? paperSpec(58) : null;
}

/** The paper that a printer profile implies, if any. */
export function paperForPrinter(profile: PrinterPaper | null | undefined): PaperSpec['size'] | null {
  const width = Number(profile?.paper_width) || 0;
  if (width >= 214 && width <= 218) return 'letter';
  if (profile?.kind === 'a4' || width >= 200) return 'a4';
  if (width >= 140) return 'a5';
  if (width > 60) return 80;
  return width > 0 ? 58 : null;
}
