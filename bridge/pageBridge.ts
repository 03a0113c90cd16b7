/*
 * Gives a page its global `pos`, through which it talks to the main process. What the page sends
 * becomes JSON text for one binding; what comes back enters through one receive function, which
 * sorts it by kind. Requests and answers are matched by number in a map, and listeners are kept by
 * event name; both live in the closure of `installPageBridge` and last as long as the page. The
 * types imported here leave nothing at run time, which suits a function that is sent as text.
 */
import type { HostMessage, PageMessage, PosBridge, PosChannels, PosFailure } from './pos.ts';

export interface BridgeSetup {
  origin: string;
  platform: string;
  channels: readonly string[];
  events: readonly string[];
  sendBinding: string;
  receiveFunction: string;
}

/** The few things of a page that the bridge uses. */
export interface PageGlobals {
  location: { origin: string };
  top: unknown;
  addEventListener(event: string, listener: (event: PageEvent) => void, capture?: boolean): void;
  open?: unknown;
  Notification?: new (title: string, options: object) => PageNotice;
  [name: string]: unknown;
}

interface PageEvent {
  composedPath(): { tagName?: string; href?: unknown; target?: unknown }[];
  preventDefault(): void;
}

interface PageNotice {
  onclick: (() => void) | null;
  onclose: (() => void) | null;
  close(): void;
}

/**
 * Runs inside the page, before its own scripts, and is sent there as text: it may use nothing from outside
 * itself. Only the program's own pages get a bridge, and no frame inside them.
 */
