/*
 * Pins down which flag wins when an update status sets several at once, such as a finished
 * download over a deferral.
 */
import { expect, test } from 'vitest';
import { NO_UPDATE, type UpdateStatus } from '../../../shared/updates/updates.ts';
import { type UpdateStage, updateStage } from './updateStage.ts';

test.each<[Partial<UpdateStatus>, UpdateStage | null]>([
  [{ supported: false, downloaded: true }, null],
  [{}, 'manual'],
  [{ deferred: true }, 'deferred'],
  [{ deferred: true, mode: 'manual' }, 'manual'],
  [{ deferred: true, downloaded: true }, 'ready'],
  [{ downloading: true }, 'downloading'],
  [{ downloaded: true, mode: 'manual' }, 'manual'],
  [{ downloading: true, mode: 'store' }, 'store'],
])('%o is shown as %s', (status, stage) => {
  // The row is spread last, so it can override even `supported`, as the first one does.
  expect(updateStage({ ...NO_UPDATE, supported: true, available: true, ...status })).toBe(stage);
});
