import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { writeFileAtomic } from '../files.ts';
import type { PlatformAdapter } from './platform.ts';

/** JSON kept encrypted in the user-data folder. Undefined without the file; throws when it can't be read. */
export function readSealedFile<T>(host: PlatformAdapter, name: string): T | undefined {
  const file = join(host.paths.userData, name);
  return existsSync(file) ? JSON.parse(host.unprotect(readFileSync(file))) : undefined;
}

export function writeSealedFile(host: PlatformAdapter, name: string, value: unknown): void {
  mkdirSync(host.paths.userData, { recursive: true });
  writeFileAtomic(join(host.paths.userData, name), host.protect(JSON.stringify(value)));
}
