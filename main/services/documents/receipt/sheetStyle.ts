/*
 * Writes the style sheet for receipts on sheet paper. Paper size sets the base text size and the
 * width of the totals, the design chooses between usual and compact gaps, and the modern rules are
 * added at the end. They rely on that place, since they override base rules of equal weight.
 */
import { roundTo } from '../../../../shared/rounding.ts';
import { SHEET_FONT } from '../page.ts';
import { RECEIPT_CODE_CSS } from './code.ts';
import { layoutPageCss } from './layout.ts';
import type { ReceiptParts } from './parts.ts';

export function sheetCss(parts: ReceiptParts): string {
  const { spec, layout, design, g, face } = parts;
  const small = spec.size === 'a5';
  // Points, scaled by the layout: at 110 per cent, A5 gets 11 and the other sizes 13.2.
  const textSize = roundTo(((small ? 10 : 12) * layout.font_scale) / 100, 2);
  // Takes both distances and picks one by design before scaling it. Distances that call `g`
  // directly are the same in compact as elsewhere.
  const gap = (usual: number, compact: number) => g(design === 'compact' ? compact : usual);
  // Replaces the ruled headings and grand total with white text on a dark ground.
  const modern = `.brand{font-size:1.9em;letter-spacing:.3px}
th{border-bottom:0;background:#111;color:#fff}
.totals .grand td{padding:${g(8)}px;border-top:0;background:#111;color:#fff}`;

  // On A5 the totals and payments take 60% of the width instead of 46%, and amounts get 8 px of
  // padding instead of 16, as the narrower page leaves less room for figures.
  return `${layoutPageCss(parts)}
${RECEIPT_CODE_CSS}
body{${face(SHEET_FONT, parts)}font-size:${textSize}pt;line-height:${g(1.45)};color:#111;overflow-wrap:anywhere}
b,.strong{font-weight:700}
.muted{font-size:.88em;color:#444}
.note{font-size:.85em;color:#444}
header{display:flex;justify-content:space-between;align-items:flex-start;gap:24px}
.logo{display:block;max-width:160px;max-height:70px;margin-bottom:${g(8)}px}
.brand{font-size:1.6em;font-weight:700}
.document{flex:none;max-width:50%;text-align:end}
.kind{font-size:1.3em;font-weight:700;letter-spacing:.5px;text-transform:uppercase}
.badge{display:inline-block;margin-top:${g(6)}px;padding:1px 8px;border:2px solid #111;border-radius:4px;font-weight:700;letter-spacing:1px;text-transform:uppercase}
.promo{margin-top:${g(12)}px}
.parties{display:grid;grid-template-columns:1fr 1fr;gap:24px;margin-top:${gap(20, 12)}px}
.label{font-size:.8em;letter-spacing:.6px;text-transform:uppercase;color:#444}
table{width:100%;margin-top:${gap(16, 10)}px;border-collapse:collapse}
tr,.totals,.payments,.tail{break-inside:avoid}
.work{break-after:avoid}
th{padding:${gap(6, 4)}px 4px;border-bottom:2px solid #111;font-size:.8em;letter-spacing:.5px;text-align:start;text-transform:uppercase;white-space:nowrap}
td{padding:${gap(6, 3)}px 4px;vertical-align:top}
.items td{border-bottom:1px solid #ddd}
.items td:first-child{width:100%}
.amount{padding-inline-start:${small ? 8 : 16}px;text-align:end;white-space:nowrap;font-variant-numeric:tabular-nums}
.totals,.payments{width:${small ? 60 : 46}%;margin-inline-start:auto}
.totals td{padding-block:${g(3)}px}
.totals .grand td{padding-top:${g(8)}px;border-top:2px solid #111;font-size:1.2em;font-weight:700}
.payments{margin-top:${g(8)}px}
.payments td{padding-block:${g(2)}px}
.saved{margin-top:${g(8)}px;padding-inline-end:4px;font-weight:700;text-align:end}
.returns{margin-top:${g(10)}px}
.tail{margin-top:${g(22)}px;padding-top:${g(10)}px;border-top:1px solid #ddd;text-align:center}
${design === 'modern' ? modern : ''}`;
}
