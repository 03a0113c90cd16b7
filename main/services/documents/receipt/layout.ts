import { CRISP, marker, pageRule } from '../../../../shared/printing/pageCss.ts';
import { type PaperSpec, paperSpec } from '../../../../shared/printing/paper.ts';
import {
  PART_OF,
  RECEIPT_FONT_STACKS,
  type ReceiptBlock,
  type ReceiptElement,
  type ReceiptFont,
  type ReceiptLayout,
} from '../../../../shared/printing/receiptLayout.ts';
import { layoutPrintableMm, resolveReceiptLayout } from '../../../../shared/printing/receiptLayoutRules.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import type { DocWords } from '../docWords.ts';
import { previewMargins } from '../page.ts';

export type Section = 'head' | 'details' | 'items' | 'totals' | 'payments' | 'loyalty' | 'tail';

/** Rules stand between sections. The code has none: it sits against whatever it follows. */
export const SECTION: Readonly<Record<ReceiptBlock, Section | null>> = {
  logo: 'head',
  business: 'head',
  contact: 'head',
  tax_id: 'head',
  promo: 'head',
  details: 'details',
  customer: 'details',
  items: 'items',
  totals: 'totals',
  payments: 'payments',
  loyalty: 'loyalty',
  code: null,
  extra_lines: 'tail',
  footer: 'tail',
};

/** Who the business is. */
export const IDENTITY_BLOCKS = ['logo', 'business', 'contact', 'tax_id'] as const;

/** These hold lines that print although their block is hidden, such as the balance due. */
const ALWAYS_RENDERED: readonly ReceiptBlock[] = ['contact', 'customer', 'payments', 'footer'];

const STRETCH: Readonly<Partial<Record<ReceiptFont, string>>> = {
  mono_condensed: 'font-stretch:condensed;letter-spacing:-0.02em;',
  sans_condensed: 'font-stretch:condensed;',
};

export type AppliedLayout = {
  spec: PaperSpec;
  layout: ReceiptLayout;
  /** Whether the shop saved a layout. Without one, a document keeps its paper's plain typeface. */
  explicit: boolean;
  on(element: ReceiptElement): boolean;
  /** The blocks to render, in order. */
  blocks: ReceiptBlock[];
  /** A gap or line height, scaled by the layout's spacing. */
  g(length: number): number;
  /** The CSS declarations of the typeface. */
  face(fallback: string, words: DocWords): string;
  dpiMarker: string;
};

export function layoutOf(settings: ReceiptSettings): AppliedLayout {
  const spec = paperSpec(settings.paper_width);
  const layout = resolveReceiptLayout(settings);
  const explicit = Boolean(settings.layout);
  const hidden = new Set<ReceiptElement | undefined>(layout.hidden);
  const on = (element: ReceiptElement) => !hidden.has(element) && !hidden.has(PART_OF[element]);
  const weight = layout.weight === 'bold' ? 700 : spec.thermal ? 500 : 400;
  return {
    spec,
    layout,
    explicit,
    on,
    blocks: layout.order.filter((block) => on(block) || ALWAYS_RENDERED.includes(block)),
    g: (length) => roundTo((length * layout.spacing) / 100, 2),
    face: (fallback, { font }) =>
      explicit
        ? `font-family:${font(RECEIPT_FONT_STACKS[layout.font])};font-weight:${weight};${STRETCH[layout.font] ?? ''}`
        : `font-family:${font(fallback)};`,
    dpiMarker: explicit ? `${marker('dpi', layout.dpi)} ` : '',
  };
}

/** In millimetres: what the print head reaches, and what the side margins leave of it. */
export function rollWidths({ spec, layout }: AppliedLayout): { printable: number; column: number } {
  const printable = layoutPrintableMm(spec.size, layout) ?? spec.printableMm;
  return { printable, column: roundTo(printable - layout.margins.left - layout.margins.right, 2) };
}

/** The markers, the page and its margins. On a roll the margins lie inside the printable width. */
export function layoutPageCss(applied: AppliedLayout): string {
  const { spec, layout, dpiMarker } = applied;
  const { top, right, bottom, left } = layout.margins;
  if (!spec.thermal) {
    const margin = applied.explicit ? `${top}mm ${right}mm ${bottom}mm ${left}mm` : spec.margin;
    return `${dpiMarker}${pageRule(spec, margin)}\n${CRISP}\nbody{margin:0}${previewMargins(margin)}`;
  }
  const { printable, column } = rollWidths(applied);
  return `${dpiMarker}${pageRule(spec, '0', printable)}\n${CRISP}
html{box-sizing:border-box;width:${printable}mm;margin:0 auto;padding:0 ${right}mm 0 ${left}mm}
body{width:${column}mm;margin:0 auto;padding:${top}mm 0 ${bottom}mm}`;
}
