/*
 * Builds the style sheet of the printed quote from layers: the letter's base, the quote's own
 * rules, then changes for a roll and for the chosen design. Most rules repeat the same selectors,
 * so the later layer wins and the order in `quoteCss` matters.
 */
import type { PaperSpec } from '../../../../shared/printing/paper.ts';
import type { ReceiptDesign } from '../../../../shared/printing/receiptLayout.ts';
import { rollLinesCss } from '../columns.ts';
import type { DocWords } from '../docWords.ts';
import { letterCss } from '../letter.ts';

const QUOTE = `.logo{max-width:180px;max-height:80px}
.brand{font-size:18pt}
.kind{font-size:15pt}
.stamp{display:inline-block;margin-top:6px;padding:1px 8px;border:2px solid #111;border-radius:4px;font-weight:700;letter-spacing:1px;text-transform:uppercase}
.parties,.signatures{display:grid;grid-template-columns:1fr 1fr}
.parties{gap:24px;margin-top:22px}
.lines{margin-top:18px}
.totals{width:46%;margin-top:14px;margin-inline-start:auto;break-inside:avoid}
.totals td{padding-block:3px;border:0;overflow-wrap:normal}
.grand td{padding-top:6px;border-top:2px solid #111;font-size:1.2em;font-weight:700}
.note{margin-top:18px}
.closing{margin-top:26px;break-inside:avoid}
.standing{padding:8px 0 4px;border-top:1px solid #ddd}
.signatures{gap:40px;margin-top:34px}
.signatures>div{margin-top:14px;padding-top:4px;border-top:1px solid #111}`;

/**
 * Overrides `QUOTE` on a roll: columns are stacked and sizes become relative to the text.
 * Signatures get a wider gap above, as the lines now stand under each other.
 */
const NARROW = `.logo{max-width:100%}
.brand{font-size:1.6em}
.kind{font-size:1.3em}
.parties,.signatures{display:block}
.party{margin-bottom:6px}
.totals{width:100%}
.signatures>div{margin-top:30px}`;

/**
 * Kept apart from `COMPACT` because it is for sheets only; on a roll the cells belong to
 * `rollLinesCss`.
 */
const COMPACT_CELLS = '.lines td{padding:3px 4px}.lines th{padding:4px}';
const COMPACT = '.parties{margin-top:12px}.lines,.totals{margin-top:10px}';

// A roll forces black ink on everything, which would hide white on black.
const MODERN = `.brand{font-size:1.9em}
.lines thead tr,.lines th,.grand td{border:0;background:#111;color:#fff !important}
.grand td{padding:8px}`;

export function quoteCss(words: DocWords, spec: PaperSpec, design: ReceiptDesign): string {
  // Every size but A5 gets the wider margin and larger text.
  const sheet =
    spec.size === 'a5' ? { margin: '10mm', textSize: '9.5pt' } : { margin: '16mm', textSize: '11pt' };
  // On 58 mm the value is 2 whatever the design. A wider roll gets 4, or 3 for `detailed`, whose
  // tax column makes five amounts instead of four. Layers that don't apply are false and are
  // filtered out before joining.
  return [
    letterCss(words, spec, sheet),
    QUOTE,
    spec.thermal && NARROW,
    spec.thermal && rollLinesCss(spec.size === 58 ? 2 : design === 'detailed' ? 3 : 4),
    design === 'compact' && COMPACT,
    design === 'compact' && !spec.thermal && COMPACT_CELLS,
    design === 'modern' && MODERN,
  ]
    .filter(Boolean)
    .join('\n');
}
