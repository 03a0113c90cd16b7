/*
 * Puts questions and path pickers to a program of the platform: zenity or kdialog, AppleScript on
 * macOS, Windows Forms through PowerShell on Windows. Each table translates the same requests into
 * that program's arguments, and the exit status and printed text become the answer. Undefined
 * makes the caller draw its own window, so a program that gave no status isn't mistaken for a
 * person who cancelled. Only the zenity table answers questions; the others leave them to the
 * caller.
 */
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import type { FileFilter, Question } from './dialogs.ts';
import { powershell, quoteForPowershell, runProgram } from './run.ts';

/** Each answers undefined for what this system's program can't ask, and null when the person cancelled. */
export interface NativeDialogs {
  /** The number of the pressed button. */
  ask(question: Question): Promise<number | undefined>;
  chooseFile(title: string, filter: FileFilter, folder?: string): Promise<string | null | undefined>;
  chooseFolder(title: string): Promise<string | null | undefined>;
  chooseSavePath(title: string, suggested: string, filter: FileFilter): Promise<string | null | undefined>;
}

/**
 * Undefined means that neither Linux program was found, and every dialog is then drawn by the
 * caller.
 */
export function findNativeDialogs(): NativeDialogs | undefined {
  if (process.platform === 'darwin') return macDialogs;
  if (process.platform === 'win32') return windowsDialogs;
  // The variable may list several desktops separated by colons, so the name is searched for rather
  // than compared.
  const onKde = /KDE/i.test(process.env.XDG_CURRENT_DESKTOP ?? '');
  const programs = onKde ? ['kdialog', 'zenity'] : ['zenity', 'kdialog'];
  // The order is a preference, not a condition: kdialog alone is still used outside KDE.
  const found = programs.find(isOnPath);
  return found === 'zenity' ? zenityDialogs : found === 'kdialog' ? kdialogDialogs : undefined;
}

export function isOnPath(name: string): boolean {
  // Empty parts of PATH are skipped, since joining one with the name would look in the current
  // directory.
  return (process.env.PATH ?? '').split(delimiter).some((folder) => folder && existsSync(join(folder, name)));
}

/** The path that a program printed; these programs end with 1 when the person cancels. */
async function askForPath(program: string, args: string[]): Promise<string | null | undefined> {
  const { status, output } = await runProgram(program, args);
  // Status 0 with a printed path gives the path. Status 1, or 0 with nothing printed, gives null,
  // and only a missing status gives undefined.
  return status === undefined ? undefined : status === 0 && output ? output : null;
}

/**
 * Extensions `pdf` and `png` become `*.pdf *.png`.
 */
const patterns = ({ extensions }: FileFilter) => extensions.map((extension) => `*.${extension}`).join(' ');
const wording = ({ message, detail }: Question) => (detail ? `${message}\n\n${detail}` : message);

const zenityDialogs: NativeDialogs = {
  async ask(question) {
    const { kind, title, buttons, defaultButton, cancelButton } = question;
    // Without `--no-markup`, zenity would read `<` and `&` in the text as Pango markup.
    const shared = ['--no-markup', '--width=440', `--title=${title}`, `--text=${wording(question)}`];
    if (buttons.length === 1) {
      // zenity's `--question` always has two buttons, so a question with a single one is shown as
      // information. However that dialog ends, the answer is button 0.
      const type = kind === 'question' ? 'info' : kind;
      const { status } = await runProgram('zenity', [`--${type}`, `--ok-label=${buttons[0]}`, ...shared]);
      return status === undefined ? undefined : 0;
    }
    // The first button that doesn't cancel becomes zenity's OK and the rest become extra buttons.
    // For Cancel, Save, Discard with cancel 0, `main` is 1 and `extra` holds Discard.
    const main = buttons.findIndex((_, number) => number !== cancelButton);
    const extra = buttons.filter((_, number) => number !== cancelButton && number !== main);
    const { status, output } = await runProgram('zenity', [
      '--question',
      `--icon-name=dialog-${kind}`,
      `--ok-label=${buttons[main]}`,
      `--cancel-label=${buttons[cancelButton]}`,
      ...(defaultButton === cancelButton ? ['--default-cancel'] : []),
      ...extra.map((label) => `--extra-button=${label}`),
      ...shared,
    ]);
    if (status === undefined) return undefined;
    if (status === 0) return main;
    // An extra button ends with a status other than 0 and prints its label, which is looked up
    // here. Cancelling prints no label, gives -1 and so means the cancel button. Labels have to
    // differ, as equal ones give the number of the first.
    const pressed = buttons.indexOf(output);
    return pressed === -1 ? cancelButton : pressed;
  },
  // The slash after the folder makes zenity open inside it instead of selecting it in its parent.
  chooseFile: (title, filter, folder) =>
    askForPath('zenity', [
      '--file-selection',
      `--title=${title}`,
      ...(folder ? [`--filename=${folder}/`] : []),
      `--file-filter=${filter.label} | ${patterns(filter)}`,
    ]),
  chooseFolder: (title) => askForPath('zenity', ['--file-selection', '--directory', `--title=${title}`]),
  chooseSavePath: (title, suggested, filter) =>
    askForPath('zenity', [
      '--file-selection',
      '--save',
      '--confirm-overwrite',
      `--title=${title}`,
      `--filename=${suggested}`,
      `--file-filter=${filter.label} | ${patterns(filter)}`,
    ]),
};

