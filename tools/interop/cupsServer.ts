/*
 * Runs a throwaway CUPS scheduler that keeps its configuration, state and logs in one temporary
 * folder and listens on a socket there. Once the socket exists, a single queue is added and made
 * the default. The caller must call the returned `stop`, which ends the scheduler before it
 * deletes the folder.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** Starts a private CUPS scheduler for this process, whose default queue drives a Zebra at `printerAddress`. */
export async function startCups(queue: string, printerAddress: string): Promise<{ stop(): Promise<void> }> {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-cups-'));
  // A scheduler started by root runs its filters as another user.
  chmodSync(folder, 0o755);
  const at = (name: string) => join(folder, name);
  const folders = ['ServerRoot', 'RequestRoot', 'CacheDir', 'StateDir', 'TempDir'];
  for (const name of folders) mkdirSync(at(name));
  chmodSync(at('TempDir'), 0o777);
  const places = [...folders, 'AccessLog', 'ErrorLog', 'PageLog', 'Printcap'];
  writeFileSync(at('files.conf'), places.map((name) => `${name} ${at(name)}\n`).join(''));
  const socket = at('cups.sock');
  writeFileSync(
    at('cupsd.conf'),
    `Listen ${socket}\nBrowsing No\n<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n`,
  );

  // Set for the whole process, so CUPS clients started later find this scheduler too. The copy
  // below is taken afterwards and therefore includes it.
  process.env.CUPS_SERVER = socket;
  const env = { ...process.env, PATH: `${process.env.PATH}:/usr/sbin` };
  const scheduler = spawn('cupsd', ['-f', '-c', at('cupsd.conf'), '-s', at('files.conf')], { env });
  const ended = once(scheduler, 'exit');
  async function stop() {
    scheduler.kill();
    await ended;
    rmSync(folder, { recursive: true, force: true });
  }

  try {
    // After 30 seconds the loop just ends, and `lpadmin` then fails for want of a scheduler.
    for (let tries = 0; !existsSync(socket) && tries < 300; tries++) await wait(100);
    const lpadmin = (...args: string[]) => execFileSync('lpadmin', args, { env, stdio: 'pipe' });
    lpadmin('-p', queue, '-E', '-v', `socket://${printerAddress}`, '-m', 'drv:///sample.drv/zebra.ppd');
    lpadmin('-d', queue);
  } catch (error) {
    // The caller gets no `stop` when this throws, so the clean-up happens here.
    await stop();
    throw error;
  }
  return { stop };
}
