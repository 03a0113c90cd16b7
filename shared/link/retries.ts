/**
 * For how long the same request is taken for another try of one whose answer got lost. After that it is a new one: the
 * same amount may leave the drawer again, and somebody who clocked in may clock out the same way.
 */
export const RETRY_WITHIN_MS = 5 * 60_000;

/** What people say when they are asked about a request. After a lost answer nothing may raise that question any more. */
const SAID = new Set([...['from_drawer', 'drawer', 'explains_shortage', 'moved_by_hand', 'before_count']]);

/** The same for a request that is sent again. */
export const textOfRequest = (request: unknown): string =>
  JSON.stringify(request ?? null, (name, value) => (SAID.has(name) ? undefined : value));
