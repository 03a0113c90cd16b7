/*
 * Runs the media store against a real temporary folder and a stopped clock, so file names can be
 * compared exactly. One test covers naming, the other refusals and the absence of leftovers.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { setPlatform } from '../../platform/platform.ts';
import { createTestPlatform } from '../../testing/platform.ts';
import { storeDisplayMedia, storeImage, storeImageBytes } from './store.ts';

/**
 * The signature check reads only these first eight bytes; the zeros are filler.
 */
const PNG = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(20)]);
let folder: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-media-'));
  setPlatform(createTestPlatform(folder));
  // The store puts the current time into each name.
  vi.useFakeTimers({ now: 1000 });
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

test('pictures of one moment keep files of their own, under names that stay in the folder', () => {
  // The second ShopLogo finds 1000 taken and moves on to 1001; "***" cleans to nothing and becomes
  // "image", whose 1000 is still free.
  const names = ['../Shop Logo!', '../Shop Logo!', '***'].map((name) =>
    basename(storeImageBytes(PNG, 'logo.PNG', name).path),
  );
  expect(names).toEqual(['ShopLogo-1000.png', 'ShopLogo-1001.png', 'image-1000.png']);
  expect(readdirSync(join(folder, 'uploads')).sort()).toEqual([...names].sort());
  const { path } = storeDisplayMedia('..\\..\\promo clip (1).mp4', 'video', 'AAAA');
  expect(basename(path)).toBe('display-1000-promo_clip_1_.mp4');
});

test('what is no picture, or too large a one, is refused and leaves no file', () => {
  // Returns the error's message key, or the stored result, which then fails the comparison.
  const refused = (store: () => unknown) => {
    try {
      return store();
    } catch (error) {
      return (error as { key?: string }).key;
    }
  };
  const vector = join(folder, 'logo.svg');
  writeFileSync(vector, '<svg/>');
  // The second case has a valid signature, so only its size, 28 bytes over 2 MiB, refuses it.
  expect([
    refused(() => storeImageBytes(PNG, 'photo.jpg', 'a')),
    refused(() => storeImageBytes(Buffer.concat([PNG, Buffer.alloc(2 ** 21)]), 'photo.png', 'a')),
    refused(() => storeImage(vector, 'a')),
    refused(() => storeImage(join(folder, 'gone.png'), 'a')),
    refused(() => storeDisplayMedia('clip.mp4', 'image', 'AAAA')),
    refused(() => storeDisplayMedia('clip.mp4', 'video', '')),
  ]).toEqual([
    'errors.assets.choose_png_jpg_gif_webp_bmp',
    'errors.assets.image_larger_than_2_mb_use',
    'errors.assets.choose_png_jpg_gif_webp_bmp',
    'errors.assets.file_could_no_longer_found',
    'errors.assets.display_media_type',
    'errors.assets.display_media_size',
  ]);
  // The folder is created just before the first write, so its absence shows that nothing got that
  // far.
  expect(() => readdirSync(join(folder, 'uploads'))).toThrow();
});
