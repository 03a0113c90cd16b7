/*
 * Takes in files for custom fields and gives out copies of them. storeUpload checks rights, size,
 * extension and first bytes, writes the file under a random name and returns the description that
 * the form later saves as its answer. downloadFile starts from such a saved answer, reads the file
 * it names and hands the contents to the platform to save. The stored name links the two, and its
 * extension decides the media type on the way out.
 */
import { randomBytes } from 'node:crypto';

import { type CustomFieldFile, canEditField } from '../../../shared/customFields/definition.ts';
import {
  allowedFileTypes,
  CUSTOM_FILE_TYPES,
  type CustomFileType,
  describeSize,
  fileLimitKb,
} from '../../../shared/customFields/files.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import type { SavedFileResult } from '../../platform/records.ts';
import { audit } from '../audit/audit.ts';
import { readDataUrl } from '../media/dataUrl.ts';
import { beginsLike } from '../media/signatures.ts';
import { nameOfCopy, uploads } from '../media/uploads.ts';
import { valuesFor } from './answers.ts';
import { definitionsOf, isPlainObject, moduleOf, requireView } from './kinds.ts';
import { cannotChange } from './saveValues.ts';

/**
 * Keyed by CustomFileType, so a type added there does not compile until it has an entry here.
 */
const MEDIA_TYPES: Readonly<Record<CustomFileType, string>> = {
  pdf: 'application/pdf',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  txt: 'text/plain',
  csv: 'text/csv',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

/**
 * Keeps a file for a form that is still open. It belongs to a record only once that is saved with the answer
 * returned here.
 */
export function storeUpload(
  ctx: ServiceContext,
  request: ChannelData<'customFields.upload'>,
): CustomFieldFile {
  const module = moduleOf(request.module);
  requireView(ctx, module);
  const field = definitionsOf(ctx.db, module).find(
    ({ field_key, is_active }) => is_active && field_key === request.field_key,
  );
  // An unknown key, an archived field and a field of another type all end here with the same
  // answer.
  if (field?.field_type !== 'file') throw notFound(msg('errors.missing.file_field'));
  // Seeing this kind of record is not enough; the field can limit who changes it.
  if (!canEditField(field, requireUser(ctx))) throw cannotChange(field);

  const bytes = decodeDataUrl(request.data);
  const limit = fileLimitKb(field.config);
  if (bytes.length === 0) throw invalid(msg('errors.custom_fields.file_empty'));
  // The limit is in units of 1024 bytes and is itself allowed: at 500, a file of 512000 bytes
  // passes and one of 512001 does not.
  if (bytes.length > limit * 1024) {
    throw invalid(
      msg('errors.custom_fields.file_larger_than_limit_choose_smaller', { limit: describeSize(limit) }),
    );
  }
  // This name is for people and never becomes the stored one. "a/b.pdf" turns into "a_b.pdf", and
  // a blank name into "file", which has no extension and is refused below.
  const name = request.name.replace(/[\\/]/g, '_').trim().slice(0, 200) || 'file';
  const extension = name.includes('.') ? name.slice(name.lastIndexOf('.') + 1).toLowerCase() : '';
  const allowed = allowedFileTypes(field.config);
  const type = allowed.find((accepted) => accepted === extension);
  if (!type) {
    throw invalid(
      msg('errors.custom_fields.choose_allowed_file', { allowed: allowed.join(', ').toUpperCase() }),
    );
  }
  // The extension must agree with the content: bytes for which sniff finds only "pdf" are refused
  // under a name ending in .png.
  if (!sniff(bytes).includes(type)) {
    throw invalid(
      msg('errors.custom_fields.file_not_really_extension_file', { extension: type.toUpperCase() }),
    );
  }

  // Twelve random bytes give 24 hex digits, so uploads with equal names stay apart. removeFiles in
  // lifecycle.ts deletes only names that match CUSTOM_FILE_NAME, so this form and that pattern
  // must agree.
  const file = `cf-${randomBytes(12).toString('hex')}.${type}`;
  uploads().write(file, bytes);
  audit(ctx, 'custom_field.file_stored', 'custom_field', field.uuid, null, { name, size: bytes.length });
  return { file, name, size: bytes.length, type };
}

/**
 * Content of zero length passes as zero bytes; storeUpload then refuses it as empty.
 */
function decodeDataUrl(url: string): Uint8Array {
  const content = readDataUrl(url)?.base64;
  if (content === undefined) throw invalid(msg('errors.custom_fields.file_could_not_read'));
  return Buffer.from(content, 'base64');
}

/** The extensions that a file may bear, going by its first bytes. Text is what looks like nothing else. */
function sniff(bytes: Uint8Array): CustomFileType[] {
  const types = CUSTOM_FILE_TYPES.filter((type) => beginsLike(type, bytes));
  if (types.length > 0) return types;
  // A zero byte among the first 8192 rules out text, and the empty list then matches no extension.
  return bytes.subarray(0, 8192).includes(0) ? [] : ['txt', 'csv'];
}

/** Lets the person save a copy of the file that a record was answered with. */
export async function downloadFile(
  ctx: ServiceContext,
  { module, record_key, field_key }: ChannelData<'customFields.download'>,
): Promise<SavedFileResult> {
  // The caller names a record and a field, not a file, so only a file found in an answer is read.
  // The map finds own keys only, not names that objects inherit.
  const answers = new Map(Object.entries(valuesFor(ctx, module, record_key)));
  const answer = answers.get(field_key);
  if (!isPlainObject(answer)) throw notFound(msg('errors.missing.file'));
  const { file, name } = answer as CustomFieldFile;
  const contents = uploads().read(file);
  if (!contents) {
    throw new AppError(
      'not_found',
      msg('errors.custom_fields.file_not_computer_stays_machine_added'),
      undefined,
      404,
    );
  }
  // Goes by the stored name, whose extension was checked on upload, rather than by the name the
  // person gave.
  const type = CUSTOM_FILE_TYPES.find((known) => file.endsWith(`.${known}`));
  return platform().saveFile({
    title: msg('shell.files.save_the_file'),
    suggestedName: nameOfCopy(name, file),
    contents,
    mimeType: type ? MEDIA_TYPES[type] : 'application/octet-stream',
  });
}
