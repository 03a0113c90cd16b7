import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { pressCue } from '../../theme/sound/playCue.ts';
import { Icon } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { moveToNeighbour } from '../keyboard/arrowKeys.ts';
import './choiceTiles.css';

export type ChoiceTilesProps = {
  /** The least width of a tile in pixels. */
  least?: number;
  children: ReactNode;
};

/** A grid of large choices for a finger; the arrow keys move over it. */
export function ChoiceTiles({ least = 140, children }: ChoiceTilesProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys only move the focus between the buttons inside
    <div
      className="choice-tiles"
      style={{ gridTemplateColumns: `repeat(auto-fill, minmax(min(100%, ${least}px), 1fr))` }}
      onKeyDown={moveToNeighbour}
    >
      {children}
    </div>
  );
}

export type ChoiceTileProps = ComponentProps<'button'> & {
  label: ReactNode;
  /** Leave it out for a tile that acts at once. */
  pressed?: boolean;
};

/** A name, with further lines as children. */
export function ChoiceTile({ label, pressed, className, children, ...props }: ChoiceTileProps) {
  return (
    <button
      type="button"
      aria-pressed={pressed}
      {...pressCue}
      {...props}
      className={classes('choice-tile', className)}
    >
      <span className="choice-tile-label">
        <strong>{label}</strong>
        {pressed !== undefined && <Icon icon={Check} />}
      </span>
      {children}
    </button>
  );
}
