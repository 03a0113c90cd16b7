/** What a person may pick in place of a photo. */
export const AVATAR_STYLES = [
  { key: 'green', kind: 'initials', label: 'Green initials', background: '#1f6b4a' },
  { key: 'blue', kind: 'initials', label: 'Blue initials', background: '#24578f' },
  { key: 'plum', kind: 'initials', label: 'Plum initials', background: '#6b3a7d' },
  { key: 'clay', kind: 'initials', label: 'Clay initials', background: '#9a4524' },
  { key: 'sun', kind: 'picture', label: 'Sun over hills', background: '#2d6f9e' },
  { key: 'leaf', kind: 'picture', label: 'Leaf', background: '#1d5c46' },
  { key: 'waves', kind: 'picture', label: 'Waves', background: '#1f4f7a' },
  { key: 'bloom', kind: 'picture', label: 'Flower', background: '#7a2f55' },
] as const;
export type AvatarStyle = (typeof AVATAR_STYLES)[number];

/** A person's avatar is the path of a stored picture, or this and the key of a style. */
export const AVATAR_STYLE_PREFIX = 'style:';

export const MAX_AVATAR_BYTES = 5 * 1024 * 1024;
export const AVATAR_IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'] as const;

export function avatarStyle(value: string | null | undefined): AvatarStyle | null {
  return AVATAR_STYLES.find((style) => value === AVATAR_STYLE_PREFIX + style.key) ?? null;
}
