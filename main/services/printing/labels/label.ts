/** The inside of one label. Its classes are styled in `sheet.ts`. */

import { type Html, type HtmlContent, html, rawHtml } from '../../../../shared/html.ts';
import {
  barcodeTextHeight,
  defaultBoxes,
  fitStack,
  fitTextToBox,
  LINE,
  scaledBarHeight,
  scaledSize,
} from '../../../../shared/labels/fitting.ts';
import type { LabelBlock, LabelField, LabelTemplate } from '../../../../shared/labels/template.ts';
import { labelWarning } from '../../../../shared/labels/warnings.ts';
import { barcodeProblem } from '../../../../shared/printing/barcodes/symbologies.ts';
import { roundHalfUp, roundTo } from '../../../../shared/rounding.ts';
import { type DocumentCurrency, fmt } from '../../documents/format.ts';
import { type BarcodeRoom, drawBarcode, leastBarcodeWidth, type NoteWarning } from './barcode.ts';
import type { LabelItem } from './records.ts';

export type LabelContext = { businessName?: string; today?: string };

/** What all labels of one document have in common. */
export type LabelDrawing = {
  template: LabelTemplate;
  currency: DocumentCurrency;
  context: LabelContext;
  /**
   * Bars are whole printer dots wide, so the same template can give another bar width at another
   * resolution.
   */
  dpi: number;
  /**
   * Called while a label is drawn. A warning doesn't stop the drawing.
   */
  note: NoteWarning;
};

/**
 * Text of 10 pt may shrink to 8.5 pt to make room for an upright barcode. If it had to shrink
 * further, the barcode lies flat.
 */
const LEAST_SCALE_BESIDE_UPRIGHT = 0.85;

type FieldText = (item: LabelItem, drawing: LabelDrawing, block: LabelBlock) => string | null | undefined;

const FIELD_TEXTS: Record<LabelField, FieldText> = {
  business: (_, { context }) => context.businessName,
  name: nameToTellApart,
  variant: (item) => item.variant,
  category: (item) => item.category,
  price: (item, drawing) => priceText(item.selling_price, drawing),
  wholesale: (item, drawing) => priceText(item.wholesale_price, drawing),
  // The bars are drawn apart from the texts. `blockText` turns this null into an empty string,
  // which holds the block's place in the list of texts.
  barcode: () => null,
  code: codeOf,
  sku: (item) => item.sku,
  date: (_, { context }) => context.today,
  expiry: (item) => item.expiry_date,
  batch: (item) => item.batch_no,
  collection: (item) => item.collection,
  style: (item) => item.style_code,
  custom: (_item, _drawing, block) => block.text?.trim(),
};

/** Goods without a price of their own get one at the till or have it by size, and are not free. */
function priceText(price: number | null | undefined, { currency }: LabelDrawing): string | null {
  return price ? fmt(price, currency) : null;
}

/** The size comes first where the label has no line for it: a long name is cut at its end. */
function nameToTellApart({ name, variant }: LabelItem, { template }: LabelDrawing): string {
  // A hidden variant block counts as no line: variant "XL" of "Shirt" then gives "XL · Shirt".
  const hasLine = template.blocks.some(({ field, show }) => field === 'variant' && show);
  return variant && !hasLine ? `${variant} · ${name}` : name;
}

export function renderOne(item: LabelItem, drawing: LabelDrawing): Html {
  return html`${drawing.template.freeform ? renderFree(item, drawing) : renderStacked(item, drawing)}`;
}

function renderStacked(item: LabelItem, drawing: LabelDrawing): HtmlContent {
  const { template, note } = drawing;
  const shown = template.blocks.filter((block) => block.show);
  // `shown`, `texts` and `lines` share one index, so blocks without text must stay in the lists.
  const texts = shown.map((block) => blockText(block, item, drawing));
  const upright = uprightBarcode(item, shown, texts, drawing);
  // The fit of an upright barcode was made for the height that it leaves free, so it must not be
  // worked out again for the whole label.
  const { scale, overflow, lines } = upright?.fit ?? fitStack(template, shown, texts);
  // Overflow hides the milder warning. Without it, a scale of 0.92 is noted as 92 percent.
  if (overflow) note(labelWarning('content_tall', { name: item.name }));
  else if (scale < 1)
    note(labelWarning('content_fitted', { name: item.name, percent: roundHalfUp(scale * 100) }));

  return shown.map((block, index) => {
    if (block.field === 'barcode' && upright) return upright.barcode;
    if (block.field === 'barcode') {
      // The bars lose height at the same scale as the texts, while their width is settled in
      // `drawBarcode`.
      const height = scaledBarHeight(template.barcode.height, scale);
      return barcodeBlock(item, { width: template.width, margin: template.padding, height }, drawing);
    }
    const text = texts[index];
    return text && textBlock(text, block, scaledSize(block.size, scale), lines[index]!);
  });
}

/**
 * A barcode that is too long for the width of a tall label, such as a hang tag, stands upright in it, if the other
 * lines then keep nearly their size.
 */
