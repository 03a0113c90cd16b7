import { join } from 'node:path';
import { applicationRoot, PRODUCT_NAME } from '../platform/application.ts';
import type { Desktop } from './desktop.ts';
import type { ShellWindow } from './shell/shell.ts';
import { findTray } from './shell/tray.ts';

export interface CloseToTrayOptions {
  desktop: Desktop;
  /** Asked at each attempt to close the window. */
  wanted(): boolean;
  labels(): { open: string; quit: string };
  quit(): void;
}

/**
 * Closing the main window only minimises it, and an icon in the tray opens the program again or quits it. On a
 * desktop without a tray the window closes: nobody could quit the program any more.
 */
export async function keepRunningInTray(window: ShellWindow, options: CloseToTrayOptions): Promise<void> {
  const showTray = await findTray();
  if (!showTray) return;
  let shown = false;
  const mayClose = () => {
    try {
      return !options.wanted();
    } catch {
      return true;
    }
  };
  await window.closeOnlyWhen(mayClose, () => {
    if (shown) return;
    shown = true;
    showTray({
      icon: join(applicationRoot, 'dist', 'renderer', 'icon.png'),
      name: PRODUCT_NAME,
      labels: options.labels(),
      open: () => void options.desktop.openMainWindow(),
      quit: options.quit,
    });
  });
}
