import { constants, copyFileSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { basename, extname, join } from 'node:path';

import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import { platform } from '../../host/platform.ts';

const MIB = 1024 * 1024;
const MAX_PICTURE = 2 * MIB;

/** How the files of each accepted picture type begin; null stands for any byte. */
const SIGNATURES: ReadonlyMap<string, readonly (number | null)[]> = new Map([
  ['.png', [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]],
  ['.jpg', [0xff, 0xd8, 0xff]],
  ['.jpeg', [0xff, 0xd8, 0xff]],
  ['.gif', [0x47, 0x49, 0x46, 0x38]],
  ['.webp', [0x52, 0x49, 0x46, 0x46, null, null, null, null, 0x57, 0x45, 0x42, 0x50]],
  ['.bmp', [0x42, 0x4d]],
]);

/** Without the dot, as file dialogs want them. */
export const PICTURE_EXTENSIONS = [...SIGNATURES.keys()].map((extension) => extension.slice(1));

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
  if (!SIGNATURES.has(extension)) throw badPicture(msg('errors.assets.choose_png_jpg_gif_webp_bmp'));
  const file = statSync(source, { throwIfNoEntry: false });
  if (!file) throw badPicture(msg('errors.assets.file_could_no_longer_found'));
  if (!file.isFile()) throw badPicture(msg('errors.assets.not_file'));
  if (file.size > MAX_PICTURE) throw badPicture(msg('errors.assets.image_larger_than_2_mb_use'));
  const path = underFreeName(
    (moment) => `${cleanName(name)}-${moment}${extension}`,
    (target) => copyFileSync(source, target, constants.COPYFILE_EXCL),
  );
  return { path, bytes: file.size };
}

/** Stores a picture that a screen sent; `fileName` tells its type, which its first bytes have to confirm. */
export function storeImageBytes(bytes: Uint8Array, fileName: string, name: string): StoredPicture {
  const extension = extname(fileName).toLowerCase();
  if (!isPicture(bytes, extension)) {
    throw badPicture(msg('errors.assets.choose_png_jpg_gif_webp_bmp'));
  }
  if (bytes.length > MAX_PICTURE) throw badPicture(msg('errors.assets.image_larger_than_2_mb_use'));
  return { path: write((moment) => `${cleanName(name)}-${moment}${extension}`, bytes), bytes: bytes.length };
}

/** Whether the bytes begin as a picture of this type does. */
export function isPicture(bytes: Uint8Array, extension: string): boolean {
  const signature = SIGNATURES.get(extension);
  return signature?.every((byte, place) => byte === null || byte === bytes[place]) ?? false;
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

function write(nameAt: (moment: number) => string, bytes: Uint8Array): string {
  return underFreeName(nameAt, (target) => writeFileSync(target, bytes, { flag: 'wx' }));
}

/** Two pictures of one moment must not become one file. */
function underFreeName(nameAt: (moment: number) => string, put: (target: string) => void): string {
  const { uploads } = platform().paths;
  mkdirSync(uploads, { recursive: true });
  for (let moment = Date.now(); ; moment += 1) {
    const target = join(uploads, basename(nameAt(moment)));
    try {
      put(target);
      return target;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}
