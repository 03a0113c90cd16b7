/*
 * Turns saved receipt settings into a complete layout that fits the paper, judges margins that a
 * person enters, and carries settings over to another paper. `resolveReceiptLayout` starts from
 * the paper's default layout and lays the usable saved values over it, while the change of paper
 * compares with the same defaults to tell tuned values from untouched ones. Nothing here changes
 * the settings it is given.
 */
import { type MessageDescriptor, msg } from '../i18n/descriptor.ts';
import type { PaperSize, ReceiptSettings } from '../settings/receipt.ts';
import { isThermal, paperSpec } from './paper.ts';
import {
  DEFAULT_RECEIPT_LAYOUT,
  RECEIPT_BLOCKS,
  RECEIPT_ELEMENTS,
  RECEIPT_FONTS,
  RECEIPT_LIMITS,
  type ReceiptBlock,
  type ReceiptElement,
  type ReceiptLayout,
} from './receiptLayout.ts';
import { RECEIPT_ACROSS_MM, RECEIPT_MIN_PRINTABLE_MM, type ReceiptPaper } from './receiptPaper.ts';

type Margins = ReceiptLayout['margins'];

export const SIDES = ['top', 'right', 'bottom', 'left'] as const;
export type Side = (typeof SIDES)[number];

/**
 * A paper missing here is a roll; `defaultReceiptLayout` relies on that to keep the roll layout.
 */
const SHEET_MARGIN_MM: Readonly<Partial<Record<ReceiptPaper, number>>> = { a4: 14, a5: 10, letter: 14 };

const PAPERS: readonly ReceiptPaper[] = ['58', '80', 'a4', 'a5', 'letter'];

type PaperName = PaperSize | string | null | undefined;

/**
 * Numbers and capitals are accepted, so 80 and 'A4' are both found. Anything else gives undefined,
 * and each caller picks its own fallback.
 */
function knownPaper(paper: PaperName): ReceiptPaper | undefined {
  const name = String(paper ?? '').toLowerCase();
  return PAPERS.find((known) => known === name);
}

/** A text or nothing where a number belongs counts as `fallback`. */
export function clamp(n: unknown, min: number, max: number, fallback: number): number {
  // The fallback is squeezed into the range as well, and NaN and Infinity lead to it just as a
  // text does.
  const value = typeof n === 'number' && Number.isFinite(n) ? n : fallback;
  return Math.min(max, Math.max(min, value));
}

export function oneDecimal(n: number): number {
  return Math.round(n * 10) / 10;
}

/** How wide a roll prints; null for a sheet. */
function rollPrintableMm(paper: PaperName, said?: number | null): number | null {
  // A missing paper is the 80 mm roll, but an unknown name gives null like a sheet. Callers that
  // want the roll for unknown names must substitute it first.
  const size = knownPaper(paper ?? 80);
  if (size !== '58' && size !== '80') return null;
  const { min, max } = RECEIPT_LIMITS[`printable_${size}`];
  // On a 58 mm roll, nothing said gives 48, and 70 is cut to 58.
  return oneDecimal(clamp(said, min, max, RECEIPT_ACROSS_MM[size].mm));
}

export function layoutPrintableMm(
  paper: PaperName,
  layout: { readonly printable_mm?: number | null },
): number | null {
  return rollPrintableMm(paper, layout.printable_mm);
}

/** For each edge, in millimetres. */
export function marginLimit(paper: PaperName): { readonly min: number; readonly max: number } {
  return RECEIPT_ACROSS_MM[knownPaper(paper) ?? '80'].roll
    ? RECEIPT_LIMITS.margin_roll
    : RECEIPT_LIMITS.margin_sheet;
}

export function defaultReceiptLayout(paper: PaperName): ReceiptLayout {
  // The lists are fresh copies, but on a roll `margins` is still the shared default object, so
  // copy it before changing it.
  const layout = { ...DEFAULT_RECEIPT_LAYOUT, order: [...RECEIPT_BLOCKS], hidden: [] };
  const edge = SHEET_MARGIN_MM[knownPaper(paper) ?? '80'];
  if (edge === undefined) return layout;
  const margins = { top: edge, right: edge, bottom: edge, left: edge };
  return { ...layout, font: 'sans', weight: 'regular', margins };
}

