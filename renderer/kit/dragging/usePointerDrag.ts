import { type CSSProperties, type PointerEvent, useEffect, useEffectEvent, useState } from 'react';

/** A drag under way, in the window's own pixels: right is positive in every language. */
export type Drag<Item> = { item: Item; x: number; y: number; dx: number; dy: number };

export type DragHandlers<Item> = {
  onStart?: (item: Item) => void;
  onMove?: (drag: Drag<Item>) => void;
  /** Not called for a press that never moved. */
  onDrop?: (drag: Drag<Item>) => void;
  /** Escape was pressed, or the system took the pointer away: put back what `onMove` changed. */
  onCancel?: (item: Item) => void;
};

type Press<Item> = { item: Item; pointerId: number; x: number; y: number };

/** A finger never rests quite still. */
const SLOP_PX = 3;
const GRIP_STYLE: CSSProperties = { touchAction: 'none', userSelect: 'none' };

/**
 * Dragging by mouse, pen or finger. Spread `grip(item)` on what can be taken hold of. The item is kept as it was at
 * the press, so it can carry the position that `dx` and `dy` are added to. Offer keys or buttons for the same moves.
 */
export function usePointerDrag<Item>(handlers: DragHandlers<Item>) {
  const [press, setPress] = useState<Press<Item> | null>(null);
  const [drag, setDrag] = useState<Drag<Item> | null>(null);

  const move = useEffectEvent((now: Drag<Item>) => {
    setDrag(now);
    handlers.onMove?.(now);
  });
  const end = useEffectEvent((last: Drag<Item> | null, dropped: boolean) => {
    setPress(null);
    setDrag(null);
    if (last && dropped) handlers.onDrop?.(last);
    else if (last) handlers.onCancel?.(last.item);
  });

  useEffect(() => {
    if (!press) return;
    let last: Drag<Item> | null = null;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    const finish = (dropped: boolean) => {
      listening.abort();
      end(last, dropped);
    };
    const onPointer = (event: globalThis.PointerEvent) => {
      if (event.pointerId !== press.pointerId) return;
      if (event.type !== 'pointermove') return finish(event.type === 'pointerup');
      const [dx, dy] = [event.clientX - press.x, event.clientY - press.y];
      if (!last && Math.hypot(dx, dy) < SLOP_PX) return;
      last = { item: press.item, x: event.clientX, y: event.clientY, dx, dy };
      move(last);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      // The sheet around it stays open.
      event.stopPropagation();
      finish(false);
    };
    for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
      window.addEventListener(type, onPointer, options);
    }
    window.addEventListener('keydown', onKeyDown, options);
    return () => listening.abort();
  }, [press]);

  /** `style` is the element's own, which would otherwise replace the grip's. */
  const grip = (item: Item, style?: CSSProperties) => ({
    style: { ...GRIP_STYLE, ...style },
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const control = event.target instanceof Element && event.target.closest('button, a, input, select');
      const onInnerControl =
        control && control !== event.currentTarget && event.currentTarget.contains(control);
      if (press || event.button !== 0 || onInnerControl) return;
      // A handle inside a box drags alone.
      event.stopPropagation();
      event.currentTarget.setPointerCapture(event.pointerId);
      setPress({ item, pointerId: event.pointerId, x: event.clientX, y: event.clientY });
      handlers.onStart?.(item);
    },
  });

  return { drag, grip };
}
