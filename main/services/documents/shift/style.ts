/*
 * Chooses the style sheet of a shift report and the head blocks it prints. With a designed receipt
 * layout, its page rules, order and scale are reused; without one, plain page rules and the
 * business block serve. Both ways end in the same report rules, with lengths passed through a
 * scaling function.
 */
import { THERMAL_FONT } from '../../../../shared/printing/pageCss.ts';
import type { PaperSpec } from '../../../../shared/printing/paper.ts';
import type { ReceiptBlock } from '../../../../shared/printing/receiptLayout.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import type { DocWords } from '../docWords.ts';
import { plainPageCss } from '../page.ts';
import { IDENTITY_BLOCKS, layoutOf, layoutPageCss } from '../receipt/layout.ts';
import { SLIP_CSS } from '../slips/base.ts';

export type HeadBlock = (typeof IDENTITY_BLOCKS)[number];

/**
 * Base text size in points by paper size, before the layout's scale.
 */
const TEXT_POINTS = { 58: 8.5, 80: 10, a5: 10, a4: 11, letter: 11 };

/** A shop that designed its receipts gets its shift reports in the same look. `head` lists the blocks that print. */
export function styleOf(
  receipt: ReceiptSettings | null | undefined,
  spec: PaperSpec,
  words: DocWords,
): { css: string; head: HeadBlock[] } {
  if (!receipt?.layout)
    return { css: plainPageCss(spec, words) + reportCss((length) => length), head: ['business'] };

  // The paper being printed replaces the receipt's own width, so a roll design can also dress an
  // A4 page.
  const applied = layoutOf({ ...receipt, paper_width: spec.size });
  const { layout, on, g, face } = applied;
  // On A4 a scale of 90 gives 11 × 90 / 100 = 9.9pt.
  const textSize = roundTo((TEXT_POINTS[spec.size] * layout.font_scale) / 100, 2);
  const body = `body{${face(THERMAL_FONT, words)}font-size:${textSize}pt;line-height:${g(spec.thermal ? 1.4 : 1.45)};color:#000}`;
  // Business stays even when the layout switches it off.
  return {
    css: layoutPageCss(applied) + body + reportCss(g),
    head: layout.order.filter(isHeadBlock).filter((block) => block === 'business' || on(block)),
  };
}

function isHeadBlock(block: ReceiptBlock): block is HeadBlock {
  return IDENTITY_BLOCKS.some((identity) => identity === block);
}

function reportCss(g: (length: number) => number): string {
  return `
${SLIP_CSS}
main{max-width:130mm;margin:0 auto}
hr{margin:${g(6)}px 0}
th{border-bottom:1px solid #000;white-space:nowrap}
.logo{display:block;max-width:60%;max-height:70px;margin:0 auto ${g(6)}px}
.heading{margin-bottom:${g(2)}px;font-weight:700}
.heading,.caption,.product{break-after:avoid}
.figures{break-inside:avoid}
.note{font-size:.85em}
.product td{padding:${g(4)}px 0 0}
.times td:first-child{padding-inline-start:1em}
.products td:first-child{width:100%}
.signature{padding-top:${g(14)}px;overflow-wrap:break-word}`;
}
