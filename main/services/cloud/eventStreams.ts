/** Readers for what the cloud service sends bit by bit, such as its two streams of server-sent events. */

import { parseJson } from '../../json.ts';

type Body = ReadableStream<Uint8Array>;

export type SyncEventHandlers = { onReady(): void; onHead(head: number): void };

const LONGEST_SYNC_MESSAGE = 65_536;
const BLANK_LINE = /\r?\n\r?\n/;
const LINE_END = /\r?\n/;

/** Leaving the loop early, also by an error, cancels the stream. */
export async function* textChunks(
  body: AsyncIterable<Uint8Array> | readonly Uint8Array[],
  activity: () => void,
): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  for await (const chunk of body) {
    activity();
    yield decoder.decode(chunk, { stream: true });
  }
}

function fieldValues(block: string, field: 'event:' | 'data:'): string[] {
  return block
    .split(LINE_END)
    .filter((line) => line.startsWith(field))
    .map((line) => line.slice(field.length));
}

/**
 * Reads the steps of an assistant's answer up to its event "done", since the server may leave the stream open. A block
 * that is not JSON is skipped.
 */
export async function readAiEvents(
  body: Body,
  onEvent: (name: string, value: unknown) => void,
  activity: () => void,
): Promise<void> {
  const readBlock = (block: string) => {
    const value = parseJson(fieldValues(block, 'data:').join('\n'));
    const name = fieldValues(block, 'event:').at(-1)?.trim() ?? 'message';
    if (value !== undefined) onEvent(name, value);
    return name === 'done';
  };
  let pending = '';
  for await (const text of textChunks(body, activity)) {
    const blocks = (pending + text).split(BLANK_LINE);
    pending = blocks.pop()!;
    if (blocks.some(readBlock)) return;
  }
  readBlock(pending);
}

/** Reads the wake-up stream of live sync to its end. A frame that is not JSON fails the read. */
export async function readSyncEvents(
  body: Body,
  handlers: SyncEventHandlers,
  activity: () => void,
): Promise<void> {
  let pending = '';
  for await (const text of textChunks(body, activity)) {
    pending += text;
    if (pending.length > LONGEST_SYNC_MESSAGE) throw new Error('Live sync message exceeded its limit');
    const frames = pending.split(BLANK_LINE);
    pending = frames.pop()!;
    for (const frame of frames) {
      const data = fieldValues(frame, 'data:').join('\n').trim();
      if (!data) continue;
      const event = JSON.parse(data);
      if (event?.ready === true) handlers.onReady();
      if (Number.isSafeInteger(event?.head) && event.head > 0) handlers.onHead(event.head);
    }
  }
}
