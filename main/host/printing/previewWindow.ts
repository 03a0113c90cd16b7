import { showWithFonts, withFallbackFonts } from '../../../shared/printing/fallbackFonts.ts';
import { DIALOG_ADDRESS } from '../shell/origin.ts';
import type { Shell, ShellWindow } from '../shell/shell.ts';

/**
 * Shows a printer's latest document in a window of its own, which stays open until somebody closes it. One window a
 * printer, or a day's kitchen tickets would cover the screen.
 */
export function createPreviewWindows(shell: Pick<Shell, 'openWindow'>) {
  const windows = new Map<string, ShellWindow>();
  return async (printer: string, html: string, title: string): Promise<void> => {
    let window = windows.get(printer);
    if (!window || window.closed) {
      window = await shell.openWindow({
        address: DIALOG_ADDRESS,
        title,
        size: { width: 420, height: 760 },
        dialog: true,
      });
      windows.set(printer, window);
    } else await window.bringForward();
    await window.evaluate(`(() => {
    const frame = document.createElement('iframe');
    frame.sandbox = 'allow-same-origin';
    frame.title = document.title = ${JSON.stringify(title)};
    frame.style = 'position:fixed;inset:0;width:100%;height:100%;border:0;background:#fff;color-scheme:light';
    frame.srcdoc = ${JSON.stringify(withFallbackFonts(html))};
    frame.onload = () => (${showWithFonts})(frame.contentDocument);
    document.body.replaceChildren(frame);
  })()`);
  };
}
