/** The designer's changes to a template. Each answers a new one. */

import type { PrintPlan } from '../../../main/services/printing/records.ts';
import { defaultBoxes, lineHeightMm, scaleBoxes } from '../../../shared/labels/fitting.ts';
import { DEFAULT_DPI } from '../../../shared/labels/geometry.ts';
import type { LabelStock } from '../../../shared/labels/stocks.ts';
import {
  type LabelBlock,
  type LabelField,
  type LabelTemplate,
  PLAIN_SHEET_LAYOUT,
} from '../../../shared/labels/template.ts';
import { roundTo } from '../../../shared/rounding.ts';
import { placeBox } from './boxes.ts';

export type TemplateEditor = { template: LabelTemplate; onChange: (template: LabelTemplate) => void };

const ROLL_LAYOUT = { columns: 1, rows: 0, marginTop: 0, marginSide: 0, gap: 2, gapY: 2 } as const;
const NEW_LINE_PT = 8;

/** A size or layout of the shop's own, which no longer is that of a stock. */
export function withOwnSize(template: LabelTemplate, patch: Partial<LabelTemplate>): LabelTemplate {
  return resized(template, { ...patch, stock: undefined });
}

export function withPaper(template: LabelTemplate, page: LabelTemplate['page']): LabelTemplate {
  if (page === template.page) return template;
  const layout = page === 'roll' ? ROLL_LAYOUT : template.page === 'roll' ? PLAIN_SHEET_LAYOUT : {};
  return withOwnSize(template, { ...layout, page });
}

export function applyLabelStock(template: LabelTemplate, stock: LabelStock): LabelTemplate {
  const { id, kind, width, height, columns, rows, marginTop, marginSide, gapX, gapY } = stock;
  return resized(template, {
    ...{ width, height, columns, rows, marginTop, marginSide, gapY },
    stock: id,
    page: kind === 'roll' ? 'roll' : 'a4',
    gap: gapX,
    border: false,
    dpi: template.dpi ?? DEFAULT_DPI[kind],
  });
}

export function withBlock(template: LabelTemplate, index: number, patch: Partial<LabelBlock>): LabelTemplate {
  return {
    ...template,
    blocks: template.blocks.map((block, at) => (at === index ? { ...block, ...patch } : block)),
  };
}

export function addBlock(template: LabelTemplate, field: LabelField): LabelTemplate {
  const { width, height, padding, freeform, blocks } = template;
  const block: LabelBlock = { field, show: true, size: NEW_LINE_PT, weight: 600, align: 'center' };
  if (freeform) {
    const h = roundTo(lineHeightMm(NEW_LINE_PT), 1);
    block.box = placeBox(
      { x: padding, y: roundTo((height - h) / 2, 1), w: width - 2 * padding, h },
      template,
    );
  }
  return { ...template, blocks: [...blocks, block] };
}

/** Switched off, the boxes stay in the template, so that switching on again finds them. */
export function arrangeFreely(template: LabelTemplate, on: boolean): LabelTemplate {
  if (!on) return { ...template, freeform: undefined };
  const free = { ...template, freeform: true };
  return template.blocks.some(({ show, box }) => show && !box) ? restack(free) : withBoxesInside(free);
}

/** Every box goes back to where the stacked layout has its line. */
export function restack(template: LabelTemplate): LabelTemplate {
  return withBoxesInside({ ...template, blocks: defaultBoxes(template) });
}

/** On a roll, bars are whole dots of the printer that the labels go to. */
export function onPrinter(template: LabelTemplate, plan: PrintPlan | null): LabelTemplate {
  const dpi = plan?.targets.find(({ available }) => available)?.dpi;
  return dpi && template.page === 'roll' ? { ...template, dpi } : template;
}

/** One label alone on a page of its own size. */
export function singleLabel(template: LabelTemplate, dpi: number): LabelTemplate {
  return { ...template, page: 'roll', columns: 1, marginSide: 0, offsetX: 0, offsetY: 0, dpi };
}

function resized(template: LabelTemplate, patch: Partial<LabelTemplate>): LabelTemplate {
  const next = { ...template, ...patch };
  if (!next.freeform || (next.width === template.width && next.height === template.height)) return next;
  return withBoxesInside({ ...next, blocks: scaleBoxes(next.blocks, template, next) });
}

/** A box outside the label can't be reached, and the main process refuses one that has shrunk to nothing. */
function withBoxesInside(template: LabelTemplate): LabelTemplate {
  const blocks = template.blocks.map((block) =>
    block.box ? { ...block, box: placeBox(block.box, template) } : block,
  );
  return { ...template, blocks };
}
