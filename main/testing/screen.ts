import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';

/** A virtual X display for one test, with a window manager so that minimising and focus work. */
export interface VirtualScreen {
  readonly display: string;
  close(): Promise<void>;
}

export async function openScreen(size: { width: number; height: number }): Promise<VirtualScreen> {
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', `${size.width}x${size.height}x24`, '-nolisten', 'tcp'],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  );
  const failed = once(server, 'error').then(([error]) => {
    throw new Error(`Real-window tests need Xvfb and openbox, which \`npm test\` installs: ${error.message}`);
  });
  const told = once(server.stdio[3] as Readable, 'data').then(([data]) => `:${String(data).trim()}`);
  const display = await Promise.race([told, failed]);
  const manager = spawn('openbox', ['--sm-disable'], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: display },
  });
  return {
    display,
    async close() {
      await end(manager);
      await end(server);
    },
  };
}

export async function end(child: ChildProcess, signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null || child.pid === undefined) return;
  const ended = once(child, 'exit');
  child.kill(signal);
  await ended;
}
