import { type ComponentProps, type RefObject, useLayoutEffect, useRef } from 'react';
import { classes } from '../classes.ts';
import './popup.css';

export type PopupProps = ComponentProps<'div'> & {
  /** The control it belongs to. */
  anchor: RefObject<HTMLElement | null>;
  /** Which edge of the control it lines up with; "fill" makes it as wide as the control. */
  align?: 'start' | 'end' | 'fill';
};

const GAP = 4;
const EDGE = 8;

/**
 * A raised card beside a control, above everything else and never cut off by what scrolls around
 * it. Drawn while it is open; it stands where its control stands in the page's order.
 */
export function Popup({ anchor, align = 'fill', className, ...props }: PopupProps) {
  const box = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const popup = box.current;
    const control = anchor.current;
    if (!popup || !control) return;
    popup.showPopover();
    const follow = () => placeBeside(popup, control, align);
    follow();
    const resized = new ResizeObserver(follow);
    resized.observe(popup);
    window.addEventListener('scroll', follow, { capture: true, passive: true });
    window.addEventListener('resize', follow);
    return () => {
      resized.disconnect();
      window.removeEventListener('scroll', follow, { capture: true });
      window.removeEventListener('resize', follow);
    };
  }, [anchor, align]);

  return <div {...props} ref={box} popover="manual" className={classes('popup', className)} />;
}

function placeBeside(popup: HTMLElement, control: HTMLElement, align: PopupProps['align']): void {
  const at = control.getBoundingClientRect();
  const screenHeight = window.visualViewport?.height ?? window.innerHeight;
  const screenWidth = document.documentElement.clientWidth;
  const below = screenHeight - at.bottom - GAP - EDGE;
  const above = at.top - GAP - EDGE;

  popup.style.minWidth = align === 'fill' ? `${at.width}px` : '';
  popup.style.maxHeight = '';
  const wanted = popup.offsetHeight;
  const upwards = wanted > below && above > below;
  const room = upwards ? above : below;
  popup.style.maxHeight = wanted > room ? `${room}px` : '';
  popup.style.top = `${upwards ? at.top - GAP - Math.min(wanted, room) : at.bottom + GAP}px`;

  const reversed = getComputedStyle(control).direction === 'rtl';
  const lineUpRight = (align === 'end') !== reversed;
  const left = lineUpRight ? at.right - popup.offsetWidth : at.left;
  popup.style.left = `${Math.max(EDGE, Math.min(left, screenWidth - popup.offsetWidth - EDGE))}px`;
}
