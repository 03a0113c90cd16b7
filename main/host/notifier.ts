import { sayAgain } from '../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../shared/i18n/translator.ts';
import type { PushSignal } from '../services/notifications/records.ts';
import type { ShellWindow } from './shell/shell.ts';

export interface NotifierOptions {
  currentUserId(): number | null;
  /** Of the person at this computer. */
  translator(): Translator;
  mainWindow(): ShellWindow | undefined;
  /** Brings the main window forward, and a new one when it was closed. */
  openMainWindow(): Promise<ShellWindow>;
}

/** Shows a push as a notice of the system when nobody is looking at the till; a click opens what it is about. */
export function createDesktopNotifier(options: NotifierOptions): (signal: PushSignal) => Promise<void> {
  return async (signal) => {
    const window = options.mainWindow();
    if (!window || !shallNotify(signal, options.currentUserId(), window.focused)) return;
    const clicked = await window.notify({
      title: sayAgain(options.translator(), signal.title),
      body: sayAgain(options.translator(), signal.body),
      icon: '/icon.png',
      stays: signal.priority === 'high',
    });
    if (!clicked) return;
    const opened = await options.openMainWindow();
    if (signal.route) opened.send('event.pushOpen', { route: signal.route });
  };
}

function shallNotify(signal: PushSignal, userId: number | null, somebodyLooks: boolean): boolean {
  const urgent = signal.priority === 'high';
  // With nobody signed in, only a call from the kitchen floor concerns whoever stands nearby.
  const concerns =
    userId === null ? urgent && signal.category === 'kitchen' : signal.user_ids.includes(userId);
  return concerns && (urgent || !somebodyLooks);
}
