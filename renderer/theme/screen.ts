import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { breakpoints, type Surface, surfaceFor } from './tokens.ts';

let pendingFrame = 0;
const widthListeners = new Set<() => void>();

/** A burst of resize events costs one drawing per frame. */
function onResize(): void {
  cancelAnimationFrame(pendingFrame);
  pendingFrame = requestAnimationFrame(() => {
    for (const listener of widthListeners) listener();
  });
}

function subscribeToWidth(listener: () => void): () => void {
  if (widthListeners.size === 0) {
    window.addEventListener('resize', onResize);
    window.addEventListener('orientationchange', onResize);
  }
  widthListeners.add(listener);
  return () => {
    widthListeners.delete(listener);
    if (widthListeners.size > 0) return;
    cancelAnimationFrame(pendingFrame);
    window.removeEventListener('resize', onResize);
    window.removeEventListener('orientationchange', onResize);
  };
}

/** Which class of screen the window is. */
export function useSurface() {
  const width = useSyncExternalStore(
    subscribeToWidth,
    // Not the window's inner width: on a phone that grows with whatever sticks out of the page.
    () => document.documentElement.clientWidth || window.innerWidth,
    () => 1440,
  );
  const surface = surfaceFor(width);
  return {
    surface,
    width,
    isPhone: surface === 'phone',
    isTablet: surface === 'tablet',
    isDesktop: surface === 'desktop',
    isCompact: width < breakpoints.laptop,
    isWide: width >= breakpoints.desktop,
  };
}

/** Keeps `data-surface` of the document's root; mounted once for the page. */
export function useSurfaceAttribute(): Surface {
  const { surface } = useSurface();
  useLayoutEffect(() => {
    document.documentElement.dataset.surface = surface;
  }, [surface]);
  return surface;
}

const SHORT = '(max-height: 900px)';

export function useShortScreen(): boolean {
  const [short, setShort] = useState(() => window.matchMedia?.(SHORT).matches ?? false);
  useEffect(() => {
    const query = window.matchMedia?.(SHORT);
    const follow = () => setShort(query.matches);
    query?.addEventListener('change', follow);
    return () => query?.removeEventListener('change', follow);
  }, []);
  return short;
}
