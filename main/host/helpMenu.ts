/*
 * Supplies the actions behind the help entries: reporting a problem, opening the log folder and
 * showing the version. Dialogs go through the shell's `ask`, with words from the translator it has
 * at that moment.
 */
import type { HelpEntry } from '../../bridge/pos.ts';
import { applicationVersion, PRODUCT_NAME } from '../platform/application.ts';
import { platform } from '../platform/platform.ts';
import { openWithSystem } from './fileActions.ts';
import type { ReportDialogs } from './problems/dialogs.ts';
import type { Shell } from './shell/shell.ts';

/** What a menu bar would offer under "Help". The account menu offers it instead. */
export function createHelpMenu(
  { ask, translator }: Pick<Shell, 'ask' | 'translator'>,
  reports: ReportDialogs,
): Record<HelpEntry, () => Promise<unknown>> {
  // A function and not a constant, so the language and the button are looked up anew for each
  // dialog. With a single button, index 0 serves as default and as cancel.
  const closeOnly = () => ({
    language: translator(),
    buttons: [translator().t('common.actions.close')],
    defaultButton: 0,
    cancelButton: 0,
  });
  return {
    reportProblem: reports.reportProblemFromMenu,
    // Stays silent when the folder opens. Otherwise the dialog shows the path, so the person can
    // still find the folder by hand.
    async openLogFolder() {
      const { logs } = platform().paths;
      const problem = await openWithSystem(logs);
      if (!problem) return;
      platform().log.warn('The log folder could not be opened', problem);
      const { t } = translator();
      await ask({
        kind: 'warning',
        title: t('shell.native.log_folder'),
        message: t('shell.native.log_folder_problem'),
        detail: t('shell.native.log_folder_place', { path: logs }),
        ...closeOnly(),
      });
    },
    about() {
      const { t } = translator();
      return ask({
        kind: 'info',
        title: t('shell.native.menu_about', { name: PRODUCT_NAME }),
        message: PRODUCT_NAME,
        detail: t('shell.native.version', { version: applicationVersion, node: process.versions.node }),
        ...closeOnly(),
      });
    },
  };
}
