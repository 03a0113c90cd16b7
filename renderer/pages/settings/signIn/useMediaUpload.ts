/*
 * Sends chosen pictures and videos to be stored and returns the paths they were given. Pictures
 * are made smaller first and may get a second, narrow copy, while videos go as they are. The files
 * are handled in turn, and one failure does not stop those after it.
 */
import { useState } from 'react';

import { SIGN_IN_IMAGE_WIDTHS } from '../../../../shared/signIn/design.ts';
import { call } from '../../../core/calls.ts';
import { blobBase64, optimiseImage } from '../../../core/images.ts';
import { currentT } from '../../../core/language.ts';
import { errorMessage } from '../../../core/refusals.ts';
import { beginImageUpload, useToast } from '../../../kit/index.ts';

/** `small` is the copy for narrow windows, where one was made. */
export type StoredFile = { path: string; small: string | null };
export type MediaKind = 'image' | 'video';

/** Stores files one after the other. A file that fails is reported in a toast and left out. */
export function useMediaUpload(kind: MediaKind) {
  const { push } = useToast();
  const [busy, setBusy] = useState(false);

  // The result can be shorter than the list of files, or empty, but keeps their order. Failures
  // are not thrown to the caller.
  async function upload(files: readonly File[]): Promise<StoredFile[]> {
    const { t } = currentT();
    const stored: StoredFile[] = [];
    // Marks an upload as running until finished() is called after the last file.
    const finished = beginImageUpload();
    setBusy(true);
    for (const file of files) {
      // Names the file in the toast, since several may be in the same batch.
      const refuse = (body: string) =>
        push({ title: t('settings.sign_in.upload_failed', { name: file.name }), body, level: 'error' });
      try {
        if (!file.type.startsWith(`${kind}/`)) refuse(t('settings.sign_in.wrong_type'));
        else stored.push(await (kind === 'video' ? storeVideo(file) : storePicture(file)));
      } catch (failure) {
        refuse(errorMessage(failure));
      }
    }
    setBusy(false);
    finished();
    return stored;
  }

  return { busy, upload };
}

/**
 * The contents travel as base64 text inside the call.
 */
async function store(kind: MediaKind, name: string, blob: Blob, width?: number): Promise<string> {
  return (await call('settings.storeSignInMedia', { kind, name, data: await blobBase64(blob), width })).path;
}

async function storeVideo(file: File): Promise<StoredFile> {
  return { path: await store('video', file.name, file), small: null };
}

/**
 * The narrow copy is made from the original file, not from the large copy. Its name gets a suffix
 * before the extension: 'shop.webp' becomes 'shop-small.webp'.
 */
async function storePicture(file: File): Promise<StoredFile> {
  const [largeWidth, smallWidth] = SIGN_IN_IMAGE_WIDTHS;
  const large = await optimiseImage(file, { maxWidth: largeWidth });
  // No source width means that the picture could not be read. The error is caught in upload and
  // becomes a toast.
  if (!large.sourceWidth) throw new Error(currentT().t('settings.sign_in.unreadable'));
  // A picture no wider than the small width needs no second copy, and small stays null.
  const small = large.sourceWidth > smallWidth ? await optimiseImage(file, { maxWidth: smallWidth }) : null;
  return {
    path: await store('image', large.name, large.blob, large.sourceWidth),
    small: small?.optimised
      ? await store('image', small.name.replace(/\.\w+$/, '-small$&'), small.blob)
      : null,
  };
}