function uprightBarcode(
  item: LabelItem,
  shown: readonly LabelBlock[],
  texts: readonly string[],
  { template, dpi, note }: LabelDrawing,
) {
  const { width, height, padding, barcode } = template;
  const code = codeOf(item);
  // A code that can't be drawn is left to `barcodeBlock`, which prints it as text and notes the
  // warning.
  if (!code || barcodeProblem(code, barcode.symbology)) return null;
  if (!shown.some(({ field }) => field === 'barcode')) return null;
  // With 100 modules, quiet zones of 10 and 8 dots per mm, a least bar of 2 dots gives (100 + 20)
  // * 2 / 8 = 30 mm. On a label 25 mm wide and 50 mm high with 2 mm padding, that is over 25 and
  // under 46, so the barcode may stand upright and leaves 20 mm of height for the other lines.
  const length = leastBarcodeWidth(code, template, dpi);
  if (length <= width + 0.01 || length >= height - 2 * padding) return null;
  // The barcode's length is taken off the height below, so its block goes in as a text field with
  // empty text. Dropping it would shift `lines` against `shown`.
  const others = shown.map((block) =>
    block.field === 'barcode' ? { ...block, field: 'custom' as const } : block,
  );
  const fit = fitStack({ ...template, height: height - length }, others, texts);
  if (fit.overflow || fit.scale < LEAST_SCALE_BESIDE_UPRIGHT) return null;
  // Once turned, the bar height runs across the label and has to share the width with the padding
  // and the code's text.
  const across = Math.min(barcode.height, width - 2 * padding - barcodeTextHeight(template));
  // Drawn only after every return of null, since drawing notes warnings and the flat barcode would
  // note its own as well. `length` already includes the quiet zones, hence no margin.
  const svg = drawBarcode(code, template, { width: length, margin: 0, height: across }, dpi, note);
  return {
    fit,
    barcode: html`<div class="b up" style="height:${roundTo(length, 3)}mm">${rawHtml(svg)}</div>`,
  };
}

function renderFree(item: LabelItem, drawing: LabelDrawing): HtmlContent {
  const { template, note } = drawing;
  const stacked = defaultBoxes(template);
  // `stacked` is indexed by all blocks of the template, so hidden ones are passed over here and
  // not filtered out first.
  return template.blocks.map((block, index) => {
    if (!block.show) return null;
    const box = block.box ?? stacked[index]!.box;
    const inBox = (content: Html | null) =>
      content &&
      html`<div class="fb" style="left:${box.x}mm;top:${box.y}mm;width:${box.w}mm;height:${box.h}mm">${content}</div>`;
    if (block.field === 'barcode') {
      // A box 12 mm high with 3 mm of text leaves 9 mm for the bars. One of 4 mm still gets bars
      // of 2 mm.
      const height = Math.max(2, box.h - barcodeTextHeight(template));
      return inBox(barcodeBlock(item, { width: box.w, margin: 0, height }, drawing));
    }
    const text = blockText(block, item, drawing);
    if (!text) return null;
    // Each box is fitted by itself, so a long text doesn't shrink the others. Shrinking isn't
    // noted here, only overflow.
    const { size, lines, overflow } = fitTextToBox(text, block.size, block.weight, box);
    if (overflow) note(labelWarning('content_tall', { name: item.name }));
    return inBox(textBlock(text, block, size, lines));
  });
}

function blockText(block: LabelBlock, item: LabelItem, drawing: LabelDrawing): string {
  const text = FIELD_TEXTS[block.field](item, drawing, block) ?? '';
  // Capitals come before fitting because they take more room, and some letters become two, such as
  // "ß" to "SS".
  return block.uppercase ? text.toUpperCase() : text;
}

function codeOf({ barcode, sku }: LabelItem): string {
  // A barcode of only spaces counts as none and gives way to the SKU. With neither, the result is
  // empty and no barcode is drawn.
  return barcode?.trim() || sku?.trim() || '';
}

function textBlock(
  text: string,
  { weight = 600, align = 'center' }: LabelBlock,
  size: number,
  lines: number,
): Html {
  // The height limit is in em, so it follows the font size, and it must get the line count of the
  // same fit as `size`.
  return html`<div class="t" style="font-size:${size}pt;font-weight:${weight};text-align:${align};max-height:${roundTo(lines * LINE + 0.05, 2)}em">${text}</div>`;
}

/** A code that the symbology can't carry is printed as text, so that the product still gets its label. */
function barcodeBlock(
  item: LabelItem,
  room: BarcodeRoom,
  { template, dpi, note }: LabelDrawing,
): Html | null {
  const code = codeOf(item);
  if (!code) return null;
  // `drawBarcode` requires a value that has passed this check.
  if (barcodeProblem(code, template.barcode.symbology)) {
    note(labelWarning('bad_code', { code, name: item.name }));
    return html`<div class="bad">${code}</div>`;
  }
  return html`<div class="b">${rawHtml(drawBarcode(code, template, room, dpi, note))}</div>`;
}
