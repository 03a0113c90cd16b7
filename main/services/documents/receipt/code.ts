/** The barcode or QR code on a sale's receipt. */

import { localDate, type TimeZone } from '../../../../shared/days.ts';
import { fillTemplate } from '../../../../shared/fillTemplate.ts';
import { type Html, html, rawHtml } from '../../../../shared/html.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { decimalText } from '../../../../shared/money.ts';
import { encode } from '../../../../shared/printing/barcodes/encode.ts';
import { barcodeProblem } from '../../../../shared/printing/barcodes/symbologies.ts';
import { type PaperSpec, paperSpec } from '../../../../shared/printing/paper.ts';
import { DEFAULT_RECEIPT_CODE, type ReceiptCode } from '../../../../shared/printing/receiptLayout.ts';
import type { ReceiptContext } from '../../sales/records.ts';
import { renderBarcode } from '../barcode.ts';
import { line, typed } from '../page.ts';
import { qrSvg } from '../qr.ts';
import type { ReceiptCodeCheck } from '../records.ts';

/**
 * Stored settings may lack some keys or be missing altogether, so they are read through
 * `receiptCodeSettings`.
 */
type SavedCode = Partial<ReceiptCode> | null | undefined;

/**
 * The keys are also the names that a template in `text` or `caption` can refer to, so renaming one
 * breaks templates that shops have saved.
 */
export type ReceiptCodeValues = Record<'receipt_no' | 'total' | 'date' | 'branch' | 'cashier', string>;

/** In millimetres: the widest module and the height of a barcode, and the side of a QR code. */
const SIZES = {
  small: { module: 0.25, barHeight: 8, qr: 22 },
  medium: { module: 0.33, barHeight: 12, qr: 30 },
  large: { module: 0.4, barHeight: 16, qr: 38 },
};

/**
 * Code 128 needs ten blank modules on either side to be readable. They take up paper too, so they
 * count towards the width.
 */
const QUIET_MODULES = 20;
const MAX_QR_CHARACTERS = 1200;
/** The largest QR code at level M. Chinese text gets there before the limit on characters. */
const MAX_QR_BYTES = 2331;

/**
 * The QR code's SVG comes with a size in pixels; `width:100%` makes it fill its box, whose width
 * in millimetres is set in `drawCode`.
 */
export const RECEIPT_CODE_CSS = `.code{margin:8px 0 4px;text-align:center;break-inside:avoid}
.code svg{display:block;max-width:100%;height:auto;margin:0 auto}
.code .qr{max-width:100%;margin:0 auto}.code .qr svg{width:100%}
.code .value{font-weight:700;overflow-wrap:anywhere}
.code .caption{margin-top:2px;font-size:.85em;font-weight:600}`;

export function receiptCodeSettings(code: SavedCode): ReceiptCode {
  // Spreading null or undefined adds nothing, so a shop without stored settings gets the defaults.
  return { ...DEFAULT_RECEIPT_CODE, ...code };
}

export function receiptCodeValues({ sale, currency, branch, cashier }: ReceiptContext): ReceiptCodeValues {
  return {
    receipt_no: sale.receipt_no,
    total: decimalText(sale.total, currency.decimals),
    date: receiptDay(sale.created_at, currency.timeZone),
    branch: branch ?? '',
    cashier: cashier ?? '',
  };
}

function receiptDay(iso: string, timeZone: TimeZone): string {
  // A time that can't be parsed keeps its first ten characters, so a damaged record still prints a
  // receipt. Otherwise the day is the one in the shop's time zone, which near midnight can differ
  // from the day in the ISO text.
  return Number.isNaN(Date.parse(iso)) ? iso.slice(0, 10) : localDate(iso, timeZone);
}

/** What the code carries; empty when there is none. */
export function receiptCodeValue(code: SavedCode, values: ReceiptCodeValues): string {
  const { kind, content, text } = receiptCodeSettings(code);
  if (kind === 'none') return '';
  // Trimming comes after filling, so a template whose placeholders are all blank ends up empty and
  // counts as nothing to print.
  return (content === 'receipt_no' ? values.receipt_no : fillTemplate(text, values)).trim();
}

export function receiptCodeCaption(code: SavedCode, values: ReceiptCodeValues): string {
  return fillTemplate(receiptCodeSettings(code).caption.trim(), values);
}

