/*
 * Settles what a file answer may be: its extensions, its greatest size and the words for a size. A
 * field's config can narrow the built-in extensions but not add to them, and it can set a size
 * only up to the ceiling. Both limits fall back to defaults when the config gives nothing usable.
 */
import { roundTo } from '../rounding.ts';
import type { CustomFieldConfig } from './definition.ts';

export const CUSTOM_FILE_TYPES = [
  'pdf',
  'png',
  'jpg',
  'jpeg',
  'gif',
  'webp',
  'txt',
  'csv',
  'doc',
  'docx',
  'xls',
  'xlsx',
] as const;
export type CustomFileType = (typeof CUSTOM_FILE_TYPES)[number];

/** Shown with a small picture of themselves. */
export const CUSTOM_IMAGE_TYPES: readonly CustomFileType[] = ['png', 'jpg', 'jpeg', 'gif', 'webp'];

const DEFAULT_CUSTOM_FILE_KB = 5 * 1024;
export const MAX_CUSTOM_FILE_KB = 10 * 1024;

/** The name under which an answer's file is stored. */
export const CUSTOM_FILE_NAME = /^cf-[0-9a-f]{24}\.[a-z0-9]{1,5}$/;

type FileLimits = Pick<CustomFieldConfig, 'file_types' | 'max_size_kb'>;

/** The extensions that a field accepts. "jpg" and "jpeg" go together. */
export function allowedFileTypes(config: FileLimits): CustomFileType[] {
  const wanted = (config.file_types ?? []).map((type) => type.toLowerCase().replace(/^\./, ''));
  const known = wanted.flatMap((type) => CUSTOM_FILE_TYPES.filter((accepted) => accepted === type));
  // A list without one known extension counts as no list, so every built-in type is accepted.
  const types = new Set<CustomFileType>(known.length > 0 ? known : CUSTOM_FILE_TYPES);
  if (types.has('jpg')) types.add('jpeg');
  if (types.has('jpeg')) types.add('jpg');
  return [...types];
}

export function fileLimitKb(config: FileLimits): number {
  const own = config.max_size_kb ?? 0;
  // Zero, a negative number or no limit gives 5120 KB; 20000 is cut to 10240.
  return Math.min(own > 0 ? own : DEFAULT_CUSTOM_FILE_KB, MAX_CUSTOM_FILE_KB);
}

/** "500 KB", "1.5 MB" */
export function describeSize(kb: number): string {
  return kb >= 1024 ? `${roundTo(kb / 1024, 1)} MB` : `${kb} KB`;
}
