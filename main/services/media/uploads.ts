import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join, parse } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { uploadName } from '../../../shared/uploadNames.ts';
import { AppError } from '../../errors.ts';
import { writeFileAtomic } from '../../files.ts';
import { platform } from '../../platform/platform.ts';

/** Documents in the uploads folder. Whatever a name says, only its last part counts: nothing leads outside. */
export function uploads() {
  const folder = platform().paths.uploads;
  const pathOf = (name: string) => {
    const file = uploadName(name);
    return file === '' || file === '.' || file === '..' ? null : join(folder, file);
  };
  return {
    pathOf,
    write(name: string, bytes: Uint8Array): void {
      const path = pathOf(name);
      if (!path) throw new AppError('invalid_image', msg('errors.auth.not_picture'));
      mkdirSync(folder, { recursive: true });
      writeFileAtomic(path, bytes);
    },
    /** Null for a file that is not on this computer. */
    read(name: string): Uint8Array | null {
      const path = pathOf(name);
      if (!path) return null;
      try {
        return readFileSync(path);
      } catch {
        return null;
      }
    },
    remove(name: string): void {
      const path = pathOf(name);
      if (path) rmSync(path, { force: true });
    },
  };
}

/**
 * What to call a copy that somebody saves. The name came with the file and may say anything, but the copy is opened by its ending: what
 * the file is, its stored name tells.
 */
export function nameOfCopy(name: string, stored: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must go
  const clean = parse(name.replace(/[\\/:*?"<>|\u0000-\u001f]+/g, '_')).name.trim();
  return `${clean || 'file'}${parse(stored).ext}`;
}
