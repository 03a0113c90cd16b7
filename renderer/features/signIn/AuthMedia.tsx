/*
 * Draws the media of a sign-in design as a layer that fills its parent. Colour and pattern return
 * early; image, video and slides are laid over the built-in scene, which therefore shows through
 * wherever a file is missing or failed. The rotation belongs to the caller: this code reads its
 * index to place the slides and moves it on a swipe.
 */
import { type PointerEvent, useRef, useState } from 'react';

import type { SignInDesign } from '../../../shared/signIn/design.ts';
import { useT } from '../../core/language.ts';
import { logoSrc } from '../../kit/index.ts';
import { BuiltInScene, groundStyle, Pattern } from './ground.tsx';
import { type Rotation, useStill } from './rotation.ts';

const PHONE_WIDTH = 768;
const SWIPE = 40;
/**
 * The width declared for the large file in `srcSet`; asking for more would gain nothing.
 */
const WIDEST_PICTURE = 2400;

export type AuthMediaProps = {
  design: SignInDesign;
  rotation: Rotation;
  /** How wide the media are drawn, which decides the file that is loaded. */
  boxWidth: number;
  windowWidth: number;
};

type PictureFiles = { path: string | null; small?: string | null };

/** What the business chose to show behind or beside the form. Only decoration: nothing here is read out. */
export function AuthMedia({ design, rotation, boxWidth, windowWidth }: AuthMediaProps) {
  const { dir } = useT();
  const still = useStill();
  // Sources that could not be loaded. A failed film gives way to its poster, and a failed picture
  // to the scene. Each failure makes a new set, because React ignores a state that is the same
  // object.
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set());
  // Where a touch or pen went down; null when no swipe is under way.
  const pressedAt = useRef<number | null>(null);
  const { media, slides } = design;

  if (media === 'colour' || media === 'pattern') {
    return (
      <div className="auth-layer" style={groundStyle(design)} aria-hidden>
        {media === 'pattern' && <Pattern design={design} />}
      </div>
    );
  }

  function picture({ path, small }: PictureFiles, eager = true) {
    const source = logoSrc(path);
    const smaller = logoSrc(small);
    if (!source || failed.has(source)) return null;
    // The browser picks by box width and pixel density: a box of 560 needs 560 pixels on a plain
    // screen, so the 1200 file will do, but 1680 at triple density, which takes the 2400 one.
    return (
      <img
        alt=""
        src={source}
        srcSet={smaller && `${smaller} 1200w, ${source} 2400w`}
        sizes={smaller && `${Math.round(Math.min(boxWidth, WIDEST_PICTURE))}px`}
        loading={eager ? 'eager' : 'lazy'}
        fetchPriority="low"
        decoding="async"
        draggable={false}
        style={placeIn(design)}
        onError={() => setFailed((known) => new Set(known).add(source))}
      />
    );
  }

  function film() {
    const source = logoSrc(design.video);
    if (!source || failed.has(source) || !videoAllowed(design, windowWidth, still)) {
      return picture({ path: design.poster });
    }
    return (
      <video
        src={source}
        poster={logoSrc(design.poster)}
        autoPlay
        muted
        loop
        playsInline
        preload="metadata"
        style={placeIn(design)}
        onError={() => setFailed((known) => new Set(known).add(source))}
      />
    );
  }

  function swipe(event: PointerEvent) {
    const from = pressedAt.current;
    pressedAt.current = null;
    if (from === null || Math.abs(event.clientX - from) < SWIPE) return;
    // Forward follows the reading direction: dragging left in a left-to-right language, or right
    // in a right-to-left one, gives true and goes to the next step.
    const towardsStart = event.clientX < from === (dir === 'ltr');
    rotation.go(rotation.index + (towardsStart ? 1 : -1));
  }

  // The index may run past the slides when there are more captions. The `Math.max` avoids a
  // remainder by zero, which would be NaN.
  const shown = rotation.index % Math.max(1, slides.length);
  const swiping = media === 'slides' && {
    onPointerDown: (event: PointerEvent) => {
      // A mouse press stores null, so dragging with a mouse never turns the slides.
      pressedAt.current = event.pointerType === 'mouse' ? null : event.clientX;
    },
    onPointerUp: swipe,
  };
  return (
    <div className="auth-layer auth-media" aria-hidden {...swiping}>
      <BuiltInScene />
      {media === 'image' && picture({ path: design.image, small: design.imageSmall })}
      {media === 'video' && film()}
      {media === 'slides' &&
        slides.map((slide, place) => (
          <div
            key={slide.path}
            className="auth-layer auth-slide"
            data-moves={!still || undefined}
            style={
              design.transition === 'slide' && !still
                ? { translate: `${(place - shown) * 100}% 0` }
                : { opacity: place === shown ? 1 : 0 }
            }
          >
            {picture(slide, place === 0)}
          </div>
        ))}
    </div>
  );
}

function placeIn({ imageFit, focal }: SignInDesign) {
  return { objectFit: imageFit, objectPosition: `${focal.x}% ${focal.y}%` };
}

type Connection = { saveData?: boolean; effectiveType?: string };

/** Films stay off for who asked for less motion, on phones unless allowed, and on slow or paid connections. */
function videoAllowed(
  design: Pick<SignInDesign, 'videoOnMobile'>,
  windowWidth: number,
  still: boolean,
): boolean {
  if (still || (windowWidth < PHONE_WIDTH && !design.videoOnMobile)) return false;
  // Not every browser has `connection`; where it is missing the film may play. The ending covers
  // both "2g" and "slow-2g".
  const { connection } = navigator as Navigator & { connection?: Connection };
  return !connection?.saveData && !connection?.effectiveType?.endsWith('2g');
}
