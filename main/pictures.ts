import { readFileSync, statSync } from 'node:fs';
import { extname } from 'node:path';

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
const MAX_SHARED_PICTURE = 800_000;

/** The settings name four pictures, and each is asked for again whenever they are read afresh. */
const lastRead = new Map<string, { size: number; mtimeMs: number; data: string }>();
const MOST_REMEMBERED = 8;

/**
 * The picture itself as a data address. An address, a file of another kind, one that is too large and one that
 * cannot be read stay as they are: other tills then keep the text but cannot show the picture.
 */
export function pictureData(source: string): string {
  if (/^(data|https?):/i.test(source)) return source;
  const type = PICTURE_TYPES.get(extname(source).toLowerCase());
  if (!type) return source;
  try {
    const { size, mtimeMs } = statSync(source);
    if (size > MAX_SHARED_PICTURE) return source;
    const known = lastRead.get(source);
    if (known?.size === size && known.mtimeMs === mtimeMs) return known.data;
    const data = `data:${type};base64,${readFileSync(source).toString('base64')}`;
    if (lastRead.size >= MOST_REMEMBERED) lastRead.clear();
    lastRead.set(source, { size, mtimeMs, data });
    return data;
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
