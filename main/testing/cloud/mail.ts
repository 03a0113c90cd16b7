import type { RelayedMail } from '../../services/cloud/wire.ts';
import type { CloudServer } from './server.ts';

/** The mail relay. It keeps what it was sent. */
export function mailRoutes(server: CloudServer) {
  const sent: RelayedMail[] = [];
  server.on('POST /api/mail/send', ({ json }) => {
    sent.push(json<RelayedMail>());
    return { ok: true };
  });
  return { sent };
}
