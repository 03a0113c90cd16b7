import { mkdirSync } from 'node:fs';
import { openDatabase } from './db/driver.ts';
import { initializeDatabase } from './db/initialize.ts';
import { applicationVersion, isPackaged } from './host/application.ts';
import { AppContext } from './host/context.ts';
import { type Desktop, openDesktop } from './host/desktop.ts';
import { createDesktopPlatform } from './host/desktopPlatform.ts';
import { claimInstance } from './host/instance.ts';
import { logStart, logUnhandledErrors, openLog } from './host/log.ts';
import { findUserDataFolder, pathsWithin, readSwitch } from './host/paths.ts';
import { setPlatform } from './host/platform.ts';
import { printing } from './host/printing.ts';
import { NoWindowError } from './host/shell/browser.ts';
import { dispatch } from './ipc/dispatch.ts';
import { registerAllHandlers } from './ipc/handlers.ts';

async function start(): Promise<void> {
  const paths = pathsWithin(findUserDataFolder());
  let desktop: Desktop | undefined;
  const instance = await claimInstance(paths.userData, () => desktop?.openMainWindow());
  if (!instance) return;

  const log = openLog({ folder: paths.logs, console: isPackaged ? 'problems' : 'everything' });
  logUnhandledErrors(log);
  logStart(log, applicationVersion);

  const port = readSwitch(process.argv, 'remote-debugging-port');
  desktop = openDesktop({
    paths,
    log,
    headless: process.argv.includes('--headless'),
    ownDialogs: process.argv.includes('--own-dialogs'),
    browserArguments: port ? [`--remote-debugging-port=${port}`] : [],
  });
  setPlatform(createDesktopPlatform({ shell: desktop.shell, paths, log, printing }));
  const opened = desktop.openMainWindow();

  mkdirSync(paths.data, { recursive: true });
  const context = new AppContext();
  context.db = openDatabase(paths.database);
  await initializeDatabase(context.db);
  registerAllHandlers();
  desktop.answerRequests((channel, payload) => dispatch(context, channel, payload));

  desktop.shell.onAllClosed(() => {
    context.db.close();
    instance.release();
    process.exit(0);
  });
  await opened;
}

start().catch((failure: unknown) => {
  // Told in one line to whoever started the program from a terminal; anything else is a fault and shows its way.
  console.error(failure instanceof NoWindowError ? failure.message : failure);
  process.exit(1);
});
