/** The designer's changes to the receipt settings. None of them changes its input. */

import { paperSpec } from '../../../../shared/printing/paper.ts';
import {
  RECEIPT_ELEMENTS,
  RECEIPT_LIMITS,
  type ReceiptElement,
  type ReceiptLayout,
} from '../../../../shared/printing/receiptLayout.ts';
import {
  defaultReceiptLayout,
  resolveReceiptLayout,
} from '../../../../shared/printing/receiptLayoutRules.ts';
import type { PaperSize, ReceiptSettings } from '../../../../shared/settings/receipt.ts';

/** What the designer's cards get: the unsaved settings, and the way to change them. */
export type DesignerProps = { receipt: ReceiptSettings; setReceipt: (receipt: ReceiptSettings) => void };

/** These parts also have an older switch of their own, which hides them whatever the layout says. */
const LEGACY: Readonly<Partial<Record<ReceiptElement, keyof ReceiptSettings>>> = {
  logo: 'show_logo',
  tax_id: 'show_tax_id',
  cashier: 'show_cashier',
};

export function printableLimits(paper: PaperSize): { min: number; max: number } {
  return paper === 58 ? RECEIPT_LIMITS.printable_58 : RECEIPT_LIMITS.printable_80;
}

/** Of a roll, in millimetres. */
export function printableWidth(receipt: ReceiptSettings): number {
  return resolveReceiptLayout(receipt).printable_mm ?? paperSpec(receipt.paper_width).printableMm;
}

/** The first change stores the whole layout. */
export function withLayout(receipt: ReceiptSettings, change: Partial<ReceiptLayout>): ReceiptSettings {
  return { ...receipt, layout: { ...resolveReceiptLayout(receipt), ...change } };
}

export function setShown(receipt: ReceiptSettings, part: ReceiptElement, on: boolean): ReceiptSettings {
  const before = resolveReceiptLayout(receipt).hidden;
  const hidden = RECEIPT_ELEMENTS.filter((element) => (element === part ? !on : before.includes(element)));
  const flag = LEGACY[part];
  return { ...withLayout(receipt, { hidden }), ...(flag && { [flag]: on }) };
}

/** The paper's own layout with every part shown. The design, the code and the texts stay. */
export function defaultLayoutReceipt(receipt: ReceiptSettings): ReceiptSettings {
  const layout = defaultReceiptLayout(receipt.paper_width);
  return { ...receipt, layout, show_logo: true, show_tax_id: true, show_cashier: true };
}
