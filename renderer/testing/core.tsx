/*
 * Mounts a small page in the browser and gives the test the main process's end of the bridge. What
 * the page's code invokes is queued as a request and stays pending until the test takes it through
 * `window.core` and answers or refuses it. Events go the other way, from `core.emit` to the
 * listeners subscribed on the bridge. The queue and the listeners are module state, shared by
 * everything on the page until it is loaded again.
 */
import { createRoot } from 'react-dom/client';
import type { PosBridge } from '../../bridge/pos.ts';
import type { BootstrapPayload } from '../../main/services/app/records.ts';
import { businessTypesInUse } from '../../shared/business/businessTypes.ts';
import { getProfile } from '../../shared/business/resolution.ts';
import { DEFAULT_SETTINGS } from '../../shared/settings/settings.ts';
import { useApp } from '../core/app.ts';
import { useOnce } from '../core/calls.ts';
import { optimiseImage } from '../core/images.ts';
import { subscribeToMainEvents } from '../core/mainEvents.ts';
import { useQuery } from '../core/queries.ts';

/** The store and the hooks of the screens, in a page whose main process is the test. */

type Request = { channel: string; payload: unknown; answer(data: unknown): void; refuse(code: string): void };

const requests: Request[] = [];
const listeners = new Map<string, Set<(payload: unknown) => void>>();

const pos: PosBridge = {
  platform: 'linux',
  chrome: () => {},
  invoke: (channel, payload) =>
    new Promise((answer, reject) => {
      // The rejection is a plain object and not an `Error`, so code under test has to recognise it
      // by `name` and `code`; `instanceof Error` is false for it.
      const refuse = (code: string) => reject({ name: 'PosError', code, message: `Refused: ${code}` });
      requests.push({ channel, payload, answer, refuse });
    }),
  on(event, listener) {
    const subscribed = listeners.get(event) ?? new Set();
    listeners.set(event, subscribed.add(listener));
    return () => subscribed.delete(listener);
  },
};
Object.assign(window, { pos });

const core = {
  useApp,
  optimiseImage,
  /** The titles of the messages on the screen. */
  shown: [] as string[],
  /** Every request on a channel that is not taken yet. */
  take(channel: string): Request[] {
    const taken = requests.filter((request) => request.channel === channel);
    // `filter` has already made a separate array, so removing from the queue here cannot make the
    // loop skip a request.
    for (const request of taken) requests.splice(requests.indexOf(request), 1);
    return taken;
  },
  /** Waits for the next one. */
  async asked(channel: string): Promise<Request> {
    // Looks again every 5 ms and has no time limit: if the request never comes, only the test's
    // own timeout ends the wait. The oldest match leaves the queue, so a second call waits for
    // another request.
    for (;;) {
      const at = requests.findIndex((request) => request.channel === channel);
      if (at !== -1) return requests.splice(at, 1)[0]!;
      await core.wait(5);
    }
  },
  /** Sends an event as the main process does. */
  emit(event: string, payload: unknown) {
    for (const listener of listeners.get(event) ?? []) listener(payload);
  },
  wait: (ms: number) => new Promise((done) => setTimeout(done, ms)),
  business,
};

declare global {
  interface Window {
    core: typeof core;
  }
}
window.core = core;

/** What a window is told of a shop at whose till this person stands, or nobody. */
function business(person: string | null): BootstrapPayload {
  // The session's id is the length of the name, so "anna" gets 4, and two people need names of
  // different lengths to count as different users.
  const inUse = businessTypesInUse(DEFAULT_SETTINGS);
  return {
    settings: DEFAULT_SETTINGS,
    profile: getProfile(DEFAULT_SETTINGS.business_type),
    business: { inUse, active: inUse },
    session: person && {
      id: person.length,
      username: person,
      full_name: person,
      permissions: [],
      language: null,
    },
    users: [],
  } as unknown as BootstrapPayload;
}

function Page() {
  const { data, loading, error } = useQuery('units.list');
  const callOnce = useOnce();
  const adjust = () => {
    // A refused request rejects this promise too; without the empty catch it would surface as an
    // unhandled rejection.
    callOnce('inventory.adjust', { product_id: 1, quantity: 5, reason: 'adjustment' }).catch(() => {});
  };
  return (
    <main>
      <output>{loading ? 'loading' : (error ?? data?.map((unit) => unit.name).join())}</output>
      <button type="button" onClick={adjust}>
        Adjust
      </button>
    </main>
  );
}

subscribeToMainEvents({ notify: ({ title }) => void core.shown.push(title), open() {} });
createRoot(document.getElementById('root')!).render(<Page />);