function sizeOf(size: ReceiptCode['size']) {
  // An unknown stored size falls back to medium. `hasOwn` keeps names that every object inherits,
  // such as `toString`, from passing as sizes.
  return Object.hasOwn(SIZES, size) ? SIZES[size] : SIZES.medium;
}

/** The module width at which a barcode fits the paper, and whether a scanner still reads that. */
function barcodeFit(
  value: string,
  size: ReceiptCode['size'],
  spec: PaperSpec,
): { module: number; fits: boolean } {
  // The value must have passed `barcodeProblem` first, as both callers ensure.
  const modules = encode(value, 'code128').modules.length + QUIET_MODULES;
  // The size sets the widest module and the paper may shrink it. With 180 modules, 20 blank ones
  // and 48 mm to print on, it becomes 0.24 mm: too fine for a roll, which needs 0.25, but enough
  // for a sheet.
  const module = Math.min(sizeOf(size).module, spec.printableMm / modules);
  // Rounded down to thousandths, so that the barcode can't outgrow the paper; the tiny addition
  // stops a product just under a whole number from losing a step. `fits` uses the unrounded width.
  return { module: Math.floor(module * 1000 + 1e-9) / 1000, fits: module >= (spec.thermal ? 0.25 : 0.2) };
}

/** Why the value can't be printed as a code, in English; null when it can. */
function receiptCodeProblem(code: SavedCode, value: string, spec: PaperSpec): string | null {
  const { kind, content, size } = receiptCodeSettings(code);
  if (kind === 'none') return null;
  if (!value) {
    return content === 'receipt_no'
      ? english('errors.stored.code_no_number')
      : english('errors.stored.code_nothing_typed');
  }
  if (kind === 'qr') {
    // Both limits are needed: 800 Chinese characters are within 1200, but at three bytes each they
    // take 2400 bytes.
    const tooLong = value.length > MAX_QR_CHARACTERS || Buffer.byteLength(value) > MAX_QR_BYTES;
    return tooLong ? english('errors.stored.code_too_much') : null;
  }
  // Checked before the width, because only a value that Code 128 can hold can be measured.
  const problem = barcodeProblem(value, 'code128');
  if (problem) return english('errors.stored.code_try_qr', { problem });
  if (barcodeFit(value, size, spec).fits) return null;
  return english('errors.stored.code_too_long', { paper: spec.label });
}

export function receiptCodeFor(ctx: ReceiptContext): ReceiptCodeCheck {
  // Judged for the paper in the settings. `renderReceiptCodeHtml` judges again for the paper it is
  // given.
  const { code, paper_width } = ctx.settings;
  const value = receiptCodeValue(code, receiptCodeValues(ctx));
  return { value, problem: receiptCodeProblem(code, value, paperSpec(paper_width)) };
}

/** A value that can't be drawn prints as text. */
export function renderReceiptCodeHtml(
  code: SavedCode,
  values: ReceiptCodeValues,
  spec: PaperSpec,
): Html | null {
  const value = receiptCodeValue(code, values);
  if (!value) return null;
  const caption = receiptCodeCaption(code, values);
  const symbol = receiptCodeProblem(code, value, spec)
    ? line('value', typed(value))
    : drawCode(receiptCodeSettings(code), value, spec);
  return html`<div class="code" data-value="${value}">${symbol}${line('caption', caption && typed(caption))}</div>`;
}

/**
 * Expects a value without a problem. Kind `none` doesn't get here, since its value is empty.
 */
function drawCode({ kind, size }: ReceiptCode, value: string, spec: PaperSpec): Html {
  const { qr, barHeight } = sizeOf(size);
  if (kind === 'qr') {
    const svg = rawHtml(qrSvg(value, { size: 240, margin: 2 }));
    // A large code of 38 mm shrinks to 30 where only 30 can be printed.
    return html`<div class="qr" style="width:${Math.min(qr, spec.printableMm)}mm">${svg}</div>`;
  }
  const { module } = barcodeFit(value, size, spec);
  const textSize = spec.thermal ? 7 : 8;
  return rawHtml(renderBarcode(value, { symbology: 'code128', module, height: barHeight, textSize }).svg);
}
