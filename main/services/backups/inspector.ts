import { execFile } from 'node:child_process';
import { setPriority } from 'node:os';
import { isMainThread, parentPort, workerData } from 'node:worker_threads';

import type { IntegrityResult } from '../../db/driver.ts';
import { type InspectionKind, inspect, isInspectionKind } from './inspect.ts';

/**
 * Looks into one file. Started by inspection.ts as a thread, which starts it again as a process: a process can be
 * ended in the middle of a long read, but starting one would hold a program of some size up for too long.
 */
export type InspectorOrder = { kind: InspectionKind; file: string; inspector: string };
export type InspectorReport = { pid: number } | { result: IntegrityResult };

/** How a process ends that reads where it must not. Windows has numbers for it. */
const CRASHES: readonly unknown[] = ['SIGSEGV', 'SIGBUS', 0xc0000005, 0xc0000006];

if (isMainThread) {
  const [kind, file] = process.argv.slice(2);
  if (!isInspectionKind(kind) || !file) throw new Error('Tell what to look for and in which file');
  if (kind === 'thorough') stepBack();
  process.stdout.write(JSON.stringify(inspect(kind, file)));
} else {
  const { kind, file, inspector }: InspectorOrder = workerData;
  const report = (message: InspectorReport) => parentPort!.postMessage(message);
  const child = execFile(process.execPath, [inspector, kind, file], { windowsHide: true }, (error, found) => {
    // A damaged file can crash it. But it may also not have started, or had too little memory.
    const crashed = CRASHES.includes(error?.signal ?? error?.code);
    const stopped: IntegrityResult = {
      ok: false,
      message: `The check stopped (${error?.code ?? error?.signal ?? 'no answer'})`,
      ...(!crashed && { unfinished: true }),
    };
    report({ result: found ? JSON.parse(found) : stopped });
  });
  if (child.pid) report({ pid: child.pid });
}

/** The daily check has all night; the till comes first. */
function stepBack(): void {
  try {
    setPriority(10);
  } catch {}
}
