import type { Session } from './protocol.ts';

/**
 * Takes a page to an address and waits until it got there. Events of the page before it may still be under way,
 * so only those of this very navigation count. The session must have sent `watchPage`.
 */
export async function navigate(session: Session, url: string, until: 'DOMContentLoaded' | 'load') {
  const reached = new Set<string>();
  const { promise: arrived, resolve } = Promise.withResolvers<void>();
  let wanted: string | undefined;
  const stop = session.on('Page.lifecycleEvent', ({ name, loaderId }) => {
    if (name !== until) return;
    reached.add(loaderId);
    if (loaderId === wanted) resolve();
  });
  try {
    const { errorText, loaderId } = await session.send('Page.navigate', { url });
    if (errorText) throw new Error(`${url} could not be shown: ${errorText}`);
    wanted = loaderId;
    if (loaderId && !reached.has(loaderId)) await arrived;
  } finally {
    stop();
  }
}

/** Asks for the events of a page; it keeps sending them wherever it goes. */
export function watchPage(session: Session): Promise<unknown> {
  return Promise.all([
    session.send('Page.enable'),
    session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
  ]);
}
