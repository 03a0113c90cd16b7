/*
 * Fits a finished roll document to the strip of paper that a printer really reaches, and draws the
 * ruler that measures this strip. The markers in the page say what it was laid out for, and a
 * placed page gets a marker of its own, so placing it again changes nothing. The ruler carries
 * that marker from the start, because its millimetres must not be moved or scaled.
 */
import { html, rawHtml } from '../html.ts';
import { clamp, roundTo } from '../rounding.ts';
import { PRINT_PLACEMENT_LIMITS } from './documentPaper.ts';
import { marker, NOMINAL_ROLL_LENGTH } from './pageCss.ts';
import { narrowerRoll, paperOfHtml, placedPaperOfHtml, printableOfHtml } from './paper.ts';

export type RollPlacement = {
  paper_width?: number | null;
  print_left_mm?: number | null;
  print_width_mm?: number | null;
};

/** Moves and scales a roll document to where a printer really prints. Anything else comes back unchanged. */
export function placeOnRoll(page: string, printer: RollPlacement): string {
  const { print_left_mm, print_width_mm } = printer;
  const spec = paperOfHtml(page);
  if (!spec?.thermal || placedPaperOfHtml(page)) return page;
  const narrower = narrowerRoll(spec, printer);
  // Zero is a real offset, so only null or undefined count as unset. A narrower roll needs placing
  // even without settings.
  if (!narrower && (print_left_mm ?? print_width_mm ?? null) === null) return page;
  const paper = (narrower ?? spec).widthMm;
  const laidOut = printableOfHtml(page) ?? spec.printableMm;
  const usual = narrower?.printableMm ?? laidOut;
  const width = clamp(print_width_mm ?? usual, PRINT_PLACEMENT_LIMITS.printable_width.min, paper);
  // Without an offset the print is centred. The width goes first: an offset of 15 with 72 mm on an
  // 80 mm roll is cut to 8.
  const left = clamp(print_left_mm ?? (paper - width) / 2, 0, paper - width);
  // A 72 mm layout printed 76 mm wide gets 1.0556. A left edge of 3 mm is then written as 2.84,
  // which the zoom turns back into 3.
  const zoom = width / laidOut;
  // The zoom scales the margin too.
  const style = `<style>${marker('placed', paper)} @page{size:${paper}mm ${NOMINAL_ROLL_LENGTH} !important;margin:0 !important}
html{margin:0 0 0 ${roundTo(left / zoom, 2)}mm !important;zoom:${zoom.toFixed(4)}}</style>`;
  // At the end of the head the style follows the page's own rules. Without a head it goes in front
  // of everything.
  const at = Math.max(0, page.indexOf('</head>'));
  return page.slice(0, at) + style + page.slice(at);
}

/** A ruler across the whole paper. The numbers that come out show where the printer's head starts and ends. */
export function alignmentRulerHtml(paperMm: 58 | 80, printerName: string): string {
  const css = `${marker('paper', paperMm)} ${marker('placed', paperMm)}
@page{size:${paperMm}mm ${NOMINAL_ROLL_LENGTH};margin:0}
*{box-sizing:border-box}
html,body{margin:0;width:${paperMm}mm;color:#000;font-family:Arial,Helvetica,sans-serif}
.bar{border-top:3mm solid #000;margin:2mm 0}
.ruler{position:relative;height:9mm;margin:2mm 0;overflow:hidden}
.tick{position:absolute;top:0;border-left:0.25mm solid #000}
.number{position:absolute;top:5.5mm;transform:translateX(-50%);font-size:7pt;font-weight:700}
.edges{display:flex;justify-content:space-between;font-size:8pt;font-weight:700}
.note{padding:0 2mm;font-size:8pt;line-height:1.35}`;
  // One tick more than the width, so both edges have one. The last is pulled in by its own 0.25 mm
  // thickness, or the ruler's hidden overflow would cut it off.
  const marks = Array.from({ length: paperMm + 1 }, (_, mm) => [
    html`<i class="tick" style="left:${Math.min(mm, paperMm - 0.25)}mm;height:${mm % 5 === 0 ? 5 : 2.5}mm"></i>`,
    mm % 5 === 0 && mm > 0 && mm < paperMm && html`<span class="number" style="left:${mm}mm">${mm}</span>`,
  ]);
  const ruler = html`<div class="ruler">${marks}</div>`;
  return String(html`<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>Alignment test</title><style>${rawHtml(css)}</style></head><body>
<div class="bar"></div>${ruler}
<div class="edges"><span>|&lt; 0</span><span>${paperMm} &gt;|</span></div>
<p class="note"><b>Alignment test · ${printerName}</b><br>Read the first number printed on the left and the last on the right. In Settings › Printers, set <b>Print starts at</b> to the first number, and <b>Print width</b> to the last minus the first.</p>
${ruler}<div class="bar"></div>
</body></html>`);
}
