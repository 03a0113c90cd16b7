/*
 * Shows the captions either stacked all together or singly, in step with a rotation that the
 * parent owns and passes in. The same rotation goes on to RotationControls, so a press there
 * changes the index that picks the caption here.
 */
import type { SignInCaption } from '../../../shared/signIn/design.ts';
import { RotationControls } from './RotationControls.tsx';
import type { Rotation } from './rotation.ts';

export type CaptionsProps = {
  captions: readonly SignInCaption[];
  rotation: Rotation;
  /** How many pictures turn with them. */
  slides: number;
  showDots: boolean;
  showArrows: boolean;
};

/** One caption at a time over the media, with the controls of whatever turns. */
export function Captions({ captions, rotation, slides, showDots, showArrows }: CaptionsProps) {
  if (captions.length === 0 && slides < 2) return <div />;
  // Without motion and without pictures nothing turns, so the captions stand below each other and
  // need no controls.
  if (rotation.still && slides === 0) {
    return (
      <div className="auth-captions">
        {captions.map((caption) => (
          <Caption key={caption.title + caption.body} caption={caption} />
        ))}
      </div>
    );
  }
  // Pictures can outnumber captions: with 2 captions, index 2 gives 2 % 2 = 0, the first one
  // again. With no captions the remainder is NaN and `shown` is undefined, which leaves the place
  // empty but keeps the controls for the slides.
  const shown = captions[rotation.index % captions.length];
  return (
    <div className="auth-captions">
      <div className="auth-caption-place" aria-live="polite">
        {shown && <Caption key={rotation.index} caption={shown} />}
      </div>
      {slides >= 2 ? (
        <RotationControls
          rotation={rotation}
          count={slides}
          kind="slide"
          showDots={showDots}
          showArrows={showArrows}
        />
      ) : (
        <RotationControls
          rotation={rotation}
          count={captions.length}
          kind="caption"
          showDots
          showArrows={false}
        />
      )}
    </div>
  );
}

function Caption({ caption }: { caption: SignInCaption }) {
  return (
    <div className="auth-caption">
      <strong>{caption.title}</strong>
      <p>{caption.body}</p>
    </div>
  );
}
