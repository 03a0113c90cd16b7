import type { NoticeReceipt } from '../../services/cloud/wire.ts';
import type { CloudServer } from './server.ts';

/** Serves the notices that a test puts into `published`, and keeps the receipts. */
export function noticeRoutes(server: CloudServer) {
  const published = { notices: [] as Record<string, unknown>[], sync_requested_at: null as string | null };
  const receipts: NoticeReceipt[] = [];
  server.on('GET /api/notices', () => published);
  server.on(
    'POST /api/notices/receipts',
    ({ json }) => void receipts.push(...json<{ receipts: NoticeReceipt[] }>().receipts),
  );
  return { published, receipts };
}