/** The saved order, with each block that it lacks behind the nearest one that usually stands before it. */
function completeBlockOrder(saved: readonly unknown[] | null | undefined): ReceiptBlock[] {
  // Filtering the known blocks, not the saved list, drops unknown names and duplicates. With
  // nothing saved the filter is empty, so the sort never touches `saved`.
  const order = RECEIPT_BLOCKS.filter((block) => saved?.includes(block)).sort(
    (a, b) => saved!.indexOf(a) - saved!.indexOf(b),
  );
  RECEIPT_BLOCKS.forEach((block, place) => {
    if (order.includes(block)) return;
    // Blocks added earlier in this loop count as neighbours too. From a saved footer, items, the
    // blocks from logo to customer end up in front, then footer, items, and totals to extra_lines
    // behind items.
    const before = RECEIPT_BLOCKS.slice(0, place).findLast((earlier) => order.includes(earlier));
    order.splice(before ? order.indexOf(before) + 1 : 0, 0, block);
  });
  return order;
}

type LayoutSource = Partial<
  Pick<ReceiptSettings, 'paper_width' | 'layout' | 'show_logo' | 'show_tax_id' | 'show_cashier'>
> & { readonly code?: Partial<ReceiptSettings['code']> };

/** Never refuses: bad saved values are replaced, dropped or squeezed. */
export function resolveReceiptLayout(settings: LayoutSource): ReceiptLayout {
  const paper = settings.paper_width;
  const base = defaultReceiptLayout(paper);
  const saved = settings.layout ?? {};
  // The limits are whole numbers, so rounding after the clamp cannot leave the range.
  const percent = (field: 'font_scale' | 'dpi' | 'spacing' | 'logo_scale') =>
    Math.round(clamp(saved[field], RECEIPT_LIMITS[field].min, RECEIPT_LIMITS[field].max, base[field]));
  // The width bounds the side margins even if none was saved; the layout then still reports null,
  // meaning the usual width.
  const printable = rollPrintableMm(knownPaper(paper) ?? '80', saved.printable_mm);
  return {
    font: RECEIPT_FONTS.find((font) => font === saved.font) ?? base.font,
    weight: saved.weight === 'regular' || saved.weight === 'bold' ? saved.weight : base.weight,
    font_scale: percent('font_scale'),
    dpi: percent('dpi'),
    margins: resolveMargins(paper, saved.margins ?? {}, base.margins, printable),
    spacing: percent('spacing'),
    order: blockOrder(settings),
    hidden: hiddenElements(settings),
    printable_mm: typeof saved.printable_mm === 'number' ? printable : null,
    logo_scale: percent('logo_scale'),
    header_align: saved.header_align === 'start' ? 'start' : 'center',
  };
}

function resolveMargins(
  paper: PaperName,
  saved: Partial<Margins>,
  base: Margins,
  printable: number | null,
): Margins {
  const { min, max } = marginLimit(paper);
  const edge = (name: keyof Margins) => oneDecimal(clamp(saved[name], min, max, base[name]));
  const margins = { top: edge('top'), right: edge('right'), bottom: edge('bottom'), left: edge('left') };
  // Only rolls need the check below: a sheet's margin limit leaves plenty of room.
  if (printable === null) return margins;

  // A 58 mm roll printing 48 mm has 18 mm of room. Sides of 10 and 9.5 shrink in proportion to 9.2
  // and 8.7, rounded down. The room is never negative, because no roll resolves to less than 30
  // mm, so `sides` is above zero where it divides.
  const room = printable - RECEIPT_MIN_PRINTABLE_MM;
  const sides = margins.left + margins.right;
  if (sides <= room) return margins;
  // In whole tenths, so that the sides never take more than the room; 1e-9 makes up for 9.0 held as 8.9999….
  const narrowed = (side: number) => Math.floor((side * room * 10) / sides + 1e-9) / 10;
  return { ...margins, left: narrowed(margins.left), right: narrowed(margins.right) };
}

