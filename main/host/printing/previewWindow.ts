import { showWithFonts, withFallbackFonts } from '../../../shared/printing/fallbackFonts.ts';
import { DIALOG_ADDRESS } from '../shell/origin.ts';
import type { Shell } from '../shell/shell.ts';

/** Shows a document in a window of its own, which stays open until somebody closes it. */
export async function openPreviewWindow(
  shell: Pick<Shell, 'openWindow'>,
  html: string,
  title: string,
): Promise<void> {
  const window = await shell.openWindow({
    address: DIALOG_ADDRESS,
    title,
    size: { width: 420, height: 760 },
    dialog: true,
  });
  await window.evaluate(`(() => {
    const frame = document.createElement('iframe');
    frame.sandbox = 'allow-same-origin';
    frame.title = document.title = ${JSON.stringify(title)};
    frame.style = 'position:fixed;inset:0;width:100%;height:100%;border:0;background:#fff;color-scheme:light';
    frame.srcdoc = ${JSON.stringify(withFallbackFonts(html))};
    frame.onload = () => (${showWithFonts})(frame.contentDocument);
    document.body.replaceChildren(frame);
  })()`);
}
