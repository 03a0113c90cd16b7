import type { Migration } from '../migrate.ts';
import { firstRank } from '../recordState.ts';
import { SYNCED_COLUMNS } from '../syncedColumns.ts';
import { columnNames } from './syncColumns.ts';

/**
 * Records that had ended before ranks were kept get theirs, or a copy that still has the end would undo opening them
 * again. Each computer works out the same ranks, so nothing has to be sent.
 */
export const earlierStateRanks: Migration = {
  id: 97,
  name: 'earlier_state_ranks',
  up(db) {
    for (const [table, { state }] of Object.entries(SYNCED_COLUMNS)) {
      const columns = columnNames(db, table);
      if (!state || !columns.has('state_rank') || !columns.has(state.column)) continue;
      const rank = firstRank(state);
      db.exec(`UPDATE ${table} SET state_rank = ${rank} WHERE state_rank = 0 AND ${rank} > 0`);
    }
  },
};
