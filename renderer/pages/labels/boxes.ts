/** Moving and resizing the boxes of the free layout, in millimetres. */

import { roundBox } from '../../../shared/labels/fitting.ts';
import type { LabelBox, LabelSize } from '../../../shared/labels/template.ts';
import { clamp, roundHalfUp } from '../../../shared/rounding.ts';

/** The grid of a drag and the step of an arrow key. */
export const SNAP = 0.5;
const SMALLEST = { w: 2, h: 1 };

export type DragMode = 'move' | 'resize';

const snap = (length: number) => roundHalfUp(length / SNAP) * SNAP;

/** The nearest box that lies inside the label and is large enough to take hold of. */
export function placeBox(box: LabelBox, { width, height }: LabelSize): LabelBox {
  const w = clamp(box.w, SMALLEST.w, width);
  const h = clamp(box.h, SMALLEST.h, height);
  return roundBox({ x: clamp(box.x, 0, width - w), y: clamp(box.y, 0, height - h), w, h }, 2);
}

export function dragBox(start: LabelBox, mode: DragMode, dx: number, dy: number, label: LabelSize): LabelBox {
  if (mode === 'move') return placeBox({ ...start, x: snap(start.x + dx), y: snap(start.y + dy) }, label);
  const w = clamp(snap(start.w + dx), SMALLEST.w, label.width - start.x);
  const h = clamp(snap(start.h + dy), SMALLEST.h, label.height - start.y);
  return placeBox({ ...start, w, h }, label);
}

/** A key's step, which does not snap: a box that is off the grid stays so. */
export function stepBox(box: LabelBox, mode: DragMode, dx: number, dy: number, label: LabelSize): LabelBox {
  const changed = mode === 'move' ? { x: box.x + dx, y: box.y + dy } : { w: box.w + dx, h: box.h + dy };
  return placeBox({ ...box, ...changed }, label);
}
