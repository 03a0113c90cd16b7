/*
 * Writes the style sheet of a roll receipt. Text size comes from the printable width and the
 * characters wanted per line, logo size from the column width, and spacing passes through a shared
 * scaling function. The base rules come first, then those of the design, then the wrapping rules
 * for narrow paper; later rules override earlier ones of equal weight, so this order matters.
 */
import { THERMAL_FONT } from '../../../../shared/printing/pageCss.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { RECEIPT_CODE_CSS } from './code.ts';
import { layoutPageCss, rollWidths } from './layout.ts';
import { charactersAcross, charsPerLine, type ReceiptParts } from './parts.ts';

/** A fixed-width character is this wide, relative to its font size. */
const CHARACTER_WIDTH = 0.6;

/** With fewer characters across, a large amount leaves no room for its label, and so may go under it. */
const SIDE_BY_SIDE_CHARACTERS = 30;
/**
 * Turns rows into wrapping flex lines, with `!important` to beat the full-width first cells. In
 * the grand total the label takes 99 parts of the spare room and the amount 1, yet an amount that
 * wraps alone fills its whole line.
 */
const WRAPPING_ROWS = `
tr{display:flex;flex-wrap:wrap}
table tr :is(td,th){flex:1 1 auto;width:auto !important}
table tr .amount{flex:0 1 auto;margin-inline-start:auto;white-space:normal}
.totals .grand .amount{flex-grow:1}.totals .grand td:first-child{flex-grow:99}`;

export function rollCss(parts: ReceiptParts): string {
  const { layout, settings, g, face } = parts;
  const { printable, column } = rollWidths(parts);
  // Millimetres per character divided by the character's relative width. For 72 mm and 48
  // characters at scale 100 that is 72 / (0.6 × 48) = 2.5 mm; scale 120 makes it 3 mm.
  const textSize = roundTo(
    (printable / (CHARACTER_WIDTH * charsPerLine(settings))) * (layout.font_scale / 100),
    2,
  );
  // Sixty per cent of the column at scale 100, and never wider than the column: of 70 mm, scale
  // 100 gives 42, while scale 200 would give 84 and is cut to 70.
  const logoWidth = Math.min(column, Math.round((column * 0.6 * layout.logo_scale) / 100));
  const logoHeight = Math.round((70 * layout.logo_scale) / 100);
  const centred = layout.header_align === 'center';

  return `${layoutPageCss(parts)}
${RECEIPT_CODE_CSS}
body{${face(THERMAL_FONT, parts)}font-size:${textSize.toFixed(2)}mm;line-height:${g(1.35)};color:#000;overflow-wrap:anywhere}
b,.strong{font-weight:700}
hr{margin:${g(6)}px 0;border:0;border-top:1px dashed #000}
table{width:100%;border-collapse:collapse}
tr{break-inside:avoid}
td,th{padding:${g(2)}px 0;vertical-align:top;text-align:start}
th{border-bottom:1px solid #000;font-size:.85em;text-transform:uppercase;white-space:nowrap}
.amount{padding-inline-start:8px;text-align:end;white-space:nowrap}
.centre{text-align:center}
.muted{font-size:.9em;color:#333;text-wrap:balance}
.note{font-size:.85em;color:#111}
.head{text-align:${centred ? 'center' : 'start'}}
.logo{display:block;max-width:${logoWidth}mm;max-height:${logoHeight}px;margin:0 ${centred ? 'auto' : 0} ${g(6)}px}
.brand{margin-bottom:${g(2)}px;font-size:1.45em;font-weight:700}
.badge{display:inline-block;margin-top:${g(4)}px;padding:1px 6px;border:1px solid #000;font-size:.8em}
.voided{font-weight:700;letter-spacing:2px}
.facts td{white-space:nowrap}
.facts .amount{white-space:normal}
.items td:first-child,.totals td:first-child{width:100%}
.items .discount{padding-top:0}
.counts{display:flex;justify-content:space-between;font-size:.9em}
.totals td,.payments td{padding-block:${g(1)}px}
.totals td:first-child{padding-inline-end:8px;text-align:end}
.totals .grand td{padding-top:${g(4)}px;border-top:1px solid #000;font-size:1.15em;font-weight:700}
.payments .amount{white-space:normal;overflow-wrap:normal}
.saved{margin-top:${g(4)}px;font-weight:700;text-align:center}
.footer{margin-top:${g(8)}px;font-size:.9em}
.number{margin-top:${g(6)}px}
${designCss(parts)}${charactersAcross(parts) < SIDE_BY_SIDE_CHARACTERS ? WRAPPING_ROWS : ''}`;
}

/**
 * Holds only what differs from the base rules. A design other than compact or modern adds nothing.
 */
function designCss({ design, g }: ReceiptParts): string {
  if (design === 'compact') {
    return `body{line-height:${g(1.2)}}
hr{margin:${g(3)}px 0}
td{padding-block:${g(1)}px}
.brand{font-size:1.25em}
.items td{padding-top:${g(3)}px}
.totals .grand td{border-top-style:dashed}`;
  }
  if (design !== 'modern') return '';
  // The white has to outrank the rule that prints everything on a roll in black.
  return `hr{border-top-style:solid}
th{border-bottom-width:2px}
.brand{font-size:1.6em;letter-spacing:.5px}
.heading{margin:${g(6)}px 0 ${g(2)}px;font-size:.8em;font-weight:700;letter-spacing:1px;text-transform:uppercase}
.totals .grand td{padding:${g(5)}px;background:#000;color:#fff !important;font-size:1.35em}`;
}
