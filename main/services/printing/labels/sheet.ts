/** Lays labels out on the pages of a sheet or roll, as one printable document. */

import { type Html, html } from '../../../../shared/html.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { LINE } from '../../../../shared/labels/fitting.ts';
import { DEFAULT_DPI, type LabelGeometry, labelGeometry } from '../../../../shared/labels/geometry.ts';
import {
  FILLED_IN,
  type LabelField,
  type LabelTemplate,
  PLAIN_SHEET_LAYOUT,
} from '../../../../shared/labels/template.ts';
import { type LabelWarning, labelLayoutWarnings } from '../../../../shared/labels/warnings.ts';
import { CRISP, marker } from '../../../../shared/printing/pageCss.ts';
import { clamp, roundTo } from '../../../../shared/rounding.ts';
import { invalid } from '../../../errors.ts';
import type { DocumentCurrency } from '../../documents/format.ts';
import { documentPage } from '../../documents/page.ts';
import { type LabelContext, type LabelDrawing, renderOne } from './label.ts';
import type { LabelItem, LabelSheetLayout } from './records.ts';

export type SheetOptions = {
  /** Positions to leave empty on a part-used first sheet. */
  skip?: number;
  /** One page of numbered outlines in place of the labels. */
  alignment?: boolean;
  /** Without the backdrop that a preview has. */
  bare?: boolean;
};

/** A label is some 2 KB of markup: 500 copies of 500 products would be more text than a string can hold. */
const MAX_LABELS = 5000;

export function layoutLabelSheet(
  items: readonly LabelItem[],
  template: LabelTemplate,
  currency: DocumentCurrency,
  context: LabelContext = {},
  options: SheetOptions = {},
): LabelSheetLayout {
  const geometry = labelGeometry(template);
  const { perPage } = geometry;
  const warnings = new Map<string, LabelWarning>();
  const note = (warning: LabelWarning) => {
    // Once for each kind, and where the warning names a barcode, once for each barcode.
    const key = `${warning.code} ${warning.values.code ?? ''}`;
    if (!warnings.has(key)) warnings.set(key, warning);
  };
  labelLayoutWarnings(template).forEach(note);

  const labels = options.alignment
    ? Array.from({ length: perPage }, (_, index) => html`<span class="n">${index + 1}</span>`)
    : drawLabels(items, { template, currency, context, dpi: geometry.dpi, note });
  const skip = options.alignment || geometry.roll ? 0 : clamp(options.skip ?? 0, 0, perPage - 1);
  const labelClass = options.alignment ? 'lbl slot' : template.freeform ? 'lbl free' : 'lbl';

  const pages = Array.from(
    { length: Math.max(1, Math.ceil((skip + labels.length) / perPage)) },
    (): Html[] => [],
  );
  labels.forEach((label, index) => {
    const slot = skip + index;
    const position = positionOf(slot % perPage, template, geometry);
    pages[Math.floor(slot / perPage)]!.push(
      html`<div class="${labelClass}" style="${position}">${label}</div>`,
    );
  });

  const page = {
    title: template.name,
    css: sheetCss(template, geometry, options),
    body: pages.map((slots) => html`<section class="pg">${slots}</section>\n`),
  };
  return {
    // Boxes and offsets are measured from the left edge in every language.
    html: documentPage({ htmlAttrs: html`dir="ltr"` }, page),
    warnings: [...warnings.values()].sort(
      (a, b) => Number(b.level === 'problem') - Number(a.level === 'problem'),
    ),
    labels: labels.length,
    pages: pages.length,
    perPage,
  };
}

export type ShelfLabelOptions = {
  width?: number;
  height?: number;
  showPrice?: boolean;
  showBarcode?: boolean;
  businessName?: string;
};

/** Shelf labels to cut out of plain A4. */
export function renderProductLabels(
  items: readonly LabelItem[],
  currency: DocumentCurrency,
  options: ShelfLabelOptions = {},
): string {
  const { width = 50, height = 30, showPrice = true, showBarcode = true, businessName } = options;
  const shown: Partial<Record<LabelField, boolean>> = {
    price: showPrice,
    barcode: showBarcode,
    business: Boolean(businessName),
  };
  const template: LabelTemplate = {
    ...FILLED_IN,
    ...PLAIN_SHEET_LAYOUT,
    page: 'a4',
    width,
    height,
    border: true,
    dpi: DEFAULT_DPI.sheet,
    blocks: FILLED_IN.blocks.map((block) => ({ ...block, show: shown[block.field] ?? block.show })),
  };
  return layoutLabelSheet(items, template, currency, { businessName }).html;
}

