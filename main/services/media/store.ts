import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, extname, join } from 'node:path';

import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import { platform } from '../../platform/platform.ts';
import { beginsLike } from './signatures.ts';

const MIB = 1024 * 1024;
export const MAX_PICTURE = 2 * MIB;

/** Without the dot, as file dialogs want them. */
export const PICTURE_EXTENSIONS = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp'];

const DISPLAY_MEDIA: ReadonlyMap<string, 'image' | 'video'> = new Map([
  ['.png', 'image'],
  ['.jpg', 'image'],
  ['.jpeg', 'image'],
  ['.gif', 'image'],
  ['.webp', 'image'],
  ['.mp4', 'video'],
  ['.webm', 'video'],
  ['.mov', 'video'],
]);

const MAX_DISPLAY_MB = { image: 10, video: 25 };

export type StoredPicture = { path: string; bytes: number };

/** Takes a picture file of this computer into the uploads. */
export function storeImage(source: string, name: string): StoredPicture {
  const extension = extname(source).toLowerCase();
  if (!PICTURE_EXTENSIONS.includes(extension.slice(1)))
    throw badPicture(msg('errors.assets.choose_png_jpg_gif_webp_bmp'));
  const file = statSync(source, { throwIfNoEntry: false });
  if (!file) throw badPicture(msg('errors.assets.file_could_no_longer_found'));
  if (!file.isFile()) throw badPicture(msg('errors.assets.not_file'));
  if (file.size > MAX_PICTURE) throw badPicture(msg('errors.assets.image_larger_than_2_mb_use'));
  const path = write((moment) => `${cleanName(name)}-${moment}${extension}`, readFileSync(source));
  return { path, bytes: file.size };
}

/** Stores a picture that a screen sent; `fileName` tells its type, which its first bytes have to confirm. */
export function storeImageBytes(bytes: Uint8Array, fileName: string, name: string): StoredPicture {
  const extension = extname(fileName).toLowerCase();
  const type = extension.slice(1);
  if (!PICTURE_EXTENSIONS.includes(type) || !beginsLike(type, bytes)) {
    throw badPicture(msg('errors.assets.choose_png_jpg_gif_webp_bmp'));
  }
  if (bytes.length > MAX_PICTURE) throw badPicture(msg('errors.assets.image_larger_than_2_mb_use'));
  return { path: write((moment) => `${cleanName(name)}-${moment}${extension}`, bytes), bytes: bytes.length };
}

/** Stores a picture or video for the customer display or, with its own prefix, the sign-in screens. */
export function storeDisplayMedia(
  fileName: string,
  kind: 'image' | 'video',
  data: string,
  prefix = 'display',
): { path: string; kind: 'image' | 'video'; name: string } {
  const name = fileName.split(/[\\/]/).at(-1) ?? '';
  if (DISPLAY_MEDIA.get(extname(name).toLowerCase()) !== kind) {
    throw new AppError('invalid_media', msg('errors.assets.display_media_type'));
  }
  const bytes = Buffer.from(data, 'base64');
  const mb = MAX_DISPLAY_MB[kind];
  if (bytes.length === 0 || bytes.length > mb * MIB) {
    throw new AppError('invalid_media', msg('errors.assets.display_media_size', { mb }));
  }
  const clean = name.replace(/[^\w.-]+/g, '_').slice(-80);
  return { path: write((moment) => `${prefix}-${moment}-${clean}`, bytes), kind, name };
}

function badPicture(message: MessageDescriptor): AppError {
  return new AppError('invalid_image', message);
}

function cleanName(name: string): string {
  return name.replace(/[^a-z0-9-]/gi, '').slice(0, 40) || 'image';
}

/**
 * Under a free name, since two pictures of one moment must not become one file. The record that names it outlives a power
 * cut, so the picture has to as well.
 */
function write(nameAt: (moment: number) => string, bytes: Uint8Array): string {
  const { uploads } = platform().paths;
  mkdirSync(uploads, { recursive: true });
  for (let moment = Date.now(); ; moment += 1) {
    const target = join(uploads, basename(nameAt(moment)));
    try {
      writeFileSync(target, bytes, { flag: 'wx', flush: true });
      return target;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EEXIST') continue;
      // A full disk leaves half of it.
      rmSync(target, { force: true });
      throw error;
    }
  }
}
