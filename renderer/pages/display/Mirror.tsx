/*
 * Shows the till's window as a stream of JPEG frames, each replacing the one before.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { onEvent } from '../../core/calls.ts';

const FIRST_FRAME_MS = 3000;

/** A live picture of the till's window. `fallback` shows while the host sends none. */
export function Mirror({ fallback }: { fallback: ReactNode }) {
  const [frame, setFrame] = useState<string>();
  const [waited, setWaited] = useState(false);

  useEffect(() => {
    // Object URLs hold their picture in memory until revoked, so the previous one is released
    // before each new frame and the last one on unmount.
    let address: string | undefined;
    const release = () => address && URL.revokeObjectURL(address);
    const timer = setTimeout(() => setWaited(true), FIRST_FRAME_MS);
    const unsubscribe = onEvent('event.displayFrame', (jpeg) => {
      release();
      address = URL.createObjectURL(new Blob([jpeg], { type: 'image/jpeg' }));
      setFrame(address);
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
      release();
    };
  }, []);

  // Blank for up to three seconds, so the fallback does not flash up first.
  if (!frame && waited) return fallback;
  return (
    <main className="display-picture mirror">{frame && <img src={frame} alt="" draggable={false} />}</main>
  );
}
