import type { RelayedPush } from '../../services/cloud/wire.ts';
import type { CloudServer } from './server.ts';

/** The push relay. It keeps what it was sent, and answers "gone" for the tokens that a test puts in `gone`. */
export function pushRoutes(server: CloudServer) {
  const sent: RelayedPush[] = [];
  const gone = new Set<string>();
  server.on('GET /api/push/config', () => ({
    webpush: { available: true, public_key: 'key' },
    fcm: true,
    apns: true,
  }));
  server.on('POST /api/push/send', ({ json }) => {
    const { messages } = json<{ messages: RelayedPush[] }>();
    sent.push(...messages);
    return { results: messages.map(({ token }) => ({ status: gone.has(token) ? 'gone' : 'sent' })) };
  });
  return { sent, gone };
}
