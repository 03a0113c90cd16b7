/*
 * Draws the sample at the scale of the roll and turns drags and key presses on its lines into new
 * settings. Both kinds of input end in move, which lets paperHandles round and limit the value,
 * and the lines are then rebuilt from the changed receipt. Lengths stay in millimetres until the
 * last step, where they become CSS variables in screen pixels. The paper's length alone is local
 * state, measured from the page in the frame.
 */
import { type CSSProperties, useRef, useState } from 'react';

import { paperSpec } from '../../../../shared/printing/paper.ts';
import { resolveReceiptLayout } from '../../../../shared/printing/receiptLayoutRules.ts';
import { clamp } from '../../../../shared/rounding.ts';
import { useT } from '../../../core/language.ts';
import { DocumentFrame, PX_PER_MM } from '../../../features/printPreview/index.ts';
import { usePointerDrag, useWidth } from '../../../kit/index.ts';
import { type DesignerProps, printableWidth } from './layoutEdits.ts';
import { draggedValue, type Handle, handlesOf, keyedValue, moveHandle } from './paperHandles.ts';
import './paperCanvas.css';

/**
 * Drawn until the frame has reported a height other than zero.
 */
const UNMEASURED_LENGTH_MM = 140;
const SHORTEST_PAPER_MM = 60;

/** The sample on a picture of the roll, with lines that set the margins and the printable width. */
export function ReceiptPaperCanvas({
  receipt,
  setReceipt,
  html,
  title,
}: DesignerProps & { html: string; title: string }) {
  const { t } = useT();
  const box = useRef<HTMLDivElement>(null);
  // As long as there is no width, the scale below is 4. A box of 344 px with paper of 80 mm also
  // gives (344 - 24) / 80 = 4.
  const boxWidth = useWidth(box);
  const [length, setLength] = useState(UNMEASURED_LENGTH_MM);

  const paper = paperSpec(receipt.paper_width).widthMm;
  const printable = printableWidth(receipt);
  const { margins } = resolveReceiptLayout(receipt);
  /** Pixels per millimetre. */
  const scale = boxWidth ? clamp((boxWidth - 24) / paper, 2.5, 6) : 4;

  // An unchanged line returns the same object, so small pointer moves within one half-millimetre
  // step set nothing and don't ask for a new sample.
  function move(name: Handle['name'], raw: number) {
    const moved = moveHandle(receipt, name, raw);
    if (moved !== receipt) setReceipt(moved);
  }
  // Pixels must be divided by the scale first: at 4 px per mm, 8 px to the right add 2 mm to the
  // left margin, but 4 mm to the printable width.
  const { drag, grip } = usePointerDrag<Handle>({
    onMove: ({ item, dx, dy }) => move(item.name, draggedValue(item, dx / scale, dy / scale)),
    onCancel: ({ name, value }) => move(name, value),
  });

  // Not the scroll height: that is never less than the frame's own, so the paper could only grow.
  function measure(page: Document) {
    const read = () => {
      // This height is in the page's own pixels, so PX_PER_MM converts it, not the scale on the
      // screen. A height of zero keeps the last length.
      const height = page.documentElement.offsetHeight;
      if (height) setLength(Math.ceil(height / PX_PER_MM));
    };
    read();
    // Fonts that arrive late can change the line breaks and with them the height, so it is read
    // again.
    void page.fonts.ready.then(read);
  }

  const lengths = { paper, printable, length: Math.max(length, SHORTEST_PAPER_MM), ...margins };
  // The keys become the variables' names: a left margin of 3 mm at 4 px per mm gives --roll-left
  // as 12px.
  const sizes: CSSProperties = Object.fromEntries(
    Object.entries(lengths).map(([name, mm]) => [`--roll-${name}`, `${mm * scale}px`]),
  );

  return (
    <>
      <div ref={box} className="roll-box" dir="ltr">
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a form's borders */}
        <div
          className="roll"
          role="group"
          aria-label={t('settings.receipt_config.paper_aria', { paper, mm: printable })}
          style={sizes}
        >
          <div className="roll-printable">
            <DocumentFrame
              inert
              html={html}
              title={title}
              pageWidth={printable * PX_PER_MM}
              onShown={measure}
            />
            <div className="roll-margin-box" />
            {handlesOf(receipt).map((handle) => {
              const { name, value, min, max } = handle;
              const label = t(`settings.receipt_config.handle.${name}`);
              const valueText = t('settings.receipt_config.mm', { mm: value });
              return (
                <div
                  key={name}
                  {...grip(handle)}
                  className="roll-handle"
                  data-handle={name}
                  data-dragged={drag?.item.name === name ? '' : undefined}
                  role="slider"
                  tabIndex={0}
                  title={`${label}: ${valueText}`}
                  aria-label={label}
                  aria-orientation={name === 'top' || name === 'bottom' ? 'vertical' : 'horizontal'}
                  aria-valuemin={min}
                  aria-valuemax={max}
                  aria-valuenow={value}
                  aria-valuetext={valueText}
                  onPointerDownCapture={({ currentTarget }) => currentTarget.focus({ preventScroll: true })}
                  onKeyDown={(event) => {
                    // Other keys, such as Tab, must keep their usual effect, so they leave before
                    // preventDefault. Home and End give infinite values, which moveHandle limits
                    // to the line's min and max.
                    const raw = keyedValue(handle, event);
                    if (raw === undefined) return;
                    event.preventDefault();
                    move(name, raw);
                  }}
                >
                  <span className="roll-knob">
                    <span className="roll-tag">{valueText}</span>
                  </span>
                </div>
              );
            })}
          </div>
        </div>
      </div>
      <p className="field-hint" aria-live="polite">
        {t('settings.receipt_config.paper_readout', { mm: printable, ...margins })}
      </p>
    </>
  );
}
