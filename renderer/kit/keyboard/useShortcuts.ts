import { useEffect, useEffectEvent } from 'react';

/** Actions by key: "F4", "Escape", "Ctrl+Shift+F5". Modifiers stand in the order Ctrl, Shift, Alt. */
export type ShortcutMap = Readonly<Record<string, ((event: KeyboardEvent) => void) | undefined>>;

/**
 * Binds keys of the whole window, also while a field has the focus. A bare key answers with any modifier that has no
 * entry of its own. An action calls `preventDefault` itself. Switch it off while the page is busy or asks a question.
 */
export function useShortcuts(map: ShortcutMap, enabled = true): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const modifiers = [event.ctrlKey && 'Ctrl', event.shiftKey && 'Shift', event.altKey && 'Alt'];
    const combination = [...modifiers.filter(Boolean), event.key].join('+');
    (map[combination] ?? map[event.key])?.(event);
  });

  useEffect(() => {
    if (!enabled) return;
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, [enabled]);
}
