import type { PageMessage } from './pos.ts';

export interface GuardSetup {
  platform: string;
  /** Under `npm run dev` the developer tools keep their keys and their menu. */
  devTools: boolean;
  sendBinding: string;
}

/** The few things of a page that the guard uses. */
export interface GuardedPage {
  top: unknown;
  document: Listeners & { activeElement: GuardedElement | null };
  addEventListener: Listeners['addEventListener'];
  focus(): void;
  [name: string]: unknown;
}

interface Listeners {
  addEventListener(event: string, listener: (event: GuardedEvent) => void, capture?: boolean): void;
}

interface GuardedElement {
  isContentEditable?: boolean;
  contentDocument?: unknown;
  contentWindow?: GuardedPage;
  matches?(selector: string): boolean;
  blur(): void;
}

interface GuardedEvent {
  key?: string;
  keyCode: number;
  repeat: boolean;
  button: number;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  composedPath(): GuardedElement[];
  preventDefault(): void;
}

/**
 * Takes the browser's own keys, menu and mouse buttons away from a window. Runs inside the page, before its own
 * scripts, and is sent there as text: it may use nothing from outside itself.
 */
export function installBrowserGuard(
  page: GuardedPage,
  { platform, devTools, sendBinding }: GuardSetup,
): void {
  if (page.top !== page) return;
  const onMac = platform === 'darwin';
  const TEXT_FIELD =
    'textarea, input:not([type=button], [type=checkbox], [type=color], [type=file], [type=radio], [type=range], [type=reset], [type=submit])';

  function inTextField(event: GuardedEvent): boolean {
    const [target] = event.composedPath();
    return Boolean(target?.isContentEditable || target?.matches?.(TEXT_FIELD));
  }

  /** Lists what stays, not what goes: every browser and every new version of one has further shortcuts. */
  function mayReachBrowser(event: GuardedEvent): boolean {
    const { key = '', keyCode, ctrlKey, metaKey, altKey, shiftKey } = event;
    // The browser goes by the key code too, so Ctrl+C is the same key on an Arabic keyboard.
    const letter = keyCode >= 65 && keyCode <= 90 ? String.fromCharCode(keyCode) : '';
    const command = onMac ? metaKey : ctrlKey;
    const typing = inTextField(event);

    if (['Control', 'Shift', 'Alt', 'AltGraph', 'Meta'].includes(key)) return true;
    if (devTools && (key === 'F12' || (command && (shiftKey || altKey) && /[IJC]/.test(letter)))) return true;
    // Closing the window as the system does, and the menu of a text field.
    if (/^F\d+$/.test(key)) return (altKey && key === 'F4') || (shiftKey && key === 'F10');
    if (key.startsWith('Browser') || (key === 'Escape' && shiftKey)) return false;
    if (!ctrlKey && !metaKey && !altKey) return true;

    if (!command) {
      // On a Mac these type and edit. Elsewhere Alt opens a list, or enters a character by its number as scanners do.
      return onMac ? typing : !letter && !['ArrowLeft', 'ArrowRight', 'Home', 'Enter'].includes(key);
    }
    // Windows tells AltGr as Ctrl and Alt.
    if (altKey) return !onMac && key.length === 1;
    if (['+', '=', '-', '_', '0'].includes(key) || keyCode === 48) return true;
    if (letter) {
      if (shiftKey) return typing && 'VZ'.includes(letter);
      if (onMac && 'QH'.includes(letter)) return true;
      return letter === 'C' || (typing && 'AVXYZ'.includes(letter));
    }
    if (key === 'Backspace' || key === 'Delete') return typing && !shiftKey;
    if (key === 'ArrowLeft' || key === 'ArrowRight') return typing;
    return ['ArrowUp', 'ArrowDown', 'Home', 'End', 'Insert'].includes(key);
  }

  /**
   * Cancels first of all listeners, so that none can stop the event on its way here. To the page's own shortcuts it
   * still looks untouched: they skip what another one has handled.
   */
  function cancelForBrowser(event: GuardedEvent): void {
    event.preventDefault();
    let handled = false;
    Object.defineProperties(event, {
      defaultPrevented: { get: () => handled },
      preventDefault: {
        value() {
          handled = true;
        },
      },
    });
  }

  /** A locked browser has no key for this, so the main process does it. */
  function toggleFullScreen({ key, repeat }: GuardedEvent): void {
    if (key !== 'F11' || repeat) return;
    const send = page[sendBinding] as (text: string) => void;
    send(JSON.stringify({ kind: 'fullScreen', on: 'toggle' } satisfies PageMessage));
  }

  function guard(frame: GuardedPage): void {
    const cancelWhen = (name: string, test: (event: GuardedEvent) => boolean) =>
      frame.addEventListener(name, (event) => test(event) && cancelForBrowser(event), true);
    cancelWhen('keydown', (event) => !mayReachBrowser(event));
    frame.addEventListener('keydown', toggleFullScreen, true);
    cancelWhen('contextmenu', (event) => !devTools && !inTextField(event));
    // The back and forward buttons of a mouse.
    cancelWhen('mouseup', ({ button }) => button === 3 || button === 4);
  }

  guard(page);
  // Keys pressed inside a frame never come to its page. A frame of our origin gets the same guard, and any other
  // may not keep the focus.
  page.document.addEventListener(
    'load',
    (event) => {
      const [frame] = event.composedPath();
      if (frame?.contentDocument && frame.contentWindow) guard(frame.contentWindow);
    },
    true,
  );
  page.addEventListener('blur', () => {
    setTimeout(() => {
      const frame = page.document.activeElement;
      if (!frame?.contentWindow || frame.contentDocument) return;
      frame.blur();
      page.focus();
    });
  });
}
