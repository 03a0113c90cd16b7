/*
 * Shows one rendered label to scale and lays a button over it for each visible block that has a
 * box. Boxes are kept in millimetres: they are multiplied by the scale to be drawn, and pointer
 * distances are divided by it on the way back. Selection and boxes belong to the parent, so drags
 * and arrow keys only report through onSelect and onPlace and show once new props arrive.
 */
import { type KeyboardEvent, useRef } from 'react';

import type { LabelBox, LabelField, LabelTemplate } from '../../../../shared/labels/template.ts';
import { clamp } from '../../../../shared/rounding.ts';
import { DocumentFrame, PX_PER_MM } from '../../../features/printPreview/index.ts';
import { usePointerDrag, useWidth } from '../../../kit/index.ts';
import { type DragMode, dragBox, SNAP, stepBox } from '../boxes.ts';

type Props = {
  template: LabelTemplate;
  /** One label on a bare page of its own size. */
  html: string | undefined;
  /**
   * An index into template.blocks that counts hidden blocks too, or null when no box is selected.
   */
  selected: number | null;
  fieldName: (field: LabelField) => string;
  hint: string;
  onSelect: (index: number | null) => void;
  onPlace: (index: number, box: LabelBox) => void;
};

const SPARE_WIDTH_PX = 24;
const MAX_HEIGHT_PX = 360;

/**
 * Steps in millimetres, with y growing downwards, so up is negative.
 */
const ARROW_STEPS = new Map<string, readonly [dx: number, dy: number]>([
  ['ArrowLeft', [-SNAP, 0]],
  ['ArrowRight', [SNAP, 0]],
  ['ArrowUp', [0, -SNAP]],
  ['ArrowDown', [0, SNAP]],
]);

/** The label to scale, with a box to drag for each line. It is paper, so it is not mirrored in right-to-left languages. */
export function LabelCanvas({ template, html, selected, fieldName, hint, onSelect, onPlace }: Props) {
  const { width, height, padding, blocks } = template;
  const area = useRef<HTMLDivElement>(null);
  // Without a width yet, the scale falls back to 6. With 424 px for a label of 50 by 25 mm, the
  // width allows 400 / 50 = 8 and the height 360 / 25 = 14.4, so the scale is 8.
  const available = useWidth(area);
  /** Pixels to a millimetre. */
  const scale = available
    ? clamp(Math.min((available - SPARE_WIDTH_PX) / width, MAX_HEIGHT_PX / height), 2, 16)
    : 6;

  const { grip } = usePointerDrag<{ index: number; mode: DragMode; box: LabelBox }>({
    onStart: ({ index }) => onSelect(index),
    // Pixels become millimetres here: at a scale of 8, a drag of 40 px is 5 mm.
    onMove: ({ item, dx, dy }) =>
      onPlace(item.index, dragBox(item.box, item.mode, dx / scale, dy / scale, template)),
    // The item still holds the box it was gripped with, which undoes the drag.
    onCancel: ({ index, box }) => onPlace(index, box),
  });

  function onKeyDown(event: KeyboardEvent, index: number, box: LabelBox) {
    const step = ARROW_STEPS.get(event.key);
    // Other keys, such as Tab, keep their usual effect.
    if (!step) return;
    // The arrow keys would otherwise scroll the drawer as well.
    event.preventDefault();
    onPlace(index, stepBox(box, event.shiftKey ? 'resize' : 'move', ...step, template));
  }

  return (
    <div ref={area} className="label-canvas-area">
      <div
        className="label-canvas"
        dir="ltr"
        style={{ width: width * scale, height: height * scale }}
        onPointerDown={() => onSelect(null)}
      >
        {html && <DocumentFrame inert html={html} title={hint} pageWidth={width * PX_PER_MM} />}
        <div className="label-canvas-margin" style={{ inset: padding * scale }} />
        {blocks.map(
          ({ field, show, box }, index) =>
            show &&
            box && (
              <button
                key={index}
                type="button"
                className="label-box"
                aria-label={fieldName(field)}
                aria-pressed={selected === index}
                {...grip(
                  { index, box, mode: 'move' },
                  { left: box.x * scale, top: box.y * scale, width: box.w * scale, height: box.h * scale },
                )}
                onFocus={() => onSelect(index)}
                onKeyDown={(event) => onKeyDown(event, index, box)}
              >
                {selected === index && <span className="label-box-name">{fieldName(field)}</span>}
                <span className="label-box-handle" {...grip({ index, box, mode: 'resize' })} />
              </button>
            ),
        )}
      </div>
      <p className="label-note">{hint}</p>
    </div>
  );
}
