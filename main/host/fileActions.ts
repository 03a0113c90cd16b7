/*
 * Lets a person choose files and folders through the shell's dialogs, writes what is to be saved,
 * and hands files and addresses to the programs of the operating system. A successful save is
 * remembered, and showing or opening a file later works only for a remembered path that still
 * exists. The two helpers at the end choose the system program for Windows, macOS or Linux.
 */
import { existsSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, extname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { msg } from '../../shared/i18n/descriptor.ts';
import { english } from '../../shared/i18n/english.ts';
import { say } from '../../shared/i18n/say.ts';
import { AppError, isDiskFull } from '../errors.ts';
import { tempPathFor, writeFileAtomicWith } from '../files.ts';
import { type PlatformAdapter, platform, type SaveFileRequest } from '../platform/platform.ts';
import type { FileActionResult } from '../platform/records.ts';
import { rememberSaved, wasSaved } from '../platform/savedFiles.ts';
import { runProgram } from './shell/run.ts';
import type { Shell } from './shell/shell.ts';

type FileOperations = Pick<
  PlatformAdapter,
  'chooseDirectory' | 'chooseFile' | 'saveFile' | 'revealFile' | 'openFile' | 'openExternal'
>;

/**
 * Asks for four members of the shell only, so a test can pass a plain object.
 */
export function createFileOperations(
  shell: Pick<Shell, 'chooseFile' | 'chooseFolder' | 'chooseSavePath' | 'translator'>,
): FileOperations {
  // Answers the refusal, or undefined when the path may be used. The record of saved files is
  // asked first, so a path that was not saved here gets the same answer whether or not it exists.
  function refuse(path: string): FileActionResult | undefined {
    if (!wasSaved(path)) return { ok: false, message: english('errors.stored.not_saved_here') };
    if (!existsSync(path)) return { ok: false, message: english('errors.stored.saved_file_gone') };
    return undefined;
  }

  return {
    openExternal: async (url) => {
      await openWithSystem(url);
    },
    chooseDirectory: () => shell.chooseFolder(shell.translator().t('shell.files.choose_folder')),
    chooseFile({ title = msg('shell.files.choose_file'), extensionLabel, extensions }) {
      const translator = shell.translator();
      return shell.chooseFile(say(title, translator), { label: say(extensionLabel, translator), extensions });
    },
    async saveFile({ title = msg('shell.files.save_file'), suggestedName, contents }: SaveFileRequest) {
      // For "sales.csv" `extname` gives ".csv", so the dialog's filter gets the label "CSV" and
      // the extension "csv".
      const extension = extname(suggestedName).slice(1);
      const filter = { label: extension.toUpperCase(), extensions: [extension] };
      const path = await shell.chooseSavePath(say(title, shell.translator()), suggestedName, filter);
      // A dismissed dialog is a normal result and no error; nothing has been created on disk by
      // then.
      if (!path) return { path: null, cancelled: true };
      try {
        await mkdir(dirname(path), { recursive: true });
        // A disk that fills up must not leave half a file in place of the last one.
        const unfinished = tempPathFor(path);
        await writeFileAtomicWith(unfinished, path, () => writeFile(unfinished, contents));
      } catch (error) {
        // A full disk keeps its own error, so callers can tell it from a place that can't be
        // written to. For everything else the cause goes to the log and the person gets the
        // general message.
        if (isDiskFull(error)) throw error;
        platform().log.warn(`Nothing could be saved at ${path}`, error);
        throw new AppError('not_writable', msg('errors.not_writable'));
      }
      // Comes after the write on purpose: a save that failed must not make its path one that
      // `revealFile` and `openFile` accept.
      rememberSaved(path);
      return { path };
    },
    async revealFile(path) {
      const refused = refuse(path);
      if (!refused) await showInFolder(path);
      return refused ?? { ok: true };
    },
    async openFile(path) {
      const refused = refuse(path);
      if (refused) return refused;
      // An empty text means success here, so any non-empty answer becomes the message of the
      // failure.
      const problem = await openWithSystem(path);
      return problem ? { ok: false, message: problem } : { ok: true };
    },
  };
}

/** Hands an address or a file to whatever this computer opens it with; answers what went wrong, or an empty text. */
export async function openWithSystem(target: string): Promise<string> {
  if (process.platform === 'win32') {
    await runProgram('rundll32.exe', ['url.dll,FileProtocolHandler', target]);
    return '';
  }
  const program = process.platform === 'darwin' ? 'open' : 'xdg-open';
  const { status, problem } = await runProgram(program, [target], { timeout: 15_000 });
  // A program that failed without saying why still needs a non-empty answer, since callers take
  // the empty text for success.
  return status === 0 ? '' : problem || english('errors.stored.no_program');
}

async function showInFolder(path: string): Promise<void> {
  if (process.platform === 'darwin') await runProgram('open', ['-R', path]);
  else if (process.platform === 'win32') await runProgram('explorer.exe', [`/select,${path}`]);
  else {
    // On Linux the file manager is asked over D-Bus to show the file selected; it expects a file
    // URL, not a path. Where that call fails, opening the containing folder is the fallback.
    const { status } = await runProgram('dbus-send', [
      '--session',
      '--print-reply',
      '--dest=org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:${pathToFileURL(path).href}`,
      'string:',
    ]);
    if (status !== 0) await openWithSystem(dirname(path));
  }
}
