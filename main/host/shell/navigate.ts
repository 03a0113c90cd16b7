import type { Session } from './protocol.ts';

/**
 * Takes a page to an address and waits until it got there. Events of the page before it may still be under way,
 * so only those of this very navigation count. The session must have enabled the page's events.
 * A page whose process crashed answers nothing before it is taken somewhere.
 */
export async function navigate(
  session: Session,
  url: string,
  until: 'DOMContentLoaded' | 'load',
  crashed = false,
) {
  const reached = new Set<string>();
  const { promise: arrived, resolve } = Promise.withResolvers<void>();
  let wanted: string | undefined;
  const stop = session.on('Page.lifecycleEvent', ({ name, loaderId }) => {
    if (name !== until) return;
    reached.add(loaderId);
    if (loaderId === wanted) resolve();
  });
  try {
    const enabled = session.send('Page.setLifecycleEventsEnabled', { enabled: true });
    if (crashed) enabled.catch(() => {});
    else await enabled;
    const { errorText, loaderId } = await session.send('Page.navigate', { url });
    if (errorText) throw new Error(`${url} could not be shown: ${errorText}`);
    wanted = loaderId;
    if (loaderId && !reached.has(loaderId)) await arrived;
  } finally {
    stop();
  }
}
