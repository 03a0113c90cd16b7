import { applicationVersion, isPackaged } from '../platform/application.ts';
import { logStart, logUnhandledErrors, openLog } from '../platform/log.ts';
import { findUserDataFolder, makePrivate, pathsWithin, readSwitch } from '../platform/paths.ts';
import type { PlatformLog, PlatformPaths } from '../platform/platform.ts';
import { CannotStartError } from './cannotStart.ts';
import { type Desktop, type DesktopOptions, openDesktop } from './desktop.ts';
import { claimInstance, type Instance } from './instance.ts';
import type { ShellWindow } from './shell/shell.ts';

export interface Launch {
  paths: PlatformPaths;
  instance: Instance;
  log: PlatformLog;
  desktop: Desktop;
  /** The main window, on its way. */
  opening: Promise<ShellWindow>;
}

export const displayOptions = (args: string[]): Pick<DesktopOptions, 'headless' | 'ownDialogs'> => ({
  headless: args.includes('--headless'),
  ownDialogs: args.includes('--own-dialogs'),
});

/**
 * The first moments: everything that a window needs and nothing else, so that the browser starts while the rest of
 * the program still loads. Answers undefined when the program runs already; that one has come forward.
 */
export async function launch(args: string[]): Promise<Launch | undefined> {
  const paths = pathsWithin(findUserDataFolder(args));
  let desktop: Desktop | undefined;
  const instance = await claimInstance(paths.userData, () => desktop?.openMainWindow());
  if (instance === 'came forward') return undefined;
  if (instance === 'no answer') {
    throw new CannotStartError(
      'Zorvaline is already running, but it does not answer. It may be busy with an update of your data, so wait a ' +
        'minute and try again. If that does not help, restart the computer.',
      'Zorvaline does not answer',
    );
  }

  const log = openLog({ folder: paths.logs, console: isPackaged ? 'problems' : 'everything' });
  logUnhandledErrors(log);
  logStart(log, applicationVersion);
  makePrivate(paths.userData, log);

  // Either one lets whoever uses it act as the person signed in, so an installed copy knows neither.
  const port = isPackaged ? undefined : readSwitch(args, 'remote-debugging-port');
  const devTools = !isPackaged && args.includes('--dev-tools');
  desktop = openDesktop({
    paths,
    log,
    ...displayOptions(args),
    devTools,
    browserArguments: port ? [`--remote-debugging-port=${port}`] : [],
  });
  return { paths, instance, log, desktop, opening: desktop.openMainWindow() };
}
