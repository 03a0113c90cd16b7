/*
 * Plays the media in a loop. Pictures move on by timer, videos when they end or fail.
 */
import { type ReactNode, useEffect, useState } from 'react';
import type { CustomerDisplayMedium } from '../../../shared/sales/customerDisplay.ts';
import { logoSrc } from '../../kit/index.ts';

/**
 * Lower limit for the setting, so a stored 0 cannot make pictures race.
 */
const SHORTEST_SLIDE_SECONDS = 2;

type Props = {
  media: readonly CustomerDisplayMedium[];
  slideSeconds: number;
  /** Shows when nothing in the list can be played. */
  fallback: ReactNode;
};

/** The shop's pictures and videos, round and round. */
export function Screensaver({ media, slideSeconds, fallback }: Props) {
  // Both change together. Three broken videos in a list of three bring the count to 3, which ends
  // the show.
  const [{ turn, failedInARow }, setProgress] = useState({ turn: 0, failedInARow: 0 });
  // The turn only grows, and the remainder wraps it: turn 4 of 3 items is index 1. An empty list
  // yields no item.
  const item = media[turn % media.length];
  const alone = media.length === 1;
  // A lone picture needs no timer; a lone video loops by itself.
  const timed = item?.kind === 'image' && !alone;

  useEffect(() => {
    if (!timed) return;
    const seconds = Math.max(SHORTEST_SLIDE_SECONDS, slideSeconds);
    const timer = setTimeout(() => setProgress({ turn: turn + 1, failedInARow: 0 }), seconds * 1000);
    return () => clearTimeout(timer);
  }, [timed, turn, slideSeconds]);

  // Skipping broken videos for ever would keep the processor busy all night.
  if (!item || failedInARow >= media.length) return fallback;
  return (
    <main className="display-picture slides">
      {item.kind === 'image' ? (
        <img key={turn} src={logoSrc(item.path)} alt="" draggable={false} />
      ) : (
        <video
          key={turn}
          src={logoSrc(item.path)}
          autoPlay
          muted
          playsInline
          loop={alone}
          onEnded={() => setProgress({ turn: turn + 1, failedInARow: 0 })}
          onError={() => setProgress({ turn: turn + 1, failedInARow: failedInARow + 1 })}
        />
      )}
    </main>
  );
}
