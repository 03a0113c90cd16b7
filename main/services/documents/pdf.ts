import { lstat, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import type { SavedFileResult } from '../../platform/records.ts';
import { rememberSaved } from '../../platform/savedFiles.ts';
import { fileName } from './format.ts';
import type { DocumentAnswers } from './records.ts';

const SHARE_PREFIX = 'zorvaline-share-';
const KEEP_SHARED_MS = 86_400_000;

export async function savePdf({
  html,
  name,
  inline,
}: ChannelData<'documents.pdf'>): Promise<DocumentAnswers['documents.pdf']> {
  if (!inline) return offerPdf(msg('shell.files.save_pdf'), name, html);
  return { name: fileName(name), base64: Buffer.from(await platform().renderPdf(html)).toString('base64') };
}

/** Asks where to save the document as a PDF. `name` is the file's, without its extension. */
export async function offerPdf(
  title: MessageDescriptor,
  name: string,
  html: string,
): Promise<SavedFileResult> {
  const contents = await platform().renderPdf(html);
  return platform().saveFile({ title, suggestedName: fileName(name), contents, mimeType: 'application/pdf' });
}

/** Puts the PDF into a temporary folder of its own and shows it there, ready to attach. */
export async function sharePdf({
  html,
  name,
}: ChannelData<'documents.share'>): Promise<DocumentAnswers['documents.share']> {
  const contents = await platform().renderPdf(html);
  await deleteOldShares();
  const path = join(await mkdtemp(join(tmpdir(), SHARE_PREFIX)), fileName(name));
  await writeFile(path, contents);
  rememberSaved(path);
  await platform().revealFile(path);
  return { shared: 'folder', path };
}

/** Payslips and statements are shared too, and must not lie around for ever. */
async function deleteOldShares(): Promise<void> {
  const folders = (await readdir(tmpdir())).filter((name) => name.startsWith(SHARE_PREFIX));
  // Another user's folder can't be removed, and that is no reason not to share.
  await Promise.allSettled(
    folders.map(async (name) => {
      const folder = join(tmpdir(), name);
      if (Date.now() - (await lstat(folder)).mtimeMs > KEEP_SHARED_MS) await rm(folder, { recursive: true });
    }),
  );
}
