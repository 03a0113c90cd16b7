/** The five lines that can be moved on a roll: its margins and its printable width. All lengths are millimetres. */

import {
  marginLimit,
  oneDecimal,
  resolveReceiptLayout,
  type Side,
} from '../../../../shared/printing/receiptLayoutRules.ts';
import { RECEIPT_MIN_PRINTABLE_MM } from '../../../../shared/printing/receiptPaper.ts';
import { clamp } from '../../../../shared/rounding.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import { printableLimits, printableWidth, withLayout } from './layoutEdits.ts';

export type Handle = { name: Side | 'printable'; value: number; min: number; max: number };

const GRID = 0.5;
const LARGE_STEP = 2;

export function handlesOf(receipt: ReceiptSettings): Handle[] {
  const { margins } = resolveReceiptLayout(receipt);
  const printable = printableWidth(receipt);
  const limit = marginLimit(receipt.paper_width);
  const reach = printableLimits(receipt.paper_width);
  const room = Math.max(0, printable - RECEIPT_MIN_PRINTABLE_MM);
  const handle = (name: Handle['name'], value: number, min: number, max: number) => ({
    name,
    value,
    min: oneDecimal(min),
    max: oneDecimal(Math.max(min, max)),
  });
  return [
    handle('left', margins.left, limit.min, Math.min(limit.max, room - margins.right)),
    handle('right', margins.right, limit.min, Math.min(limit.max, room - margins.left)),
    handle('top', margins.top, limit.min, limit.max),
    handle('bottom', margins.bottom, limit.min, limit.max),
    handle(
      'printable',
      printable,
      Math.max(reach.min, margins.left + margins.right + RECEIPT_MIN_PRINTABLE_MM),
      reach.max,
    ),
  ];
}

/** The same settings come back when the line stays where it is. */
export function moveHandle(receipt: ReceiptSettings, name: Handle['name'], raw: number): ReceiptSettings {
  const { value, min, max } = handlesOf(receipt).find((handle) => handle.name === name)!;
  const mm = clamp(Math.round(raw / GRID) * GRID, min, max);
  if (mm === value) return receipt;
  if (name === 'printable') return withLayout(receipt, { printable_mm: mm });
  return withLayout(receipt, { margins: { ...resolveReceiptLayout(receipt).margins, [name]: mm } });
}

/** The printable area stays centred, so its edge moves half as far as its width changes. */
export function draggedValue({ name, value }: Handle, dx: number, dy: number): number {
  return value + { left: dx, right: -dx, top: dy, bottom: -dy, printable: 2 * dx }[name];
}

/** Undefined for a key that a slider doesn't use. */
export function keyedValue(
  { value }: Handle,
  { key, shiftKey }: { key: string; shiftKey: boolean },
): number | undefined {
  const step = shiftKey ? LARGE_STEP : GRID;
  const changes: Record<string, number> = {
    ArrowRight: step,
    ArrowUp: step,
    ArrowLeft: -step,
    ArrowDown: -step,
    PageUp: LARGE_STEP,
    PageDown: -LARGE_STEP,
    Home: -Infinity,
    End: Infinity,
  };
  return Object.hasOwn(changes, key) ? value + changes[key]! : undefined;
}
