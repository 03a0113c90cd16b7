import { readFileSync, statSync } from 'node:fs';
import { extname } from 'node:path';

import { isPlainObject } from '../../../shared/settings/merge.ts';

const PICTURE_TYPES: ReadonlyMap<string, string> = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.gif', 'image/gif'],
  ['.webp', 'image/webp'],
  ['.bmp', 'image/bmp'],
  ['.svg', 'image/svg+xml'],
]);

/** Bytes of the largest picture that travels inside the settings. */
export const MAX_SHARED_PICTURE = 800_000;

/**
 * The picture itself as a data address. An address, a file of another kind, one that is too large and one that
 * cannot be read stay as they are: other tills then keep the text but cannot show the picture.
 */
export function pictureData(source: string): string {
  const type = PICTURE_TYPES.get(extname(source).toLowerCase());
  if (!type || /^(data|https?):/i.test(source)) return source;
  try {
    if (statSync(source).size > MAX_SHARED_PICTURE) return source;
    return `data:${type};base64,${readFileSync(source).toString('base64')}`;
  } catch {
    return source;
  }
}

/** Whether a text is a whole picture of a size that travels, as `pictureData` makes it. */
export function isPictureAddress(text: string): boolean {
  const [, type = '', data = ''] = /^data:([a-z/+]+);base64,([A-Za-z0-9+/]+={0,2})$/.exec(text) ?? [];
  return (
    [...PICTURE_TYPES.values()].includes(type) && Buffer.byteLength(data, 'base64') <= MAX_SHARED_PICTURE
  );
}

/** A copy of a section in which the picture at `path`, if there is one, is carried as the picture itself. */
export function withPictureAt(
  section: Readonly<Record<string, unknown>>,
  path: readonly string[],
): Readonly<Record<string, unknown>> {
  const [field, ...deeper] = path;
  if (field === undefined || !Object.hasOwn(section, field)) return section;
  const value = section[field];
  if (deeper.length > 0) {
    return isPlainObject(value) ? { ...section, [field]: withPictureAt(value, deeper) } : section;
  }
  return typeof value === 'string' ? { ...section, [field]: pictureData(value) } : section;
}
