/**
 * Fits the lines of a label into its height or into their boxes. Widths are estimated from the number of characters,
 * without a font, so that the designer and the printout get the same figures.
 */

import { clamp, roundHalfUp, roundTo } from '../rounding.ts';
import type { LabelBlock, LabelBox, LabelField, LabelSize, LabelTemplate } from './template.ts';

const MM_PER_PT = 0.3528;
/** The line height, as a multiple of the text size. */
export const LINE = 1.12;
const SMALLEST_TEXT_PT = 4;
const SMALLEST_BAR_HEIGHT = 3;
/** By how many millimetres lines may overrun and still count as fitting. */
const SLACK = 0.05;
/** Chinese, Japanese and Korean characters are as wide as they are high. */
const SQUARE_CHARACTERS = /[\u3000-\u9fff\uac00-\ud7af\uff01-\uff60]/g;

/** Texts of typical length, for placing boxes without a product. */
const SAMPLE: Partial<Record<LabelField, string>> = {
  business: 'Shop name',
  name: 'Product name',
  variant: 'M / Blue',
  category: 'Category',
  price: '00,000.00',
  wholesale: '00,000.00',
  code: '5901234123457',
  sku: 'SKU-0000',
  date: '2026-01-01',
  expiry: '2026-01-01',
  batch: 'B-0000',
  collection: 'Collection',
  style: 'ST-00',
};

export function lineHeightMm(pt: number): number {
  return pt * MM_PER_PT * LINE;
}

function textWidthMm(text: string, pt: number, weight = 600): number {
  const square = text.match(SQUARE_CHARACTERS)?.length ?? 0;
  return (square + (text.length - square) * (weight >= 700 ? 0.6 : 0.55)) * pt * MM_PER_PT;
}

/** The height of the digits under the bars. */
export function barcodeTextHeight({ barcode }: LabelTemplate): number {
  return barcode.showText ? barcode.textSize * 0.42 + 0.6 : 0;
}

export function scaledSize(pt: number, scale: number): number {
  return clamp(roundHalfUp(pt * scale * 4) / 4, SMALLEST_TEXT_PT, pt);
}

export function scaledBarHeight(height: number, scale: number): number {
  return clamp(roundTo(height * scale, 1), SMALLEST_BAR_HEIGHT, height);
}

/** `heights` and `lines` have an entry for each shown block. */
export type StackFit = { scale: number; overflow: boolean; heights: number[]; lines: number[] };

/** The largest scale, up to 1, at which the shown lines fit one under the other. A text takes two lines at most. */
export function fitStack(
  template: LabelTemplate,
  shown: readonly LabelBlock[],
  texts: readonly (string | null | undefined)[],
): StackFit {
  const room = template.height - 2 * template.padding;
  const width = template.width - 2 * template.padding;

  function measure(scale: number) {
    const blocks = shown.map((block, index) => {
      if (block.field === 'barcode') {
        return {
          lines: 0,
          height: scaledBarHeight(template.barcode.height, scale) + barcodeTextHeight(template),
        };
      }
      const text = texts[index];
      if (!text) return { lines: 0, height: 0 };
      const size = scaledSize(block.size, scale);
      const lines = textWidthMm(text, size, block.weight) > width * 1.01 ? 2 : 1;
      return { lines, height: lines * lineHeightMm(size) };
    });
    const heights = blocks.map(({ height }) => height);
    return { overflow: sum(heights) > room + SLACK, heights, lines: blocks.map(({ lines }) => lines) };
  }

  const whole = measure(1);
  if (!whole.overflow) return { scale: 1, ...whole };
  let [low, high] = [0.2, 1];
  for (let step = 0; step < 12; step++) {
    const middle = (low + high) / 2;
    if (measure(middle).overflow) high = middle;
    else low = middle;
  }
  return { scale: Math.floor(low * 100) / 100, ...measure(low) };
}

/** The largest size, up to `pt`, at which a text fits a box on as many lines as the box holds. */
export function fitTextToBox(
  text: string,
  pt: number,
  weight: number | undefined,
  box: LabelBox,
): { size: number; lines: number; overflow: boolean } {
  for (let size = pt; size >= SMALLEST_TEXT_PT; size -= 0.25) {
    const lines = Math.floor((box.h + SLACK) / lineHeightMm(size));
    if (lines >= 1 && textWidthMm(text, size, weight) <= box.w * lines)
      return { size, lines, overflow: false };
  }
  const lines = Math.max(1, Math.floor(box.h / lineHeightMm(SMALLEST_TEXT_PT)));
  return { size: Math.min(pt, SMALLEST_TEXT_PT), lines, overflow: true };
}

/** Every block with the box in which the stacked layout draws it. Hidden and empty ones get boxes from the top. */
export function defaultBoxes(template: LabelTemplate): (LabelBlock & { box: LabelBox })[] {
  const { blocks, width, height, padding } = template;
  const shown = blocks.filter((block) => block.show);
  const texts = shown.map(({ field, text }) => (field === 'custom' ? text?.trim() : SAMPLE[field]));
  const { heights } = fitStack(template, shown, texts);
  const left = Math.max(0, height - 2 * padding - sum(heights));
  const filled = heights.filter((blockHeight) => blockHeight > 0).length;
  const spare = filled > 1 ? left / (filled - 1) : 0;
  const boxAt = (y: number, h: number) => roundBox({ x: padding, y, w: width - 2 * padding, h });

  let top = padding + (filled === 1 ? left / 2 : 0);
  let fallbackTop = padding;
  return blocks.map((block) => {
    const stackedHeight = block.show ? heights.shift() : 0;
    if (stackedHeight) {
      const box = boxAt(top, stackedHeight);
      top += stackedHeight + spare;
      return { ...block, box };
    }
    const h = roundTo(lineHeightMm(Math.max(6, block.size)), 1);
    const box = boxAt(Math.min(fallbackTop, height - h), h);
    fallbackTop += h;
    return { ...block, box };
  });
}

/** The blocks with their boxes moved and stretched from one label size to another. */
export function scaleBoxes(blocks: LabelBlock[], from: LabelSize, to: LabelSize): LabelBlock[] {
  if (!(from.width > 0 && from.height > 0)) return blocks;
  const [across, down] = [to.width / from.width, to.height / from.height];
  return blocks.map((block) => {
    if (!block.box) return block;
    const { x, y, w, h } = block.box;
    return { ...block, box: roundBox({ x: x * across, y: y * down, w: w * across, h: h * down }) };
  });
}

export function roundBox({ x, y, w, h }: LabelBox, decimals = 1): LabelBox {
  return {
    x: roundTo(x, decimals),
    y: roundTo(y, decimals),
    w: roundTo(w, decimals),
    h: roundTo(h, decimals),
  };
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