const kdialogDialogs: NativeDialogs = {
  async ask() {
    return undefined;
  },
  // kdialog takes the starting folder as a positional argument before the filter, so one is always
  // given: the home folder if none is named.
  chooseFile: (title, filter, folder = homedir()) =>
    askForPath('kdialog', [
      '--title',
      title,
      '--getopenfilename',
      folder,
      `${filter.label} (${patterns(filter)})`,
    ]),
  chooseFolder: (title) => askForPath('kdialog', ['--title', title, '--getexistingdirectory', homedir()]),
  // A suggested `report.pdf` is offered inside the home folder.
  chooseSavePath: (title, suggested, filter) =>
    askForPath('kdialog', [
      '--title',
      title,
      '--getsavefilename',
      join(homedir(), suggested),
      `${filter.label} (${patterns(filter)})`,
    ]),
};

/** The values arrive as arguments of the script: no text of ours becomes part of it. */
function appleScript(command: string, ...values: string[]): Promise<string | null | undefined> {
  // Each `-e` adds one line of the script, and what follows the last one reaches `argv` in order.
  return askForPath('osascript', ['-e', 'on run argv', '-e', command, '-e', 'end run', ...values]);
}

const macDialogs: NativeDialogs = {
  async ask() {
    return undefined;
  },
  // Item 1 is the title and the rest are the extensions: with `pdf` and `png` after it, the type
  // list is those two.
  chooseFile: (title, { extensions }) =>
    appleScript(
      'POSIX path of (choose file with prompt (item 1 of argv) of type (rest of argv))',
      title,
      ...extensions,
    ),
  chooseFolder: (title) => appleScript('POSIX path of (choose folder with prompt (item 1 of argv))', title),
  chooseSavePath: (title, suggested) =>
    appleScript(
      'POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv))',
      title,
      suggested,
    ),
};

/**
 * `type` and the setting names go into the script as they are and must come from the code; only
 * the values are quoted.
 */
async function windowsDialog(type: string, settings: Record<string, string>): Promise<string | null> {
  // The steps depend on their order: the encoding is set before a path is printed, so that letters
  // outside ASCII survive, and the assembly is loaded before its types are used. The topmost form
  // owns the dialog and keeps it in front of other windows.
  const script = [
    '[Console]::OutputEncoding=[Text.Encoding]::UTF8',
    'Add-Type -AssemblyName System.Windows.Forms',
    `$d=New-Object System.Windows.Forms.${type}`,
    ...Object.entries(settings).map(([name, value]) => `$d.${name}=${quoteForPowershell(value)}`),
    '$top=New-Object System.Windows.Forms.Form -Property @{TopMost=$true}',
    `if($d.ShowDialog($top) -eq 'OK'){$d.${type === 'FolderBrowserDialog' ? 'SelectedPath' : 'FileName'}}`,
  ].join(';');
  // The script prints only after OK, so empty output means that nothing was chosen.
  return (await powershell(script, 0)) || null;
}

const windowsDialogs: NativeDialogs = {
  /** The system's own message box can't name its buttons. */
  async ask() {
    return undefined;
  },
  chooseFile: (title, filter, folder) =>
    windowsDialog('OpenFileDialog', {
      Title: title,
      Filter: windowsFilter(filter),
      ...(folder ? { InitialDirectory: folder } : {}),
    }),
  chooseFolder: (title) => windowsDialog('FolderBrowserDialog', { Description: title }),
  chooseSavePath: (title, suggested, filter) =>
    windowsDialog('SaveFileDialog', { Title: title, FileName: suggested, Filter: windowsFilter(filter) }),
};

/**
 * Windows wants label and patterns split by a bar and the patterns by semicolons: `Pictures` with
 * `png` and `jpg` gives `Pictures|*.png;*.jpg`.
 */
const windowsFilter = (filter: FileFilter) => `${filter.label}|${patterns(filter).replaceAll(' ', ';')}`;
