/*
 * Lets the screens open web addresses, choose folders and pictures, show saved files and export
 * the logs, all through the platform adapter. Before using an optional ability the functions ask
 * the host whether it supports it, and answer with that instead of throwing. Pictures end up in
 * the media store whether chosen on this computer or sent as data, with the same audit entry. The
 * export gathers the log files into one redacted text before the host is asked to save it.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform, UNSUPPORTED_MESSAGE } from '../../platform/platform.ts';
import type { FileActionResult } from '../../platform/records.ts';
import { redact } from '../../platform/redact.ts';
import { audit } from '../audit/audit.ts';
import { PICTURE_EXTENSIONS, storeImage, storeImageBytes } from '../media/store.ts';
import { today } from '../settings/clock.ts';
import type { AppAnswers } from './records.ts';

/** What the screens ask of the computer's own files. */

export async function openExternal(url: string): Promise<{ ok: true }> {
  if (!/^https?:\/\//i.test(url)) {
    throw new AppError('invalid_url', msg('errors.system.only_web_addresses_opened'));
  }
  await platform().openExternal(url);
  return { ok: true };
}

export async function selectDirectory(): Promise<AppAnswers['app.selectDirectory']> {
  const host = platform();
  // A null path alone would be ambiguous, so supported tells a host that can't choose from a
  // person who chose nothing.
  if (!host.supports('choose-directory')) return { path: null, supported: false };
  return { path: await host.chooseDirectory(), supported: true };
}

export async function selectImage(
  ctx: ServiceContext,
  { name = 'image' }: ChannelData<'app.selectImage'>,
): Promise<AppAnswers['app.selectImage']> {
  const host = platform();
  if (!host.supports('choose-file')) return { path: null, supported: false };
  const chosen = await host.chooseFile({
    title: msg('shell.files.choose_image'),
    extensionLabel: msg('shell.files.images'),
    extensions: PICTURE_EXTENSIONS,
  });
  // Returns before anything is stored, so a cancelled choice leaves no audit entry either.
  if (!chosen) return { path: null, supported: true, cancelled: true };
  const { path } = storeImage(chosen, name);
  audit(ctx, 'settings.image_stored', 'settings', null, null, { path });
  return { path, supported: true };
}

export function keepImage(
  ctx: ServiceContext,
  { data, file_name, name = 'image' }: ChannelData<'app.storeImage'>,
): AppAnswers['app.storeImage'] {
  // Stored first and audited after, because the entry names the path that the store gives out; if
  // storing throws, nothing is audited.
  const { path } = storeImageBytes(Buffer.from(data, 'base64'), file_name, name);
  audit(ctx, 'settings.image_stored', 'settings', null, null, { path });
  return { path, supported: true };
}

export async function withSavedFile(
  action: 'revealFile' | 'openFile',
  path: string,
): Promise<FileActionResult> {
  const host = platform();
  // Both actions hang on the single ability 'reveal-file', also when the file is to be opened.
  if (!host.supports('reveal-file')) return { ok: false, message: UNSUPPORTED_MESSAGE['reveal-file'] };
  return host[action](path);
}

export function exportLogs(ctx: AppContext): Promise<AppAnswers['app.exportLogs']> {
  return platform().saveFile({
    title: msg('shell.files.logs'),
    suggestedName: `zorvaline-logs-${today(ctx)}.txt`,
    contents: diagnostics(),
    mimeType: 'text/plain',
  });
}

function diagnostics(): string {
  const { version, name, paths } = platform();
  // The two empty strings at the end make join close the last line and add one blank line before
  // the first log.
  const head = [
    `Zorvaline ${version} diagnostics`,
    `Host: ${name}`,
    `Platform: ${process.platform} ${process.arch}`,
    '',
    '',
  ];
  // Without a log folder the export still holds the head. Other files in the folder are left out.
  const logs = existsSync(paths.logs) ? readdirSync(paths.logs).filter((file) => file.endsWith('.log')) : [];
  const sections = logs.map(
    (file) => `===== ${file} =====\n${redact(readFileSync(join(paths.logs, file), 'utf8'))}`,
  );
  return head.join('\n') + sections.join('\n\n');
}
