import type { ServerResponse } from 'node:http';

import type { AiRelayStatus, AiTurnRequest } from '../../services/cloud/wire.ts';
import { type CloudServer, Refusal } from './server.ts';

/** An event of the stream, or something to do at that point of it: wait, or cut the connection. */
export type RelayEvent = [name: string, data: unknown] | ((response: ServerResponse) => unknown);

/** A step that says these words and ends the answer. */
export const says = (...words: string[]): RelayEvent[] => [
  ...words.map((delta): RelayEvent => ['text', { delta }]),
  ['done', { stop: 'end' }],
];

/** A step that asks for tools. */
export const calls = (...tools: [name: string, input?: unknown][]): RelayEvent[] => [
  ...tools.map(([name, input], place): RelayEvent => ['tool_call', { id: `call${place}`, name, input }]),
  ['done', { stop: 'tool_use' }],
];

/** The AI relay. It plays back written steps, one for each request, and keeps what it was sent. */
export function aiRoutes(server: CloudServer) {
  const steps: RelayEvent[][] = [];
  const turns: AiTurnRequest[] = [];
  const status: AiRelayStatus = { available: true };
  // Public, so that a program whose only setting is ZVL_AI_RELAY_URL reaches them.
  server.on('GET /api/ai/status', () => status, { public: true });
  server.on(
    'POST /api/ai/turn',
    async ({ json, response }) => {
      turns.push(json<AiTurnRequest>());
      const events = steps.shift();
      if (!events) throw new Refusal(503, 'provider_unreachable', 'No step was written');
      response.writeHead(200, { 'content-type': 'text/event-stream' });
      for (const event of events) {
        if (typeof event === 'function') await event(response);
        else response.write(`event: ${event[0]}\ndata: ${JSON.stringify(event[1])}\n\n`);
      }
      response.end();
    },
    { public: true },
  );
  return { status, turns, play: (...written: RelayEvent[][]) => void steps.push(...written) };
}
