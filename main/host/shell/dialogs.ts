/*
 * Asks questions and lets the person pick files, folders and save paths, first through the
 * system's program and otherwise in a window of ours. The native side answers undefined when it
 * can't ask, which opens our window, and null when the person cancelled, which is final. Our
 * windows race the work against being closed and are closed again whatever happens. Browsing is a
 * loop of pages in one window, each listing the current folder afresh, until a path is accepted or
 * the person gives up.
 */
import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { type DialogPage, type DialogResult, showDialogPage } from './dialogPage.ts';
import { findNativeDialogs } from './nativeDialogs.ts';
import type { ShellWindow } from './window.ts';

export interface Question {
  kind: 'info' | 'question' | 'warning' | 'error';
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  /** The button that Enter presses, and the one that closing the dialog means. */
  defaultButton: number;
  cancelButton: number;
  checkbox?: string;
  /** What it is asked in; English when left out. */
  language?: DialogPage['language'];
}

/**
 * In our own window only the extensions matter; the label is used by the native dialogs.
 */
export interface FileFilter {
  label: string;
  /** Without the dot. */
  extensions: string[];
}

/**
 * The choosing methods give null when the person cancels or closes the window.
 */
export interface Dialogs {
  ask(question: Question): Promise<{ button: number; checked: boolean }>;
  /** Begins in `folder` when one is named, else among the person's own. */
  chooseFile(title: string, filter: FileFilter, folder?: string): Promise<string | null>;
  chooseFolder(title: string): Promise<string | null>;
  chooseSavePath(title: string, suggested: string, filter: FileFilter): Promise<string | null>;
}

/**
 * The system's own dialogs where it has a program for them, else small windows of ours. A question with a check box
 * or with many buttons is always ours: no system's program can ask it.
 */
export function createDialogs(
  openWindow: (title: string, size: { width: number; height: number }) => Promise<ShellWindow>,
  alwaysOwn: boolean,
  translator: () => Translator,
): Dialogs {
  // Looked up once, when the dialogs are created, and kept for all later calls.
  const native = alwaysOwn ? undefined : findNativeDialogs();

  // Opens a window for `work` and gives its result, or `closed` when the window goes away first.
  async function inWindow<T>(
    title: string,
    closed: T,
    height: number,
    work: (window: ShellWindow) => Promise<T>,
  ): Promise<T> {
    const window = await openWindow(title, { width: 620, height });
    // Work that waits for an answer might not end by itself after the window is gone; this promise
    // ends the race then.
    const gone = new Promise<T>((answer) => window.on('closed', () => answer(closed)));
    try {
      return await Promise.race([work(window), gone]);
    } catch (failure) {
      // Closing can also make the work itself fail, possibly before the event is heard. Both
      // orders have to give the same answer, so only failures in an open window are passed on.
      if (window.closed) return closed;
      throw failure;
    } finally {
      await window.close();
    }
  }

  // The translator is fetched for each browsing, so a changed one applies from the next window on.
  const browseInWindow = (browsing: Browsing) =>
    inWindow(browsing.title, null, 600, (window) => browse(window, browsing, translator()));

  return {
    async ask(question) {
      const pressed = question.checkbox === undefined ? await native?.ask(question) : undefined;
      // Button 0 is a valid answer, hence the comparison with undefined rather than a test for
      // truth.
      if (pressed !== undefined) return { button: pressed, checked: false };
      const unanswered = { button: question.cancelButton, checked: false };
      return inWindow(question.title, unanswered, 380, (window) => askIn(window, question));
    },
    async chooseFile(title, filter, folder) {
      const chosen = await native?.chooseFile(title, filter, folder);
      // Null must not fall through here, or cancelling the native dialog would open a second one.
      return chosen === undefined ? browseInWindow({ title, filter, folder }) : chosen;
    },
    async chooseFolder(title) {
      const chosen = await native?.chooseFolder(title);
      return chosen === undefined ? browseInWindow({ title }) : chosen;
    },
    async chooseSavePath(title, suggested, filter) {
      const chosen = await native?.chooseSavePath(title, suggested, filter);
      // Only the last part is kept: `/tmp/report.pdf` proposes `report.pdf`, and browsing picks
      // its own starting folder.
      return chosen === undefined ? browseInWindow({ title, filter, saveAs: basename(suggested) }) : chosen;
    },
  };
}

/** Asks in a window that is open already; one that closes means the cancelling button. */
export async function askIn(
  window: ShellWindow,
  question: Question,
): Promise<{ button: number; checked: boolean }> {
  const { buttons, cancelButton } = question;
  const unanswered = { button: cancelButton, checked: false };
  try {
    const { button, checked } = await showDialogPage(window, { ...question, heading: question.message });
    // A number without a button counts as cancelling. With `cancelButton` at -1, Escape gives -1,
    // and the check box is then reported as unchecked even if it was ticked.
    return buttons[button] === undefined ? unanswered : { button, checked };
  } catch (failure) {
    if (window.closed) return unanswered;
    throw failure;
  }
}

