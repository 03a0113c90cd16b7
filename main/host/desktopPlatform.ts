/*
 * Puts together the desktop version of the platform adapter from the shell, the data paths and the
 * log it is handed. Sealing is opened first, because the device identity is built with it. File
 * operations and printing are spread in from their own factories, while dialogs, broadcasts and
 * the restart are written here on top of the shell.
 */
import { spawn } from 'node:child_process';
import { hostname } from 'node:os';
import { type MessageDescriptor, msg } from '../../shared/i18n/descriptor.ts';
import { say } from '../../shared/i18n/say.ts';
import { applicationVersion, isPackaged } from '../platform/application.ts';
import { openDeviceIdentity } from '../platform/deviceIdentity.ts';
import type { PlatformAdapter, PlatformLog, PlatformPaths } from '../platform/platform.ts';
import { openSealing } from '../platform/sealing.ts';
import { createBiometric } from './biometric.ts';
import { createFileOperations } from './fileActions.ts';
import { createPrintBackend } from './printing/backend.ts';
import type { Shell } from './shell/shell.ts';

export interface DesktopPlatformOptions {
  shell: Shell;
  paths: PlatformPaths;
  log: PlatformLog;
  /** Hears every event after the windows did. */
  onBroadcast?(channel: string, payload: unknown): void;
}

export function createDesktopPlatform(options: DesktopPlatformOptions): PlatformAdapter {
  const { shell, paths, log, onBroadcast } = options;
  const sealing = openSealing(paths.userData);
  const biometric = createBiometric();
  // Asks for the translator at each call instead of once, so the words follow the language the
  // shell has by then.
  const inWords = (text: string | MessageDescriptor) => say(text, shell.translator());
  return {
    name: 'desktop',
    version: applicationVersion,
    isPackaged,
    supports: () => true,
    paths,
    log,
    ...sealing,
    deviceId: openDeviceIdentity(paths.userData, sealing, log),
    deviceName: hostname,
    broadcast(channel, payload) {
      for (const window of shell.windows()) window.send(channel, payload);
      onBroadcast?.(channel, payload);
    },
    ...createFileOperations(shell),
    // Button 0 is "cancel" and also the default, so only a deliberate press of button 1 answers
    // true; dismissing the dialog counts as a no.
    async confirm({ title, message, detail, confirmLabel, cancelLabel = msg('common.actions.cancel') }) {
      const { button } = await shell.ask({
        kind: 'warning',
        language: shell.translator(),
        title: inWords(title),
        message: inWords(message),
        detail: detail && inWords(detail),
        buttons: [inWords(cancelLabel), inWords(confirmLabel)],
        defaultButton: 0,
        cancelButton: 0,
      });
      return button === 1;
    },
    ...createPrintBackend(shell, log),
    // The successor is started before this process closes: detached, without shared streams and
    // unreferenced, so it outlives its parent. `argv[0]` is the executable itself, hence
    // `slice(1)`. The process id in the environment names the process being replaced, and
    // `finally` exits even when closing fails.
    restart() {
      spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1)], {
        detached: true,
        windowsHide: true,
        stdio: 'ignore',
        env: { ...process.env, ZORVALINE_AFTER: String(process.pid) },
      }).unref();
      // The next browser can only take over the profile once this one has let go of it.
      void shell.close().finally(() => process.exit(0));
    },
    biometric: { ...biometric, verify: (reason) => biometric.verify(inWords(reason)) },
  };
}
