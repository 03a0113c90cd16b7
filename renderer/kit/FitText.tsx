import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { classes } from './classes.ts';
import './pictures/pictures.css';

export type FitTextProps = {
  children: ReactNode;
  /** The full font size in pixels. */
  size: number;
  minSize?: number;
  /** Whose width is the room: its own row's, or the parent's. */
  against?: 'self' | 'parent';
  className?: string;
  style?: CSSProperties;
};

/** One line of text that shrinks rather than be cut off. */
export function FitText({ children, size, minSize = 7, against = 'self', className, style }: FitTextProps) {
  const box = useRef<HTMLSpanElement>(null);
  const text = useRef<HTMLSpanElement>(null);

  function fit() {
    const room = against === 'parent' ? box.current?.parentElement : box.current;
    if (room && text.current) fitInto(text.current, room, size, minSize);
  }

  // After every drawing, for the children may have changed; and whenever the room does.
  useLayoutEffect(fit);
  const latest = useRef(fit);
  useEffect(() => {
    latest.current = fit;
  });
  useEffect(() => {
    const room = against === 'parent' ? box.current?.parentElement : box.current;
    const resized = new ResizeObserver(() => latest.current());
    if (room) resized.observe(room);
    return () => resized.disconnect();
  }, [against]);

  return (
    <span ref={box} className={classes('fit-text', against === 'self' && 'fills', className)} style={style}>
      <span ref={text} style={{ fontSize: size }}>
        {children}
      </span>
    </span>
  );
}

function fitInto(text: HTMLElement, room: Element, size: number, minSize: number): void {
  const look = getComputedStyle(room);
  const padding = Number.parseFloat(look.paddingLeft) + Number.parseFloat(look.paddingRight);
  const width = room.clientWidth - padding - 1;
  if (width <= 0) return;
  const now = Number.parseFloat(text.style.fontSize);
  const natural = (text.getBoundingClientRect().width / now) * size;
  const next = natural <= width ? size : Math.max(minSize, Math.floor(((size * width) / natural) * 10) / 10);
  if (Math.abs(next - now) >= 0.05) text.style.fontSize = `${next}px`;
}
