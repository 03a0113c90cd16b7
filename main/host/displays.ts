import type { Shell, ShellWindow } from './shell/shell.ts';

export interface Displays {
  openCustomerDisplay(): Promise<void>;
  openKitchenDisplay(): Promise<void>;
}

export interface DisplayOptions {
  shell: Shell;
  mainWindow(): ShellWindow | undefined;
  /** What the customer display shall show: the sale, or a live picture of the till's main window. */
  mode(): 'transaction' | 'mirror';
}

/** The till's two further windows, each there at most once. */
export function createDisplays({ shell, mainWindow, mode }: DisplayOptions): Displays {
  const openOnce = (open: () => Promise<ShellWindow>) => {
    let opening: Promise<ShellWindow> | undefined;
    return async () => {
      if (opening) return (await opening).bringForward();
      opening = open();
      try {
        const window = await opening;
        window.on('closed', () => {
          opening = undefined;
        });
        if (window.closed) opening = undefined;
      } catch (failure) {
        opening = undefined;
        throw failure;
      }
    };
  };

  return {
    openCustomerDisplay: openOnce(async () => {
      const second = (await shell.screens()).find((screen) => !screen.primary);
      const window = await shell.openWindow({
        address: '/#/display',
        title: shell.translator().t('pos.display.window_title'),
        size: { width: 1024, height: 640 },
      });
      if (second) await window.fillScreen(second);
      mirrorMainWindow(window, mainWindow, mode);
      return window;
    }),
    openKitchenDisplay: openOnce(() =>
      shell.openWindow({
        address: '/?window=kds#/kds',
        title: shell.translator().t('shell.native.menu_kitchen_display'),
        size: { width: 1280, height: 800 },
      }),
    ),
  };
}

const CHECK_MS = 2000;
const FRAME_MS = 1000 / 12;
const QUALITY = 72;

/**
 * Sends the display a live picture of the main window for as long as the settings want it. The newest picture
 * always replaces one that still waits, so that a slow display falls behind by one picture and never by more.
 */
function mirrorMainWindow(
  display: ShellWindow,
  mainWindow: () => ShellWindow | undefined,
  mode: () => 'transaction' | 'mirror',
): void {
  let source: ShellWindow | undefined;
  let stopFrames = () => {};
  let latest: string | undefined;
  let scheduled: NodeJS.Timeout | undefined;
  let lastSent = 0;

  function send() {
    scheduled = undefined;
    if (latest === undefined) return;
    display.sendBytes('event.displayFrame', latest);
    latest = undefined;
    lastSent = performance.now();
  }

  function stop() {
    stopFrames();
    clearTimeout(scheduled);
    source = latest = scheduled = undefined;
  }

  async function check() {
    const wanted = !display.closed && mode() === 'mirror' ? mainWindow() : undefined;
    if (wanted === source) return;
    stop();
    if (!wanted) return;
    source = wanted;
    const maxWidth = await display.contentWidth().catch(() => 1024);
    if (source !== wanted) return;
    // The first picture comes by itself, without waiting for the page to change.
    stopFrames = wanted.watchFrames({ quality: QUALITY, maxWidth }, (jpeg) => {
      latest = jpeg;
      scheduled ??= setTimeout(send, Math.max(0, FRAME_MS - (performance.now() - lastSent)));
    });
  }

  const checking = setInterval(check, CHECK_MS);
  display.on('closed', () => {
    clearInterval(checking);
    stop();
  });
  check();
}
