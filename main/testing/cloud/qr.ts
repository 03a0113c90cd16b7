import type { QrMenu } from '../../services/cloud/wire.ts';
import type { CloudServer } from './server.ts';

/** Guests' ordering. It gives every placed order again and again until it is acknowledged. */
export function qrRoutes(server: CloudServer) {
  const published: QrMenu[] = [];
  const waiting = new Map<number, object>();
  let lastId = 0;
  server.on('POST /api/qr/publish', ({ json }) => void published.push(json<QrMenu>()));
  server.on('GET /api/qr/orders', () => ({ orders: [...waiting.values()] }));
  server.on('POST /api/qr/orders/ack', ({ json }) => {
    for (const id of json<{ ids: number[] }>().ids) waiting.delete(id);
  });
  return {
    published,
    waiting,
    /** Takes whatever a guest's phone might send. */
    place(order: { token: string; items: unknown[] } & Record<string, unknown>): void {
      waiting.set(++lastId, { remote_id: lastId, placed_at: new Date().toISOString(), ...order });
    },
  };
}
