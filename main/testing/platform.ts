import { mkdirSync } from 'node:fs';
import { hostname } from 'node:os';
import { applicationVersion } from '../platform/application.ts';
import { openDeviceIdentity } from '../platform/deviceIdentity.ts';
import { openLog } from '../platform/log.ts';
import { pathsWithin } from '../platform/paths.ts';
import type { PlatformAdapter } from '../platform/platform.ts';
import { openSealing } from '../platform/sealing.ts';
import { isRepeating } from './repeatable.ts';

export interface TestPlatform extends PlatformAdapter {
  /** Every event that was broadcast, oldest first. */
  readonly sent: { channel: string; payload: unknown }[];
}

/**
 * A platform without a desktop: real paths, log, encryption and device id in `userData`, and broadcasts recorded in
 * `sent`. Calls that need a screen or a printer throw unless the test supplies them in `answers`.
 */
export function createTestPlatform(userData: string, answers: Partial<PlatformAdapter> = {}): TestPlatform {
  // The folder has to exist before the log, the sealing and the device identity are opened in it.
  mkdirSync(userData, { recursive: true });
  const paths = pathsWithin(userData);
  const log = openLog({ folder: paths.logs, console: 'nothing' });
  const sent: TestPlatform['sent'] = [];
  // The error comes when the function is called, not when the platform is made, so a test supplies
  // only what it really uses.
  const unanswered = (what: string) => () => {
    throw new Error(`This test has no answer for ${what}; give createTestPlatform one.`);
  };
  // The order matters: `answers` replaces the defaults above it, while `sent` comes last and can't
  // be replaced. A test with its own `broadcast` has to record events itself.
  return {
    name: 'desktop',
    version: applicationVersion,
    isPackaged: false,
    supports: () => true,
    paths,
    log,
    ...openSealing(userData),
    deviceId: openDeviceIdentity(
      userData,
      openSealing(userData),
      log,
      isRepeating() ? { hostName: '', system: '', architecture: '', processor: '' } : undefined,
    ),
    deviceName: hostname,
    broadcast: (channel, payload) => sent.push({ channel, payload }),
    openExternal: unanswered('openExternal'),
    chooseDirectory: unanswered('chooseDirectory'),
    chooseFile: unanswered('chooseFile'),
    revealFile: unanswered('revealFile'),
    openFile: unanswered('openFile'),
    saveFile: unanswered('saveFile'),
    confirm: unanswered('confirm'),
    print: unanswered('print'),
    preparePrinting: async () => {},
    // Every cash sale asks for it.
    openCashDrawer: async () => ({ ok: true, message: '' }),
    sendRawToPrinter: unanswered('sendRawToPrinter'),
    probePrinter: unanswered('probePrinter'),
    renderPdf: unanswered('renderPdf'),
    listSystemPrinters: async () => [],
    restart: unanswered('restart'),
    biometric: {
      // Reports no biometric reader, and `verify` accordingly refuses everybody.
      status: async () => ({
        available: false,
        method: 'none',
        label: 'Fingerprint or face',
        reason: 'Not supported on this system',
      }),
      verify: async () => false,
    },
    ...answers,
    sent,
  };
}
