/*
 * Starts an Xvfb display with openbox on it and drives it through xdotool. `openScreen` waits
 * until Xvfb has told its display number, because openbox and xdotool need it in DISPLAY. Xvfb
 * keeps the pixels in a temporary folder, from which `savePicture` makes a PNG. So `close` ends
 * openbox, then Xvfb, and removes the folder last.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { applicationRoot } from '../platform/application.ts';
import { readScreenAsPng } from './screenPicture.ts';

/** A virtual X display for one test, with a window manager so that minimising and focus work. */
export interface VirtualScreen {
  readonly display: string;
  /** Real keys, clicks and questions about windows. Answers what xdotool printed. */
  xdotool(...args: string[]): string;
  /** The visible windows, menus and bubbles. */
  windowCount(): number;
  /** Keeps a picture of the whole screen in dist/screenshots, and answers its path. */
  savePicture(name: string): string;
  close(): Promise<void>;
}

export async function openScreen(size: { width: number; height: number }): Promise<VirtualScreen> {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-screen-'));
  const server = spawn(
    'Xvfb',
    [
      '-displayfd',
      '3',
      '-screen',
      '0',
      `${size.width}x${size.height}x24`,
      '-nolisten',
      'tcp',
      '-fbdir',
      folder,
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  );
  // A program that cannot be started reports this as an event and would never tell a display, so
  // the race below needs this side to fail.
  const failed = once(server, 'error').then(([error]) => {
    throw new Error(`Real-window tests need Xvfb and openbox, which \`npm test\` installs: ${error.message}`);
  });
  // Descriptor 3 is the one named after -displayfd. Xvfb writes a number there, and 99 becomes
  // ":99".
  const told = once(server.stdio[3] as Readable, 'data').then(([data]) => `:${String(data).trim()}`);
  const display = await Promise.race([told, failed]);
  const manager = spawn('openbox', ['--sm-disable'], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: display },
  });
  const xdotool = (...args: string[]) =>
    spawnSync('xdotool', args, { env: { ...process.env, DISPLAY: display }, encoding: 'utf8' }).stdout.trim();
  return {
    display,
    xdotool,
    windowCount: () => xdotool('search', '--onlyvisible', '--maxdepth', '1', '--name', '').split('\n').length,
    savePicture(name) {
      const pictures = join(applicationRoot, 'dist', 'screenshots');
      mkdirSync(pictures, { recursive: true });
      const path = join(pictures, `${name}.png`);
      writeFileSync(path, readScreenAsPng(join(folder, 'Xvfb_screen0')));
      return path;
    },
    async close() {
      await end(manager);
      await end(server);
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

export async function end(child: ChildProcess, signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
  // A child that has ended or never started will send no further exit event, and waiting for one
  // would hang.
  if (child.exitCode !== null || child.signalCode !== null || child.pid === undefined) return;
  // Listens before the signal goes out, so the exit cannot be missed.
  const ended = once(child, 'exit');
  child.kill(signal);
  await ended;
}
