import { readFileSync, statSync } from 'node:fs';
import { extname } from 'node:path';
import { isConfidentialUpload } from '../../../shared/uploadNames.ts';

import { MAX_PICTURE, PICTURE_EXTENSIONS } from '../media/store.ts';

/** A stored picture as a data address, since a document can't read files. Null when it can't be used. */
export function inlineImage(source: string | null | undefined): string | null {
  if (!source) return null;
  if (/^data:/i.test(source)) return source;
  const extension = extname(source).slice(1).toLowerCase();
  if (!PICTURE_EXTENSIONS.includes(extension) || isConfidentialUpload(source)) return null;
  try {
    const file = statSync(source);
    if (!file.isFile() || file.size > MAX_PICTURE) return null;
    return `data:image/${extension === 'jpg' ? 'jpeg' : extension};base64,${readFileSync(source, 'base64')}`;
  } catch {
    return null;
  }
}
