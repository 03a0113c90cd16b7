import type { FileActionResult, SavedFileResult } from '../../host/platform.ts';
import type { BootstrapPayload } from './bootstrap.ts';

/** What the channels of the program itself answer. */
export interface AppAnswers {
  'app.bootstrap': BootstrapPayload;
  'app.version': { version: string; host: string; shell: string | null; runtime: string };
  'app.openExternal': { ok: true };
  'app.selectDirectory': { path: string | null; supported: boolean };
  'app.selectImage': { path: string | null; supported: boolean; cancelled?: true };
  'app.storeImage': { path: string; supported: true };
  'app.revealFile': FileActionResult;
  'app.openFile': FileActionResult;
  'app.exportLogs': SavedFileResult;

  'settings.storeSignInMedia': StoredMedia;
  'display.push': { ok: true };
  'display.current': unknown;
  'display.storeMedia': StoredMedia;
  'display.open': { opened: boolean };
}

export type StoredMedia = { path: string; kind: 'image' | 'video'; name: string };
