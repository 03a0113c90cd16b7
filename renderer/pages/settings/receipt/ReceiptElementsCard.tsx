/*
 * Lists the receipt's blocks in printing order, with switches for each block and its parts. Blocks
 * move by dragging or by the arrow buttons, and both ways end in `move`, which stores the new
 * order and announces it to screen readers. Order and hidden elements are read from the resolved
 * layout on each render, so the receipt stays the single source.
 */
import { ArrowDown, ArrowUp } from 'lucide-react';
import { type ReactNode, useState } from 'react';

import {
  PART_OF,
  RECEIPT_ELEMENTS,
  type ReceiptBlock,
  type ReceiptElement,
} from '../../../../shared/printing/receiptLayout.ts';
import { resolveReceiptLayout } from '../../../../shared/printing/receiptLayoutRules.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { IconButton, moveItem, Toggle, useReorder } from '../../../kit/index.ts';
import { type DesignerProps, setShown, withLayout } from './layoutEdits.ts';

/** The branch is listed where it prints, although switching the contact block off doesn't hide it. */
function partsOf(block: ReceiptBlock): ReceiptElement[] {
  // A block without parts gives an empty list, and its row then leaves out the parts container.
  return block === 'contact' ? ['branch'] : RECEIPT_ELEMENTS.filter((part) => PART_OF[part] === block);
}

/** Which parts a receipt shows, and in what order. */
export function ReceiptElementsCard({ receipt, setReceipt, save }: DesignerProps & { save: ReactNode }) {
  const { t } = useT();
  // `hidden` mixes blocks and parts in one list, which is why a single `toggle` can serve both.
  const { order, hidden } = resolveReceiptLayout(receipt);
  const [announcement, setAnnouncement] = useState('');
  const nameOf = (element: ReceiptElement) => t(`settings.receipt_config.element.${element}`);

  // Both indexes count from 0 in the order before the move. The name is read from that old order,
  // and the announced position counts from 1: moving index 2 to index 1 announces position 2.
  function move(from: number, to: number) {
    setReceipt(withLayout(receipt, { order: moveItem(order, from, to) }));
    setAnnouncement(
      t('settings.receipt_config.moved', {
        name: nameOf(order[from]!),
        position: to + 1,
        count: order.length,
      }),
    );
  }
  const reorder = useReorder(move);

  // A part is locked while its block is hidden, but its switch still shows its own state, which
  // applies again when the block returns.
  const toggle = (element: ReceiptElement) => (
    <Toggle
      key={element}
      label={nameOf(element)}
      checked={!hidden.includes(element)}
      disabled={hidden.some((block) => block === PART_OF[element])}
      onChange={(on) => setReceipt(setShown(receipt, element, on))}
    />
  );

  // Rows are keyed by block rather than index, so a row keeps its elements, and with them the
  // focus, when it moves.
  return (
    <SettingsCard
      title={t('settings.receipt_config.elements_title')}
      description={t('settings.receipt_config.elements_description')}
      footer={save}
    >
      <ol className="receipt-blocks" aria-label={t('settings.receipt_config.order_aria')}>
        {order.map((block, index) => (
          <li key={block} {...reorder.row(index)}>
            {reorder.grip(index, t('settings.receipt_config.drag_hint'))}
            {toggle(block)}
            <IconButton
              icon={ArrowUp}
              label={t('settings.receipt_config.move_up', { name: nameOf(block) })}
              disabled={index === 0}
              onClick={() => move(index, index - 1)}
            />
            <IconButton
              icon={ArrowDown}
              label={t('settings.receipt_config.move_down', { name: nameOf(block) })}
              disabled={index === order.length - 1}
              onClick={() => move(index, index + 1)}
            />
            {partsOf(block).length > 0 && <div className="receipt-parts">{partsOf(block).map(toggle)}</div>}
          </li>
        ))}
      </ol>
      <p className="visually-hidden" aria-live="polite">
        {announcement}
      </p>
    </SettingsCard>
  );
}