/** Each item is drawn once and repeated for its copies. */
function drawLabels(items: readonly LabelItem[], drawing: LabelDrawing): Html[] {
  const copiesOf = ({ copies = 1 }: LabelItem) => Math.max(1, Math.round(copies));
  const count = items.reduce((total, item) => total + copiesOf(item), 0);
  if (count > MAX_LABELS) throw invalid(msg('errors.labels.too_many', { count, most: MAX_LABELS }));
  return items.flatMap((item) => new Array<Html>(copiesOf(item)).fill(renderOne(item, drawing)));
}

function positionOf(slot: number, { width, height }: LabelTemplate, page: LabelGeometry): string {
  const left = page.marginSide + (slot % page.columns) * (width + page.gapX) + page.offsetX;
  const top = page.marginTop + Math.floor(slot / page.columns) * (height + page.gapY) + page.offsetY;
  return `left:${roundTo(left, 3)}mm;top:${roundTo(top, 3)}mm`;
}

/** Pages that are scrolled out of sight are not laid out, which keeps a preview of thousands of labels quick. */
const PREVIEW_CSS = `@media screen{
html{background:#d4d4d8}body{padding:4mm 0}
::-webkit-scrollbar{width:4px;height:4px}::-webkit-scrollbar-thumb{background:#71717a;border-radius:2px}
.pg{margin:0 auto 4mm;box-shadow:0 1px 3px #0003;content-visibility:auto}
.lbl{box-shadow:inset 0 0 0 .1mm #0002}}`;

/**
 * Guides are outlines, because a border would take room from the lines and move the boxes of the free layout.
 * Lines without room go into a second column, out of sight: clipping the height would cut the tails and lower dots of
 * the last line, which hang out of it.
 * `font-size-adjust` gives a wider substitute font the digit width of Arial, or the end of a price would be cut off.
 */
function sheetCss(template: LabelTemplate, page: LabelGeometry, { alignment, bare }: SheetOptions): string {
  const { width, height, padding } = template;
  const { pageWidth, pageHeight } = page;
  const guides = template.border && !page.roll && !alignment;
  const sheet = page.paper ? ` ${marker('paper', page.paper.toLowerCase())}` : '';
  return `${marker('label', `${pageWidth}x${pageHeight}x${page.gapY}`)} ${marker('dpi', page.dpi)}${sheet}
@page{size:${page.paper ?? `${pageWidth}mm ${pageHeight}mm`};margin:0}
${CRISP}
*{box-sizing:border-box}
body{margin:0;color:#000;font-family:'Helvetica Neue',Arial,sans-serif;font-size-adjust:ch-width .556}
.pg{position:relative;width:${pageWidth}mm;height:${pageHeight}mm;overflow:hidden;background:#fff}
.pg:not(:last-child){break-after:page}
.lbl{position:absolute;width:${width}mm;height:${height}mm;padding:${padding}mm;overflow:hidden;break-inside:avoid;
display:flex;flex-direction:column;justify-content:space-between;outline-offset:-.2mm${guides ? ';outline:.2mm dashed #999' : ''}}
.lbl>*{flex:none}
.lbl>:only-child:not(.fb){margin-block:auto}
.t{columns:1;column-fill:auto;overflow-x:clip;line-height:${LINE};overflow-wrap:anywhere;unicode-bidi:plaintext}
.b{display:flex;justify-content:center}
.lbl>.b{margin-inline:-${padding}mm}
.b svg{max-width:100%;height:auto}
.up{align-items:center}
.up svg{flex:none;max-width:none;rotate:90deg}
.bad{font-size:7pt;font-family:monospace;text-align:center;color:#c00;overflow-wrap:anywhere}
.fb{position:absolute;display:flex;align-items:center}
.fb>*{width:100%}
.slot{outline:.2mm solid #000}
.n{font-size:9pt;font-weight:700;text-align:center}
${bare ? '' : PREVIEW_CSS}`;
}
