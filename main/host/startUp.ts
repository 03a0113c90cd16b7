import { existsSync } from 'node:fs';
import type { Translator } from '../../shared/i18n/translator.ts';
import { dispatch } from '../ipc/dispatch.ts';
import { registerAllHandlers } from '../ipc/handlers.ts';
import { PRODUCT_NAME } from '../platform/application.ts';
import { platform, setPlatform } from '../platform/platform.ts';
import { CloudServices } from '../services/cloud/cloudServices.ts';
import { LanManager } from '../services/link/manager.ts';
import type { PushSignal } from '../services/notifications/records.ts';
import { nameTimeZone } from '../services/settings/clock.ts';
import { isSyncOn } from '../services/sync/host.ts';
import { BACKGROUND_WORK } from './backgroundWork.ts';
import { keepRunningInTray } from './closeToTray.ts';
import { AppContext } from './context.ts';
import type { Desktop } from './desktop.ts';
import { createDesktopPlatform } from './desktopPlatform.ts';
import { createDisplays } from './displays.ts';
import { installCloudHooks } from './heartbeat.ts';
import { createHelpMenu } from './helpMenu.ts';
import type { Instance } from './instance.ts';
import type { Launch } from './launch.ts';
import { leaveFolder } from './leaveFolder.ts';
import { createDesktopNotifier } from './notifier.ts';
import { installCrashCapture, ownDumps, reportNativeCrashes, watchWindow } from './problems/capture.ts';
import type { CrashReports } from './problems/crashReports.ts';
import { createReportDialogs, type ReportDialogs } from './problems/dialogs.ts';
import { recoverStart } from './recovery/recoverStart.ts';
import { onResume } from './resume.ts';

/** Nobody is asked about last time's problems before the till is in use. */
const OFFER_AFTER = 8000;

/**
 * From the launch to the first request answered. The window shows the splash; the database opens meanwhile, and
 * the page's requests wait for it.
 */
export async function startUp({ paths, instance, log, desktop, opening }: Launch): Promise<void> {
  const context = new AppContext();
  const showPush = createDesktopNotifier({
    ...desktop,
    currentUserId: () => context.own.session?.id ?? null,
    translator: desktop.shell.translator,
  });
  setPlatform(
    createDesktopPlatform({
      shell: desktop.shell,
      paths,
      log,
      onBroadcast(event, payload) {
        if (event === 'event.push') void showPush(payload as PushSignal);
      },
    }),
  );
  context.cloud = new CloudServices(context, platform());
  installCloudHooks(context);
  const reports = installCrashCapture(context);
  context.crashReports = reports;
  const dialogs = createReportDialogs(reports, desktop.shell);
  // Creating a database blocks this process for a while, so show the splash first.
  if (!existsSync(paths.database)) await opening;
  const quit = quitOnce(context, instance);
  let started = false;
  desktop.shell.onAllClosed(() => (started ? quit() : log.info('The last window closed during start-up')));
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);

  const opened = await context
    .initialize()
    .catch((error) => recoverStart(error, desktop, context, reports, dialogs));
  if (!opened) return;
  desktop.shell.speak(() => context.screenTranslator());
  registerAllHandlers();
  const link = await startLink(context, desktop);
  // Before set-up it may still become one of several computers of a business, which has a zone already.
  const isOnlyComputer = context.settings().onboarded && !link.client && !isSyncOn(context);
  if (isOnlyComputer) nameTimeZone(context.serviceContext());
  offerDisplays(context, desktop);

  const helpMenu = createHelpMenu(desktop.shell, dialogs);
  desktop.onHelp((entry) => void helpMenu[entry]());

  // Quitting earlier would cut a migration short, so a window that was closed during start-up opens again.
  const window = desktop.mainWindow() ?? (await desktop.openMainWindow());
  started = true;
  await keepRunningInTray(window, {
    desktop,
    quit,
    wanted: () => context.screenSettings().desktop.close_to_tray,
    labels: () => trayLabels(desktop.shell.translator()),
  }).catch((error) => log.warn('The window could not be kept open for the tray', error));
  void context.backups.lookAfterStart(opened);
  tellOfProblems(desktop, reports, dialogs, quit);
  context.quit = quit;
  instance.onTakenOver((computer) => {
    // Closing the windows must not close the database either.
    started = false;
    void leaveFolder(context, desktop.shell, computer).finally(() => process.exit(0));
  });
  wakeSync(context, desktop);
  context.background.start(BACKGROUND_WORK, { linkedTill: link.client !== null });
}

/** From here on the windows are answered: by this computer, or by its main till. */
async function startLink(context: AppContext, desktop: Desktop): Promise<LanManager> {
  const link = new LanManager(context, dispatch, platform());
  context.link = link;
  setPlatform(link.platform);
  await link.start();
  desktop.fetchUploads((name) => link.fetchUpload(name));
  desktop.answerRequests((channel, payload) => link.route(channel, payload));
  return link;
}

/** The engine ignores all of this while it is stopped, as on a linked till. */
function wakeSync(context: AppContext, { shell }: Desktop): void {
  context.syncInUse = () => shell.windows().some(({ focused }) => focused);
  shell.onFocus(() => context.sync.wake());
  onResume(() => context.sync.reconnect());
}

function trayLabels({ t }: Translator): { open: string; quit: string } {
  return { open: t('shell.native.tray_open'), quit: t('shell.native.menu_quit', { name: PRODUCT_NAME }) };
}

function tellOfProblems(
  desktop: Desktop,
  reports: CrashReports,
  dialogs: ReportDialogs,
  quit: () => void,
): void {
  watchWindow(desktop, reports, dialogs, quit);
  reportNativeCrashes(reports, [...desktop.shell.crashDumps, ownDumps()]);
  setTimeout(() => dialogs.offerReports('last-time'), OFFER_AFTER).unref();
}

function offerDisplays(context: AppContext, desktop: Desktop): void {
  const displays = createDisplays({
    ...desktop,
    mode: () => (context.screenSettings().pos.customer_display.mode === 'mirror' ? 'mirror' : 'transaction'),
  });
  context.openCustomerDisplay = () => void displays.openCustomerDisplay();
  context.openKdsWindow = () => void displays.openKitchenDisplay();
}

/** Everything stops before the books close, however many ways the end is announced. */
function quitOnce(context: AppContext, instance: Instance): () => void {
  let quitting = false;
  return () => {
    if (quitting) return;
    quitting = true;
    instance.beginEnd();
    context
      .shutdown()
      .catch((error) => platform().log.error('The program did not end in order', error))
      .finally(() => {
        instance.release();
        process.exit(0);
      });
  };
}