export function installPageBridge(page: PageGlobals, setup: BridgeSetup): void {
  if (page.location.origin !== setup.origin || page.top !== page) return;
  // 50,331,648 as `length` counts them, in UTF-16 units and not in bytes.
  const MOST_CHARACTERS = 48 * 1024 * 1024;
  const known = new Set(setup.channels);
  // The names are fixed here. For any other name `on` stores nothing, and the function it returns
  // does nothing.
  const events = new Map<string, Set<{ listener: (payload: unknown) => void }>>(
    setup.events.map((event) => [event, new Set()]),
  );
  // The two ends of each promise that `invoke` has handed out, by request number, until `answer`
  // takes them.
  const waiting = new Map<
    number,
    { channel: string; resolve(data: unknown): void; reject(failure: PosFailure): void }
  >();
  let lastId = 0;

  // Taken at once: what a page later does to the global can't get between the two.
  const sendText = page[setup.sendBinding] as (text: string) => void;
  // Throws when the text is too long or can't be made. `invoke` turns that into a rejection; the
  // other calls pass it on to whoever made them.
  const send = (message: PageMessage) => {
    const text = JSON.stringify(message);
    if (text.length > MOST_CHARACTERS) throw new Error('This is too much to send at once.');
    sendText(text);
  };

  // The name comes last, so nothing in the error can replace it.
  const refusal = (error: Omit<PosFailure, 'name'>): PosFailure => ({ ...error, name: 'PosError' });

  function invoke(channel: string, payload?: unknown): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (!known.has(channel)) {
        const message = 'This action is not available.';
        reject(refusal({ code: 'unknown_channel', message, key: 'errors.ipc.action_not_available' }));
        return;
      }
      const id = ++lastId;
      try {
        // JSON leaves out a property that is undefined, so a missing payload travels as null.
        send({ kind: 'invoke', id, channel, payload: payload ?? null });
        // Stored only after sending has worked: a request that never left leaves no entry behind.
        waiting.set(id, { channel, resolve, reject });
      } catch (failure) {
        const message = (failure instanceof Error && failure.message) || 'Something went wrong.';
        reject(refusal({ code: 'unexpected', message }));
      }
    });
  }

  function on(event: string, listener: (payload: unknown) => void): () => void {
    const subscribers = events.get(event);
    // One record for each call, so that the same listener can be subscribed twice and ended once.
    const subscription = { listener };
    subscribers?.add(subscription);
    return () => {
      subscribers?.delete(subscription);
    };
  }

  function tell(event: string, payload: unknown) {
    // Goes through a copy, since a listener may subscribe or unsubscribe meanwhile. One added now
    // waits for the next event; one removed now still gets this one.
    for (const { listener } of [...(events.get(event) ?? [])]) {
      try {
        listener(payload);
      } catch (failure) {
        // One listener's fault must not cost the others their event.
        queueMicrotask(() => {
          throw failure;
        });
      }
    }
  }

  function answer(message: HostMessage & { kind: 'answer' }) {
    // An entry is taken out before it is settled, so an unknown number or a second answer to the
    // same one does nothing.
    const caller = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.ok) {
      caller?.resolve(message.data);
    } else {
      const unknown = { code: 'unexpected', message: 'Something went wrong.', key: 'errors.web.unexpected' };
      caller?.reject(refusal(message.error ?? unknown));
    }
    // The listeners run here and now, before the code that awaits the answer, which gets its turn
    // as a microtask. A failed request that still wrote something tells them too.
    if (caller && message.wrote) tell('event.ownWrite', { channel: caller.channel });
  }

  function notify({ id, title, body, icon, stays }: HostMessage & { kind: 'notice' }) {
    if (!page.Notification) return;
    // The tag makes a later notice with the same id take the place of the earlier one.
    const options = { body, icon, requireInteraction: stays, silent: false, tag: `zorvaline-${id}` };
    const notice = new page.Notification(title, options);
    notice.onclick = () => {
      send({ kind: 'notice', id, happened: 'clicked' });
      notice.close();
    };
    notice.onclose = () => send({ kind: 'notice', id, happened: 'closed' });
  }

  const receive = (text: string) => {
    const message = JSON.parse(text) as HostMessage;
    if (message.kind === 'answer') answer(message);
    else if (message.kind === 'event') tell(message.event, message.payload);
    else if (message.kind === 'bytes') {
      // `atob` gives one character for each byte, so its code is the byte: "AQI=" arrives as 1 and
      // 2.
      tell(
        message.event,
        Uint8Array.from(atob(message.base64), (character) => character.charCodeAt(0)),
      );
    } else notify(message);
  };
  // Defined this way, the property can be neither overwritten nor deleted by the page's scripts.
  Object.defineProperty(page, setup.receiveFunction, { value: receive });

  // Without a prototype, a group called "constructor" would start empty and not find an inherited
  // member.
  const groups: PosChannels = Object.create(null);
  for (const channel of setup.channels) {
    // Only the first dot divides: in "sync.connectionRestored" it is at 4, which gives the group
    // "sync" and the function "connectionRestored". Every channel name needs a dot.
    const dot = channel.indexOf('.');
    const group = channel.slice(0, dot);
    groups[group] ??= Object.create(null) as PosChannels[string];
    groups[group][channel.slice(dot + 1)] = (payload) => invoke(channel, payload);
  }
  const bridge: PosBridge = {
    invoke,
    on,
    platform: setup.platform,
    chrome: ({ background, symbols }) => send({ kind: 'chrome', background, symbols }),
    setFullScreen: (on) => send({ kind: 'fullScreen', on }),
    closeWindow: () => send({ kind: 'close' }),
    help: (entry) => send({ kind: 'help', entry }),
  };
  // The bridge's own members are spread last and win over a group of the same name.
  Object.defineProperty(page, 'pos', { value: Object.freeze({ ...groups, ...bridge }), enumerable: true });

  page.addEventListener('focus', () => send({ kind: 'focus', focused: true }));
  page.addEventListener('blur', () => send({ kind: 'focus', focused: false }));
  page.addEventListener('online', () => {
    // Nobody waits for this answer, and a refusal would otherwise be reported as an unhandled
    // rejection.
    invoke('sync.connectionRestored').catch(() => {});
  });

  // A page never gets a second window: what it would open there goes to the person's own browser.
  page.open = (url: unknown) => {
    send({ kind: 'external', url: String(url ?? '') });
    return null;
  };
  const followOutside = (event: PageEvent) => {
    // The click may land on something inside the link, so the path is searched from the innermost
    // element outwards. Links that stay in this window are left to the page.
    const link = event.composedPath().find((element) => element.tagName === 'A');
    if (typeof link?.href !== 'string' || !link.target || link.target === '_self') return;
    event.preventDefault();
    send({ kind: 'external', url: link.href });
  };
  page.addEventListener('click', followOutside, true);
  // The middle button raises `auxclick` and no `click`.
  page.addEventListener('auxclick', followOutside, true);
  // A file dropped beside a drop field would take the window to that file.
  for (const event of ['dragover', 'drop'])
    page.addEventListener(event, (dropped) => dropped.preventDefault());
}
