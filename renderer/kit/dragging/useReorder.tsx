import { GripVertical } from 'lucide-react';
import { useId } from 'react';
import { Icon } from '../buttons/Icon.tsx';
import { type Drag, usePointerDrag } from './usePointerDrag.ts';
import './reorder.css';

/**
 * Lets the rows of a list be dragged onto each other. Spread `row(index)` on each row and draw `grip(index, title)`
 * in it. The keyboard needs the list's own up and down buttons.
 */
export function useReorder(onMove: (from: number, to: number) => void) {
  const list = useId();

  function targetOf({ x, y, item }: Drag<number>): number | null {
    const row = document.elementFromPoint(x, y)?.closest<HTMLElement>(`[data-reorder="${list}"]`);
    const index = row ? Number(row.dataset.index) : item;
    return index === item ? null : index;
  }

  const { drag, grip } = usePointerDrag<number>({
    onDrop(dropped) {
      const to = targetOf(dropped);
      if (to !== null) onMove(dropped.item, to);
    },
  });
  const target = drag && targetOf(drag);

  return {
    row: (index: number) => ({
      'data-reorder': list,
      'data-index': index,
      'data-dragged': drag?.item === index ? '' : undefined,
      'data-drop': drag && target === index ? (index > drag.item ? 'after' : 'before') : undefined,
    }),
    grip: (index: number, title: string) => (
      <span className="reorder-grip" title={title} {...grip(index)}>
        <Icon icon={GripVertical} />
      </span>
    ),
  };
}

/** The list with one item taken out and put back at another index. An index outside the list changes nothing. */
export function moveItem<Item>(items: readonly Item[], from: number, to: number): Item[] {
  if (!(from in items) || !(to in items)) return [...items];
  return items.toSpliced(from, 1).toSpliced(to, 0, items[from]!);
}
