import { type RefObject, useLayoutEffect, useState } from 'react';
import { useResetOnChange } from '../../../kit/index.ts';

/** The lowest level, up to `max`, at which the element stops overflowing. The caller decides what each level drops. */
export function useFit(ref: RefObject<HTMLElement | null>, max: number, resetKey: unknown): number {
  // An object, so that starting again from 0 draws and measures even when the level already was 0.
  const [{ level }, setFit] = useState({ level: 0 });
  useResetOnChange(resetKey, () => setFit({ level: 0 }));

  useLayoutEffect(() => {
    const element = ref.current;
    if (element && level < max && element.scrollWidth > element.clientWidth + 1) setFit({ level: level + 1 });
  });

  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    let width = element.clientWidth;
    const observer = new ResizeObserver(() => {
      if (element.clientWidth === width) return;
      width = element.clientWidth;
      setFit({ level: 0 });
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [ref]);
  return level;
}
