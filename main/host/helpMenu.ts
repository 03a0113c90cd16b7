import type { HelpEntry } from '../../bridge/pos.ts';
import { applicationVersion, PRODUCT_NAME } from './application.ts';
import { openWithSystem } from './fileActions.ts';
import { platform } from './platform.ts';
import type { ReportDialogs } from './problems/dialogs.ts';
import type { Dialogs } from './shell/dialogs.ts';

const CLOSE_ONLY = { buttons: ['Close'], defaultButton: 0, cancelButton: 0 };

/** What a menu bar would offer under "Help". The account menu offers it instead. */
export function createHelpMenu(
  { ask }: Pick<Dialogs, 'ask'>,
  reports: ReportDialogs,
): Record<HelpEntry, () => Promise<unknown>> {
  return {
    reportProblem: reports.reportProblemFromMenu,
    async openLogFolder() {
      const { logs } = platform().paths;
      const problem = await openWithSystem(logs);
      if (!problem) return;
      platform().log.warn('The log folder could not be opened', problem);
      const message = 'The log folder could not be opened.';
      await ask({ kind: 'warning', title: 'Log folder', message, detail: `It is at ${logs}`, ...CLOSE_ONLY });
    },
    about: () =>
      ask({
        kind: 'info',
        title: `About ${PRODUCT_NAME}`,
        message: PRODUCT_NAME,
        detail: `Version ${applicationVersion} (Node ${process.versions.node})`,
        ...CLOSE_ONLY,
      }),
  };
}
