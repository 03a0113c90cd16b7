/*
 * Draws the buttons that step through a rotation and turns clicks and arrow keys into calls of
 * `go`. The index and the paused and held flags live in the rotation that is passed in, so a press
 * comes back as a new render with other values. Pointing at the group or focusing something in it
 * sets the held flag, which stops the timer in useRotation until it is cleared.
 */
import { ChevronLeft, ChevronRight, Pause, Play } from 'lucide-react';
import type { KeyboardEvent } from 'react';

import { useT } from '../../core/language.ts';
import { Icon } from '../../kit/index.ts';
import type { Rotation } from './rotation.ts';

export type RotationControlsProps = {
  rotation: Rotation;
  count: number;
  kind: 'slide' | 'caption';
  showDots: boolean;
  showArrows: boolean;
};

export function RotationControls({ rotation, count, kind, showDots, showArrows }: RotationControlsProps) {
  const { t, dir } = useT();
  const { index, go, paused, setPaused, setHeld, still } = rotation;
  // A single step has nowhere to go. This return stands after useT because hooks must run in the
  // same order on every render.
  if (count < 2) return null;
  // The index is wrapped to the number of dots before it is compared with one: with 3 dots, index
  // 4 marks the dot at 1.
  const current = index % count;

  function onKeyDown(event: KeyboardEvent) {
    // In right-to-left text the next step lies to the left, so ArrowLeft goes forward there.
    const forward = dir === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return;
    // Keeps the arrow key from also scrolling the page. Other keys have returned above and keep
    // their default.
    event.preventDefault();
    // Wrapping is left to `go`: from index 0 of 3, a step back asks for -1, which useRotation
    // turns into ((-1 % 3) + 3) % 3 = 2.
    go(index + (event.key === forward ? 1 : -1));
  }

  const arrow = (label: string, icon: typeof ChevronLeft, step: number) => (
    <button type="button" aria-label={label} onClick={() => go(index + step)}>
      <Icon icon={icon} size={18} className="mirrored" />
    </button>
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a form's borders
    <div
      role="group"
      className="auth-steps"
      aria-label={t(kind === 'slide' ? 'auth.sign_in.slides' : 'auth.sign_in.captions')}
      onKeyDown={onKeyDown}
      onPointerEnter={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onFocus={() => setHeld(true)}
      onBlur={() => setHeld(false)}
    >
      {showArrows && arrow(t('auth.sign_in.previous'), ChevronLeft, -1)}
      {showDots &&
        Array.from({ length: count }, (_, step) => (
          <button
            key={step}
            type="button"
            className="auth-dot"
            aria-current={step === current || undefined}
            aria-label={t(kind === 'slide' ? 'auth.sign_in.slide_number' : 'auth.sign_in.caption_number', {
              number: step + 1,
              total: count,
            })}
            onClick={() => go(step)}
          />
        ))}
      {showArrows && arrow(t('auth.sign_in.next'), ChevronRight, 1)}
      {!still && (
        <button
          type="button"
          aria-pressed={paused}
          aria-label={t(paused ? 'auth.sign_in.play' : 'auth.sign_in.pause')}
          onClick={() => setPaused(!paused)}
        >
          <Icon icon={paused ? Play : Pause} size={14} />
        </button>
      )}
    </div>
  );
}
