import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { CannotStartError } from '../cannotStart.ts';
import { prepareProfile } from './profile.ts';
import { type Connection, connect } from './protocol.ts';

export interface BrowserOptions {
  /** The browser's own profile folder. */
  profile: string;
  headless: boolean;
  devTools?: boolean;
  extraArguments?: readonly string[];
}

export interface Browser extends Connection {
  /** Opens another application window; the running browser takes it over from the process started here. */
  openAnother(address: string): void;
  close(): Promise<void>;
  /** Settles when the browser has ended: with nothing when that was in order, else with how it went down. */
  readonly crash: Promise<string | undefined>;
}

/**
 * What a till has no use for. The last four wake every process of an idle browser: a look for threads that hang, a spare
 * process for the next site, and a connection to the search engine twice a minute.
 */
const UNWANTED = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'AutofillServerCommunication',
  'EnableHangWatcher',
  'EnableHangWatcherOnGpuProcess',
  'SpareRendererForSitePerProcess',
  'PreconnectToSearch',
];

const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-extensions',
  '--disable-sync',
  `--disable-features=${UNWANTED.join()}`,
  // Every process gives back unused memory each minute, not every four seconds.
  '--enable-features=PartitionAllocMemoryReclaimer:interval/60s',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  '--use-mock-keychain',
  '--metrics-recording-only',
];

/** A till is touched, rings when nobody looks, and is mirrored while another window covers it. */
const TILL = [
  '--autoplay-policy=no-user-gesture-required',
  '--disable-backgrounding-occluded-windows',
  '--disable-pinch',
  '--overscroll-history-navigation=0',
  '--class=Zorvaline',
];

/**
 * Takes away the developer tools, the address of a hovered link and most commands, and leaves only editing in the
 * menu of a text field. Unlike "--kiosk" it keeps ordinary windows.
 */
const LOCKED = '--force-app-mode';

export function startBrowser(options: BrowserOptions, address: string): Browser {
  const program = findBrowser();
  if (!options.headless) requireDisplay();
  const profile = withinReach(program, options.profile);
  prepareProfile(profile);
  const shared = [`--user-data-dir=${profile}`, ...QUIET, ...TILL, ...rootArguments()];
  if (!options.headless && !options.devTools) shared.push(LOCKED);
  const child = spawn(
    program,
    [
      '--remote-debugging-pipe',
      ...shared,
      ...(options.headless ? ['--headless=new', address] : [`--app=${address}`]),
      ...(options.extraArguments ?? []),
    ],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      env: { ...process.env, BREAKPAD_DUMP_LOCATION: crashDumpsOf(options.profile) },
    },
  );
  const connection = connect(child.stdio[3] as Writable, child.stdio[4] as Readable);
  let closing = false;
  const crash = new Promise<string | undefined>((resolve) => {
    child.once('exit', (code, signal) =>
      resolve(closing || code === 0 ? undefined : (signal ?? `exit code ${code}`)),
    );
    child.once('error', () => resolve(undefined));
  });

  return {
    ...connection,
    openAnother(next) {
      spawn(program, [...shared, `--app=${next}`], { stdio: 'ignore' }).on('error', () => {});
    },
    crash,
    async close() {
      closing = true;
      connection.send('Browser.close').catch(() => {});
      const tooLong = setTimeout(() => child.kill('SIGKILL'), 3000);
      await crash;
      clearTimeout(tooLong);
    },
  };
}

/** Ubuntu's Chromium is locked into a folder of its own and sees no other hidden ones. */
function withinReach(program: string, profile: string): string {
  const locked =
    program.startsWith('/snap/') || (program.endsWith('/chromium-browser') && existsSync('/snap/bin'));
  if (!locked) return profile;
  const name = createHash('sha256').update(profile).digest('hex').slice(0, 16);
  return join(homedir(), 'snap', 'chromium', 'common', `zorvaline-${name}`);
}

/** Where a crash leaves its dump: the browser's own place on Windows and macOS, and named to it on Linux. */
export const crashDumpsOf = (profile: string) => join(profile, 'Crashpad');

/** As root the browser refuses to run in its sandbox; "test-type" spares people the warning about that. */
function rootArguments(): string[] {
  return process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
}

function requireDisplay(): void {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return;
  throw new CannotStartError(
    'Zorvaline needs a screen: start it from a desktop session, or with `xvfb-run npm start` on a server.',
  );
}

export function findBrowser(): string {
  const named = process.env.ZORVALINE_BROWSER;
  const found = (named ? [named] : browserPlaces()).find((place) => existsSync(place));
  if (found) return found;
  throw new CannotStartError(
    'Zorvaline draws its windows with Chrome, Edge or Chromium, and found none of them. ' +
      'Install one, or name its program in the environment variable ZORVALINE_BROWSER.',
  );
}

function browserPlaces(): string[] {
  if (process.platform === 'darwin') {
    return ['Google Chrome', 'Microsoft Edge', 'Chromium'].map(
      (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
    );
  }
  if (process.platform === 'win32') {
    const { ProgramFiles, LOCALAPPDATA } = process.env;
    return [ProgramFiles, process.env['ProgramFiles(x86)'], LOCALAPPDATA]
      .filter((folder) => folder !== undefined)
      .flatMap((folder) => [
        join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe'),
        join(folder, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
      ]);
  }
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return [
    'google-chrome-stable',
    'google-chrome',
    'chromium',
    'microsoft-edge-stable',
    'chromium-browser',
  ].flatMap((name) => folders.map((folder) => join(folder, name)));
}
