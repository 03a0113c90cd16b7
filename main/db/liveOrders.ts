import { LIVE_STATUSES } from '../../shared/restaurant/statuses.ts';

/** The restaurant order `o` is live. Written as the partial index `idx_rorders_live` is, so that SQLite uses it. */
export const LIVE = `o.status IN (${LIVE_STATUSES.map((status) => `'${status}'`).join(', ')}) AND o.deleted_at IS NULL`;
