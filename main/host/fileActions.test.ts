/*
 * Runs `saveFile` against a real temporary folder, with a bare object in place of the shell whose
 * save dialog answers a fixed path.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createTranslator } from '../../shared/i18n/translator.ts';
import { setPlatform } from '../platform/platform.ts';
import { createTestPlatform } from '../testing/platform.ts';
import { createFileOperations } from './fileActions.ts';

it('a file is saved whole where a person chose, and a place that takes none is named as the reason', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-save-'));
  // A failed save logs through `platform()`, so one has to be set before the second call.
  setPlatform(createTestPlatform(join(folder, 'user-data')));
  const saveAt = (path: string) =>
    createFileOperations({
      chooseFile: async () => null,
      chooseFolder: async () => null,
      chooseSavePath: async () => path,
      translator: () => createTranslator({ lang: 'en' }),
    }).saveFile({ suggestedName: 'sales.csv', contents: 'total', mimeType: 'text/csv' });
  try {
    const path = join(folder, 'new', 'sales.csv');
    expect(await saveAt(path)).toEqual({ path });
    expect(readFileSync(path, 'utf8')).toBe('total');
    // The listing shows that the unfinished file written beside the target is gone after the save.
    expect(readdirSync(join(folder, 'new'))).toEqual(['sales.csv']);
    // Here the file just saved stands where a folder is needed, so creating the parent folder
    // fails and the error becomes `not_writable`.
    await expect(saveAt(join(path, 'sales.csv'))).rejects.toMatchObject({ code: 'not_writable' });
    expect(existsSync(path)).toBe(true);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
});
