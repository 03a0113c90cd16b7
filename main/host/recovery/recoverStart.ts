/*
 * Turns a failed start into a conversation in one window: the error goes to startupRecovery along
 * with the means to ask, tell and choose files, and the outcome it answers decides between a
 * restart and exit code 1.
 */
import { platform } from '../../platform/platform.ts';
import type { AppContext } from '../context.ts';
import type { Desktop } from '../desktop.ts';
import type { CrashReports } from '../problems/crashReports.ts';
import type { ReportDialogs } from '../problems/dialogs.ts';
import { askIn, type Dialogs } from '../shell/dialogs.ts';
import { DIALOG_ADDRESS } from '../shell/origin.ts';
import { startupRecovery } from './startupRecovery.ts';

/**
 * The database didn't open: the window that shows the splash asks what shall happen, and then the program ends. It has to
 * stay open until then, since the browser exits with its last window.
 */
export async function recoverStart(
  error: unknown,
  desktop: Desktop,
  ctx: AppContext,
  reports: CrashReports,
  dialogs: ReportDialogs,
): Promise<void> {
  const { log, restart } = platform();
  // Logged before any window work, so the cause is on record even if opening or loading the window
  // fails.
  log.error('Startup failed', error);
  const window = await desktop.openMainWindow();
  await window.centre(640, 460);
  await window.load(DIALOG_ADDRESS);
  const ask: Dialogs['ask'] = (question) => askIn(window, question);
  const tell = (message: string, detail: string) => {
    const page = { kind: 'info', title: 'Zorvaline could not start', message, detail } as const;
    // Without buttons there is no answer to wait for, so the promise is left to run and its
    // rejection swallowed instead of going unhandled.
    ask({ ...page, buttons: [], defaultButton: 0, cancelButton: 0 }).catch(() => {});
  };
  const { chooseFile } = desktop.shell;
  // Passed as a function, so startupRecovery picks the moment to close.
  const closeDatabase = () => ctx.shutdown();
  const outcome = await startupRecovery(error, {
    ask,
    tell,
    chooseFile,
    reports,
    dialogs,
    closeDatabase,
  }).catch(async (failure) => {
    log.error('Startup recovery failed', failure);
    // Shows the startup error; the failure of the recovery itself goes to the log. Awaited,
    // because process.exit below would not wait for the person to read it.
    await ask({
      kind: 'error',
      title: 'Zorvaline could not start',
      message: 'Zorvaline could not start',
      detail: error instanceof Error ? error.message : String(error),
      buttons: ['Quit'],
      defaultButton: 0,
      cancelButton: 0,
    });
    return 'quit' as const;
  });
  if (outcome === 'restart') restart();
  else process.exit(1);
}