/**
 * The fields decide the mode: no filter looks for a folder, a filter alone for an existing file,
 * and a filter with `saveAs` for a path to save to.
 */
interface Browsing {
  title: string;
  /** Without one a folder is looked for. */
  filter?: FileFilter;
  saveAs?: string;
  folder?: string;
}

/** Walks through the folders with the person until a path is chosen. */
async function browse(
  window: ShellWindow,
  browsing: Browsing,
  translator: Translator,
): Promise<string | null> {
  const { t } = translator;
  const { title, filter, saveAs } = browsing;
  const forFile = filter !== undefined && saveAs === undefined;
  let folder = browsing.folder ?? (await startFolder());
  // Holds the proposed file name while saving. Otherwise it is undefined, and the field starts
  // empty for a file or with the current folder's path for a folder.
  let name = saveAs;
  let problem = '';
  for (;;) {
    const result: DialogResult = await showDialogPage(window, {
      kind: 'question',
      language: translator,
      heading: title,
      detail: problem || apart(folder),
      field: {
        label: t(
          forFile
            ? 'shell.files.file'
            : saveAs === undefined
              ? 'shell.files.folder'
              : 'shell.files.file_name',
        ),
        value: name ?? (forFile ? '' : folder),
      },
      entries: await listFolder(folder, filter, saveAs !== undefined),
      buttons: [
        t('common.actions.cancel'),
        t(saveAs === undefined ? 'shell.files.choose' : 'common.actions.save'),
      ],
      defaultButton: 1,
      cancelButton: 0,
    });
    // Cleared after each page, so a message replaces the folder's path for one round only.
    problem = '';
    // A picked entry comes with button -1, so the entry has to be looked at before the button.
    if (result.entry === undefined && result.button !== 1) return null;
    // From `/home/a/docs`, picking `..` gives `/home/a` and typing `x.pdf` gives
    // `/home/a/docs/x.pdf`. A typed absolute path stands by itself, and empty text means the
    // current folder.
    const path = resolve(folder, result.entry ?? result.text);
    // A path that is missing or can't be examined becomes undefined instead of ending the
    // browsing.
    const found = await stat(path).catch(() => undefined);
    // Clicking a folder always enters it. Typing one enters it too when a file is wanted, but when
    // a folder is wanted the typed one is the answer.
    if (found?.isDirectory() && (result.entry !== undefined || filter)) {
      folder = path;
      if (saveAs === undefined) name = undefined;
    } else if (saveAs !== undefined) {
      // A new path needs no confirmation. After a refusal the next page opens in that path's
      // folder with its name in the field, ready to be changed.
      if (!found || (await mayReplace(window, path, translator))) return path;
      name = basename(path);
      folder = dirname(path);
    } else if (found && found.isDirectory() !== forFile) return path;
    else problem = t(forFile ? 'shell.files.no_file' : 'shell.files.no_folder', { path: apart(path) });
  }
}

/** A path reads from left to right among Arabic words too. */
const apart = (path: string) => `\u2066${path}\u2069`;

/**
 * Shown in the browsing window, in place of the list. Enter and Escape both cancel, so replacing
 * takes a deliberate press of the other button.
 */
async function mayReplace(window: ShellWindow, path: string, translator: Translator): Promise<boolean> {
  const { t } = translator;
  const { button } = await showDialogPage(window, {
    kind: 'warning',
    language: translator,
    heading: t('shell.files.replace', { name: basename(path) }),
    buttons: [t('common.actions.cancel'), t('shell.files.replace_button')],
    defaultButton: 0,
    cancelButton: 0,
  });
  return button === 1;
}

/**
 * The first of these folders that exists wins, and the home folder stands in when none does.
 */
async function startFolder(): Promise<string> {
  for (const name of ['Documents', 'Downloads', 'Desktop']) {
    const folder = join(homedir(), name);
    if ((await stat(folder).catch(() => undefined))?.isDirectory()) return folder;
  }
  return homedir();
}

/** Folders first; files only of the wanted kind. */
async function listFolder(
  folder: string,
  filter: FileFilter | undefined,
  saving: boolean,
): Promise<string[]> {
  // An unreadable folder lists as empty, which still leaves `..` as a way out.
  const all: Dirent[] = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const seen = all
    .filter((entry) => !entry.name.startsWith('.'))
    .sort((a, b) => a.name.localeCompare(b.name));
  // Without extensions no file fits, so saving and looking for a folder list folders only.
  const extensions = saving ? [] : (filter?.extensions ?? []);
  // Case doesn't matter: `SCAN.PDF` fits `pdf`. The dot is required, so a file named just `pdf`
  // doesn't.
  const fits = (name: string) =>
    extensions.some((end) => name.toLowerCase().endsWith(`.${end.toLowerCase()}`));
  // The root is its own parent and gets no `..`. The slash added to folders is what the page
  // recognises them by.
  return [
    ...(dirname(folder) === folder ? [] : ['..']),
    ...seen.filter((entry) => entry.isDirectory()).map((entry) => `${entry.name}/`),
    ...seen.filter((entry) => entry.isFile() && fits(entry.name)).map((entry) => entry.name),
  ];
}
