import { useSyncExternalStore } from 'react';

/** Shared by every screen of the window: an entry under way, and whether to leave once it is done. */
let entering: Promise<void> | null = null;
let leaveWhenEntered = false;

/** On a desktop the main process makes the window itself fill the screen, which leaves Escape to the page. */
const onDesktop = () => window.pos?.setFullScreen !== undefined;
const windowFillsScreen = () => matchMedia('(display-mode: fullscreen)');

const supported = () => onDesktop() || document.fullscreenEnabled === true;
const isFullscreen = () => (onDesktop() ? windowFillsScreen().matches : document.fullscreenElement !== null);

async function enter(): Promise<void> {
  if (onDesktop()) return window.pos.setFullScreen?.(true);
  if (!supported() || isFullscreen()) return;
  entering ??= request();
  return entering;
}

async function request(): Promise<void> {
  leaveWhenEntered = false;
  await document.documentElement.requestFullscreen().catch(() => {});
  entering = null;
  if (!leaveWhenEntered) return;
  leaveWhenEntered = false;
  await document.exitFullscreen().catch(() => {});
}

async function exit(): Promise<void> {
  if (onDesktop()) return window.pos.setFullScreen?.(false);
  if (entering) {
    leaveWhenEntered = true;
    return entering;
  }
  if (isFullscreen()) await document.exitFullscreen().catch(() => {});
}

/** A second press while the screen still grows means leaving. */
const toggle = () => (isFullscreen() || entering ? exit() : enter());

function subscribe(listener: () => void): () => void {
  const [source, event] = onDesktop() ? [windowFillsScreen(), 'change'] : [document, 'fullscreenchange'];
  source.addEventListener(event, listener);
  return () => source.removeEventListener(event, listener);
}

/** The page over the whole display. What the browser refuses leaves everything as it is. */
export function useFullscreen() {
  return {
    isFullscreen: useSyncExternalStore(subscribe, isFullscreen),
    enter,
    exit,
    toggle,
    supported: supported(),
  };
}
