import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { writeFileAtomic } from '../../files.ts';
import { platform } from '../../platform/platform.ts';
import type { AppContext } from '../context.ts';
import type { Desktop, Stop } from '../desktop.ts';
import { readCircumstances } from './circumstances.ts';
import { CrashReports } from './crashReports.ts';
import type { ReportDialogs } from './dialogs.ts';

const reportsFolder = () => join(platform().paths.userData, 'crash-reports');

/** From here on what nobody caught becomes a report. It is the first thing of a start that can go wrong. */
export function installCrashCapture(ctx: AppContext): CrashReports {
  const reports = new CrashReports({
    dir: reportsFolder(),
    logFile: join(platform().paths.logs, 'main.log'),
    circumstances: () => readCircumstances(ctx),
    client: () => ctx.cloud.reportClient(),
  });
  process.on('uncaughtException', (error) => reports.record('main', error));
  leaveDumpOnFatalError();
  return reports;
}

/** Where this process itself leaves a note when it goes down: out of memory, for instance. */
export const ownDumps = () => join(reportsFolder(), 'dumps');

function leaveDumpOnFatalError(): void {
  const { report } = process;
  // Only the switch "--report-exclude-env" keeps the environment, and the secrets in it, out of such a note.
  if (!report.excludeEnv) return;
  try {
    mkdirSync(ownDumps(), { recursive: true });
    report.directory = ownDumps();
    report.reportOnFatalError = true;
  } catch (error) {
    platform().log.warn('Native crash capture could not start', error);
  }
}

/** With a browser that is left down, or has no screen any more, the program ends once the person was told. */
export function watchWindow(
  desktop: Desktop,
  reports: CrashReports,
  dialogs: ReportDialogs,
  quit: () => void,
): void {
  desktop.onStopped(async (stop) => {
    const report = reports.record(stop.what === 'page' ? 'renderer' : 'child-process', describeStop(stop));
    if (report) await dialogs.offerReports(stop.reopened ? 'reopened' : 'repeated');
    if (stop.what === 'browser' && !stop.reopened) quit();
  });
}

function describeStop({ what, reason }: Stop): string {
  return what === 'page' ? `The window stopped working: ${reason}` : `The browser process stopped: ${reason}`;
}

/** What went down too hard to tell of itself left a dump, which is found at the next start. */
export function reportNativeCrashes(reports: CrashReports, folders: readonly string[]): void {
  const seenFile = join(reportsFolder(), 'dumps-seen.json');
  try {
    const dumps = folders.flatMap(listDumps);
    const seen = readSeen(seenFile);
    const fresh = dumps.filter((dump) => !seen.has(dump)).map((dump) => basename(dump));
    if (fresh.length === 0) return;
    const count = `${fresh.length} crash dump${fresh.length > 1 ? 's' : ''}`;
    reports.record('native', `Zorvaline closed unexpectedly (${count}: ${fresh.join(', ')})`);
    mkdirSync(reportsFolder(), { recursive: true });
    writeFileAtomic(seenFile, JSON.stringify(dumps));
  } catch (error) {
    platform().log.warn('Crash dumps could not be checked', error);
  }
}

function listDumps(folder: string): string[] {
  try {
    return readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((name) => /\.dmp$|^report\..+\.json$/.test(name))
      .map((name) => join(folder, name));
  } catch {
    return [];
  }
}

function readSeen(file: string): Set<string> {
  try {
    return new Set<string>(JSON.parse(readFileSync(file, 'utf8')));
  } catch {
    return new Set();
  }
}
