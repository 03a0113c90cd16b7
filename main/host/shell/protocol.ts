/*
 * Pairs commands with their answers and hands events to listeners, over one pair of streams that
 * all sessions share. `send` numbers a command and parks its promise in `waiting`; `receive`
 * settles it when a message with that id comes back, and takes a message without an id for an
 * event. Sessions differ only in the id that marks their messages, and the browser itself goes by
 * the empty one. Once a stream fails or the input closes, `close` rejects whatever is still
 * unanswered and settles `closed`.
 */
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.d.ts';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/** One conversation with the browser: with the browser itself, or with one of its pages. */
export interface Session {
  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']>;
  on<Event extends keyof Events>(event: Event, listener: (...detail: Events[Event]) => void): () => void;
}

export interface Connection extends Session {
  /** The conversation with an attached page. It ends, with everything still unanswered, when the page does. */
  session(id: string): Session;
  endSession(id: string): void;
  readonly closed: Promise<void>;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

/**
 * `sessionId` lets `fail` pick out the calls of one page; `method` opens the text of an error.
 */
interface Waiting {
  sessionId: string;
  method: string;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/**
 * The browser's debugging protocol over its pipe: JSON texts, each ended by a zero byte. A ready-made driver does
 * this too, but costs every start 160 ms and 36 MB.
 */
export function connect(output: Writable, input: Readable): Connection {
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<(detail: unknown) => void>>();
  let lastId = 0;
  let open = true;
  let rest: Buffer[] = [];
  const { promise: closed, resolve: noteClosed } = Promise.withResolvers<void>();

  function send(sessionId: string, method: string, params: unknown): Promise<unknown> {
    if (!open) return Promise.reject(new Error(`${method}: the browser has closed`));
    const id = ++lastId;
    const { promise, resolve, reject } = Promise.withResolvers<unknown>();
    waiting.set(id, { sessionId, method, resolve, reject });
    // Commands to the browser itself carry no `sessionId` at all, not an empty one.
    const target = sessionId ? { sessionId } : {};
    output.write(`${JSON.stringify({ id, method, params, ...target })}\0`);
    return promise;
  }

  function on(sessionId: string, event: string, listener: (detail: unknown) => void): () => void {
    const key = `${sessionId} ${event}`;
    const those = listeners.get(key) ?? new Set();
    listeners.set(key, those.add(listener));
    return () => those.delete(listener);
  }

  function receive(message: Message) {
    if (message.id !== undefined) {
      const caller = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error) caller?.reject(new Error(`${caller.method}: ${message.error.message}`));
      else caller?.resolve(message.result);
    } else {
      for (const listener of listeners.get(`${message.sessionId ?? ''} ${message.method}`) ?? []) {
        listener(message.params);
      }
    }
  }

  function fail(reason: string, sessionId?: string) {
    // Without a `sessionId` every waiting call is rejected. Deleting from a Map while walking it
    // skips no entry.
    for (const [id, caller] of waiting) {
      if (sessionId !== undefined && caller.sessionId !== sessionId) continue;
      waiting.delete(id);
      caller.reject(new Error(`${caller.method}: ${reason}`));
    }
  }

  function close() {
    // An error and the close after it both lead here; only the first counts.
    if (!open) return;
    open = false;
    fail('the browser has closed');
    noteClosed();
  }

  input.on('data', (chunk: Buffer) => {
    let start = 0;
    // A chunk may hold several messages or end inside one. From `{"id":1}`, a zero byte and
    // `{"id"`, the first 8 bytes are received, `start` becomes 9, and the last 5 bytes wait in
    // `rest`. Text is decoded only once whole, so a character split between chunks survives.
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      rest.push(chunk.subarray(start, end));
      const text = rest.length === 1 ? rest[0]! : Buffer.concat(rest);
      rest = [];
      start = end + 1;
      receive(JSON.parse(text.toString('utf8')) as Message);
    }
    if (start < chunk.length) rest.push(chunk.subarray(start));
  });
  input.on('close', close);
  input.on('error', close);
  output.on('error', close);

  const session = (id: string): Session => ({
    send: (method, ...params) => send(id, method, params[0]) as Promise<never>,
    on: (event, listener) => on(id, event, listener as (detail: unknown) => void),
  });
  return {
    ...session(''),
    session,
    endSession(id) {
      fail('the page has gone', id);
      // The space ends the id in a key, so ending "A1" leaves the listeners of "A12" in place.
      for (const key of listeners.keys()) if (key.startsWith(`${id} `)) listeners.delete(key);
    },
    closed,
  };
}