function blockOrder({ layout, code }: LayoutSource): ReceiptBlock[] {
  const order = completeBlockOrder(layout?.order);
  // The code's own position counts only while no layout is saved; afterwards the block order
  // decides. `after_totals` means behind the payments block.
  if (layout || !code?.position) return order;
  const others: ReceiptBlock[] = order.filter((block) => block !== 'code');
  const anchor = code.position === 'bottom' ? 'footer' : 'payments';
  others.splice(others.indexOf(anchor) + 1, 0, 'code');
  return others;
}

function hiddenElements({ layout, show_logo, show_tax_id, show_cashier }: LayoutSource): ReceiptElement[] {
  // The switches can only hide more: `show_logo` set to true does not bring back a logo that the
  // layout hides. Unknown names fall out in the final filter.
  const hidden = new Set<unknown>(layout?.hidden);
  if (show_logo === false) hidden.add('logo');
  if (show_tax_id === false) hidden.add('tax_id');
  if (show_cashier === false) hidden.add('cashier');
  return RECEIPT_ELEMENTS.filter((element) => hidden.has(element));
}

/** What is wrong with these margins on this paper, in words for the person; null when nothing is. */
export function receiptMarginProblem(
  paper: PaperName,
  margins: Partial<Margins> | null | undefined,
  printableMm?: number | null,
): MessageDescriptor | null {
  // Without a known paper there is no limit to measure against, so nothing is reported.
  const size = knownPaper(paper);
  if (!margins || !size) return null;
  const { label, mm: across } = RECEIPT_ACROSS_MM[size];
  const { max } = marginLimit(size);
  const { top = 0, right = 0, bottom = 0, left = 0 } = margins;
  if ([top, right, bottom, left].some((edge) => edge > max)) {
    return msg('errors.receipt.margin_too_wide', { paper: label, max });
  }
  // Sides of 10 and 10 on a 58 mm roll leave 28 of 48 mm and are reported here, whereas
  // `resolveReceiptLayout` would quietly narrow them to 9 each. A sheet is measured over its full
  // width.
  if ((rollPrintableMm(size, printableMm) ?? across) - left - right < RECEIPT_MIN_PRINTABLE_MM) {
    return msg('errors.receipt.no_room', { paper: label, min: RECEIPT_MIN_PRINTABLE_MM });
  }
  return null;
}

/** The receipt settings for another paper. */
export function withPaper(receipt: ReceiptSettings, paper: PaperSize): ReceiptSettings {
  // A sheet keeps the previous `characters_per_line`, since only rolls bring a figure of their
  // own.
  return {
    ...receipt,
    paper_width: paper,
    characters_per_line: isThermal(paper) ? paperSpec(paper).charsPerLine : receipt.characters_per_line,
    layout: fitMargins(receipt, paper),
  };
}

/** A typeface and margins that were never tuned follow the paper. Tuned ones stay, within the new paper's limits. */
function fitMargins(receipt: ReceiptSettings, paper: PaperSize): ReceiptSettings['layout'] {
  // With no layout saved there is nothing to fit: resolving the settings later yields the new
  // paper's defaults.
  if (!receipt.layout) return undefined;
  // The comparison needs the defaults of the old paper, which `receipt` still names.
  const usual = defaultReceiptLayout(receipt.paper_width);
  const { font, weight } = resolveReceiptLayout(receipt);
  const margins = { ...usual.margins, ...receipt.layout.margins };
  if (
    font === usual.font &&
    weight === usual.weight &&
    SIDES.every((side) => margins[side] === usual.margins[side])
  ) {
    // An untouched 80 mm layout moved to A4 goes from bold mono with margins 2, 0, 2, 0 to regular
    // sans with 14 on each edge.
    const next = defaultReceiptLayout(paper);
    return { ...receipt.layout, font: next.font, weight: next.weight, margins: next.margins };
  }
  const { min, max } = marginLimit(paper);
  // Each edge is limited by itself, so 20 mm sides become 10 each on a roll. Their sum can still
  // be too wide for a 58 mm roll, and `resolveMargins` settles that.
  for (const side of SIDES) margins[side] = clamp(margins[side], min, max, 0);
  return { ...receipt.layout, margins };
}
