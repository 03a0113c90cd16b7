/*
 * Settles what stands for a person and prepares new photographs for storing. The path is tried as
 * a built-in style first and as a picture source second; when neither gives something to show, or
 * the photograph fails to load, the initials appear. Drawings come from a table of functions that
 * receive their background colour. `squarePicture` works apart from this: it decodes, crops and
 * encodes a file, and turns every failure on the way into one translated error.
 */
import { useState } from 'react';
import { type AvatarStyle, avatarStyle } from '../../../shared/users/avatars.ts';
import { blobBase64, decode, encodeCanvas, IMAGE_USES } from '../../core/images.ts';
import { currentT, useT } from '../../core/language.ts';
import { classes } from '../classes.ts';
import { logoSrc } from './storedImage.ts';
import './marks.css';

export type AvatarProps = {
  name?: string | null;
  /** A stored picture, or the name of a built-in style. */
  path?: string | null;
  size?: number;
  /** Where the person's name stands beside it. */
  decorative?: boolean;
  className?: string;
};

/** A person in a circle: their photograph, a drawing, or their initials. */
export function Avatar({ name, path, size = 36, decorative = false, className }: AvatarProps) {
  const { t } = useT();
  // Holds the path that failed, not a mere flag, so that a different path is tried afresh.
  const [failed, setFailed] = useState<string>();
  const style = avatarStyle(path);
  const photo = style || path === failed ? undefined : logoSrc(path);
  // Beside a written name the avatar is hidden from screen readers, which would otherwise read the
  // person twice.
  const naming = decorative
    ? { 'aria-hidden': true }
    : { role: 'img', 'aria-label': name || t('staff.avatar.unknown') };
  return (
    <span
      {...naming}
      className={classes('avatar', className)}
      style={{
        width: size,
        height: size,
        fontSize: Math.max(10, Math.round(size * 0.36)),
        ...(style && { background: style.background, color: '#ffffff' }),
      }}
    >
      {photo && <img src={photo} alt="" draggable={false} onError={() => setFailed(path ?? undefined)} />}
      {!photo && style?.kind === 'picture' && <AvatarPicture style={style} />}
      {!photo && style?.kind !== 'picture' && initialsOf(name)}
    </span>
  );
}

/** The first letters of the first and the last name. */
export function initialsOf(name?: string | null): string {
  const words = (name ?? '').trim().split(/\s+/).filter(Boolean);
  // Names in the middle are left out: "one two three" gives "OT", and a single word gives one
  // letter.
  const chosen = words.length > 1 ? [words[0]!, words.at(-1)!] : words;
  // Spreading splits by code point, so a character made of two UTF-16 units is not cut in half. An
  // empty or blank name gives "?".
  return chosen.map((word) => [...word][0]?.toLocaleUpperCase()).join('') || '?';
}

/** The drawing of an avatar style of the kind "picture". */
export function AvatarPicture({ style }: { style: AvatarStyle }) {
  // The table is partial: a key without a drawing shows the bare background.
  const drawing = pictures[style.key];
  return (
    <svg viewBox="0 0 40 40" aria-hidden>
      <rect width="40" height="40" fill={style.background} />
      {drawing?.(style.background)}
    </svg>
  );
}

/**
 * Each repeat is a hump and its mirrored dip, 8.5 wide each. Two repeats span 34 units, from 3 to
 * 37 in the 40 wide view box.
 */
const wave = (height: number) => `M3 ${height}${'q4.25 -5 8.5 0t8.5 0'.repeat(2)}`;

const pictures: Partial<Record<AvatarStyle['key'], (background: string) => React.ReactNode>> = {
  sun: () => (
    <>
      <circle cx="26" cy="14" r="6" fill="#f6c453" />
      <path d="M0 30C10 20 26 30 40 24V40H0z" fill="#2f7d52" />
      <path d="M0 34C14 27 28 38 40 32V40H0z" fill="#1d5c3b" />
    </>
  ),
  // The vein is drawn in the background colour, so it looks cut out of the leaf.
  leaf: (background) => (
    <>
      <path d="M11 30C6 16 18 8 30 10C32 22 24 34 11 30z" fill="#8fdcae" />
      <path d="M12 29 26 14" stroke={background} strokeWidth="1.6" strokeLinecap="round" />
    </>
  ),
  waves: () => (
    <g fill="none" strokeWidth="2.2" strokeLinecap="round">
      <path d={wave(13)} stroke="#9fd0f0" />
      <path d={wave(20)} stroke="#ffffff" />
      <path d={wave(27)} stroke="#9fd0f0" />
    </g>
  ),
  bloom: () => (
    <>
      {[0, 72, 144, 216, 288].map((turn) => (
        <ellipse
          key={turn}
          cx="20"
          cy="12.5"
          rx="4.6"
          ry="7"
          fill="#f5a3c7"
          transform={`rotate(${turn} 20 20)`}
        />
      ))}
      <circle cx="20" cy="20" r="4.2" fill="#f6c453" />
    </>
  ),
};

/** The middle of a chosen photograph as a square picture, never enlarged, as a data address. */
export async function squarePicture(file: Blob, edge: number = IMAGE_USES.avatar.edge): Promise<string> {
  try {
    const { image, width, height, close } = await decode(file);
    // The shorter edge decides: 4000 by 3000 gives a side of 3000, cut 500 from the left and 0
    // from the top. The canvas takes the smaller of `edge` and the side, so a side of 80 stays 80.
    const side = Math.min(width, height);
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = Math.min(edge, side);
    const brush = canvas.getContext('2d');
    // This text never reaches the person: the catch below replaces it.
    if (side === 0 || !brush) throw new Error('nothing to draw');
    brush.imageSmoothingQuality = 'high';
    brush.drawImage(
      image,
      (width - side) / 2,
      (height - side) / 2,
      side,
      side,
      0,
      0,
      canvas.width,
      canvas.height,
    );
    close();
    // Only a JPEG is passed on as a photograph; every other type is encoded with the flag off.
    const picture = await encodeCanvas(canvas, { photograph: file.type === 'image/jpeg' });
    return `data:${picture.type};base64,${await blobBase64(picture)}`;
  } catch {
    throw new Error(currentT().t('staff.avatar.unreadable'));
  }
}
