/*
 * Lists, stores, opens and removes HR documents, each of which is a row in `hr_documents` plus a
 * file in the uploads folder. The row holds the generated file name, and that is the link between
 * the two. Adding writes the file before the row, and removing marks the row before the file goes,
 * so that a live row does not point to a file that was never written or was dropped too early.
 * Reading, adding and removing confidential documents depend on `hr.sensitive`, and adding,
 * opening and removing leave an audit entry.
 */
import { randomBytes } from 'node:crypto';
import { addDays } from '../../../../shared/days.ts';
import { DOCUMENT_KINDS, isOneOf, MAX_DOCUMENT_BYTES } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { insertRow, type RowData, requireRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { platform } from '../../../platform/platform.ts';
import type { SavedFileResult } from '../../../platform/records.ts';
import { audit } from '../../audit/audit.ts';
import { nameOfCopy, uploads } from '../../media/uploads.ts';
import { today } from '../../settings/clock.ts';
import { need, needUnlessSelf } from '../access.ts';
import { optionalDay, requirePerson } from '../input.ts';
import type { DocumentContents, HrDocument } from '../records.ts';
import { hrSettings } from '../settings.ts';
import { sniffDocument } from './fileTypes.ts';

/** The last day that HR is warned about. What has run out already stays in the warnings. */
export function warningHorizon(ctx: ServiceContext): string {
  // With `warn_days` at 30 and today 2026-03-01, this gives 2026-03-31.
  return addDays(today(ctx), hrSettings(ctx).warn_days);
}

export function listDocuments(ctx: ServiceContext, filter: ChannelData<'hr.documents'> = {}): HrDocument[] {
  const reader = requireUser(ctx);
  const { conditions, params, where } = filters('d.deleted_at IS NULL');
  if (filter.user_id) where('d.user_id = ?', filter.user_id);
  // There is no lower bound, so expired documents match as well. A document without an expiry date
  // does not, since a comparison with NULL is not true in SQL.
  if (filter.expiring) where('d.expires_on <= ?', warningHorizon(ctx));
  // Either permission is enough to get past this. Everybody else gets the documents that belong to
  // no one in particular, and those of their own that are not confidential.
  if (!may(ctx, 'hr.view', 'hr.documents')) {
    where('(d.user_id IS NULL OR (d.user_id = ? AND d.confidential = 0))', reader.id);
  } else if (!may(ctx, 'hr.sensitive')) {
    // HR staff without `hr.sensitive` still see that a confidential document about themselves
    // exists, though `openDocument` will refuse its contents.
    where('(d.confidential = 0 OR d.user_id = ?)', reader.id);
  }
  return ctx.db
    .prepare<HrDocument>(
      `SELECT d.id, d.user_id, person.full_name, d.kind, d.title, d.file_path, d.file_name, d.mime, d.size, d.expires_on,
         d.confidential, uploader.full_name AS uploaded_by_name, d.created_at
       FROM hr_documents d LEFT JOIN users person ON person.id = d.user_id
       LEFT JOIN users uploader ON uploader.id = d.uploaded_by
       WHERE ${conditions.join(' AND ')}
       ORDER BY d.user_id IS NOT NULL, person.full_name COLLATE NOCASE, d.created_at DESC, d.id DESC`,
    )
    .all(...params);
}

export function addDocument(ctx: ServiceContext, input: ChannelData<'hr.addDocument'>): number {
  const actor = requireUser(ctx);
  const { kind, title, confidential = false, user_id = null } = input;
  if (!isOneOf(DOCUMENT_KINDS, kind)) throw invalid(msg('errors.hr.document_kind'));
  // The limit applies to the decoded bytes, not to the base64 text, which is about a third longer.
  // Exactly `MAX_DOCUMENT_BYTES` is still accepted.
  const bytes = Buffer.from(input.data, 'base64');
  if (bytes.length > MAX_DOCUMENT_BYTES) throw invalid(msg('errors.hr.document_too_big'));
  const type = sniffDocument(bytes);
  if (!type) throw invalid(msg('errors.hr.document_type'));
  if (confidential) need(ctx, 'hr.sensitive');
  if (user_id) requirePerson(ctx, user_id);
  const expires_on = optionalDay(input.expires_on, 'expires_on');

  // Uploads that begin with "hr-" are never served by their name: see `isConfidentialUpload`.
  const file_path = `hr-${randomBytes(12).toString('hex')}.${type.ext}`;
  // All checks have passed by now, so refused input leaves no file behind.
  uploads().write(file_path, bytes);
  return ctx.db.transaction(() => {
    const id = insertRow(ctx, 'hr_documents', {
      user_id,
      kind,
      title,
      file_path,
      file_name: input.file_name || null,
      mime: type.mime,
      size: bytes.length,
      expires_on,
      confidential,
      uploaded_by: actor.id,
    });
    // The entry records whose document it is, its kind and whether it is confidential, but not the
    // title, which may itself give something away.
    audit(ctx, 'hr.document_added', 'hr_document', id, null, { user_id, kind, confidential });
    return id;
  });
}

/** The only way in which a document's contents leave the main process. */
export async function openDocument(
  ctx: ServiceContext,
  { id, save }: ChannelData<'hr.openDocument'>,
): Promise<DocumentContents | SavedFileResult> {
  requireUser(ctx);
  const document = requireRow(ctx, 'hr_documents', id, msg('errors.missing.document'));
  // The confidential flag is tested first, so being the person concerned does not help there. A
  // document with neither flag nor owner is open to any signed-in user.
  if (document.confidential) need(ctx, 'hr.sensitive');
  else if (document.user_id) needUnlessSelf(ctx, document.user_id, 'hr.view', 'hr.documents');
  audit(ctx, 'hr.document_opened', 'hr_document', id);

  // Only the row syncs; the file stays on the computer where it was uploaded.
  const contents = uploads().read(document.file_path);
  if (!contents) throw new AppError('unexpected', msg('errors.hr.document_file_missing'));
  const name = document.file_name || document.title;
  const mime = document.mime || 'application/octet-stream';
  if (save) {
    // The dot after the title gives `nameOfCopy` an empty ending to replace: "Contract 2.1."
    // becomes "Contract 2.1.pdf". The new ending comes from the stored file, whose ending was
    // chosen by contents, so "cv.pdf.hta" is saved as "cv.pdf.pdf".
    const suggestedName = nameOfCopy(document.file_name || `${document.title}.`, document.file_path);
    return platform().saveFile({ title: name, suggestedName, contents, mimeType: mime });
  }
  return { name, mime, base64: Buffer.from(contents).toString('base64') };
}

export function removeDocument(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  // The mark on the row and the audit entry succeed or fail together.
  ctx.db.transaction(() => {
    const document = requireRow(ctx, 'hr_documents', id, msg('errors.missing.document'));
    if (document.confidential) need(ctx, 'hr.sensitive');
    deleteDocument(ctx, document);
    audit(ctx, 'hr.document_removed', 'hr_document', id);
  });
}

/** The file goes after the commit, so that a failure never leaves a document without its file. */
export function deleteDocument(
  ctx: ServiceContext,
  { id, file_path }: Pick<Tables['hr_documents'], 'id' | 'file_path'>,
  alsoSet: RowData<'hr_documents'> = {},
): void {
  // The row stays and is only marked, which is what hides it from `listDocuments`. `deleted_at`
  // comes last so that `alsoSet` cannot override it.
  updateRow(ctx, 'hr_documents', id, { ...alsoSet, deleted_at: now() });
  ctx.db.afterCommit(() => uploads().remove(file_path));
}
