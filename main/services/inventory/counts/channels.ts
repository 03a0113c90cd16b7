/*
 * Ties requests about stock counts to the services that answer them, and registers counts for
 * approval and for the limits on own records. A count can be applied in two ways: `completeCount`
 * works through its batches before it answers, while `runCount` passes the approval gate and then
 * leaves the work to `countRunner`.
 */
import type { ServiceContext } from '../../../context.ts';
import type { AppContext } from '../../../host/context.ts';
import { handle, serve } from '../../../ipc/registry.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { registerArea } from '../../approvals/areas.ts';
import { ownRecordsOnly } from '../../users/visibility.ts';
import { isFirstCount } from '../foundFirst.ts';
import { completeCount } from './applying.ts';
import { countArea, countGate, prepareVarianceValue } from './approval.ts';
import { getCount, isLargeCount, listCounts, saveCountItems, startCount } from './counts.ts';
import { askAboutEntered } from './enteredSince.ts';
import type { CountAnswers, StockCount } from './records.ts';

export function registerCountHandlers(): void {
  const count = { permission: 'inventory.count', module: 'inventory' } as const;

  serve('inventory.counts', count, listCounts);
  serve('inventory.getCount', count, (ctx, { id, part }) => readCount(ctx, id, part));
  serve('inventory.isFirstCount', count, isFirstCount);
  serve('inventory.startCount', count, (ctx, input) => readCount(ctx, startCount(ctx, input), input.part));
  serve('inventory.saveCountItems', count, async (ctx, input) => {
    // Saving comes first, so that the count read below already holds the new entries.
    const overtaken = saveCountItems(ctx, input);
    return { ...(await readCount(ctx, input.count_id, input.part)), overtaken };
  });
  handle('inventory.runCount', count, runCount);
  serve('inventory.completeCount', count, async (ctx, { id }) => {
    const { adjusted } = await completeCount(ctx, id);
    return { adjusted, count: await readCount(ctx, id, undefined) };
  });
  registerArea('stock_count', countArea);

  // Whoever made the sheet keeps it when somebody else counts or applies it.
  const own = {
    entity: 'stock',
    owners: `SELECT user_id AS o FROM stock_counts WHERE id = ?1
      UNION SELECT created_by_user_id FROM stock_counts WHERE id = ?1`,
  } as const;
  ownRecordsOnly('inventory.getCount', own);
  // The input of this channel names the count `count_id`, not `id`.
  ownRecordsOnly('inventory.saveCountItems', { ...own, key: 'count_id' });
  ownRecordsOnly('inventory.runCount', own);
  ownRecordsOnly('inventory.completeCount', own);
}

function readCount(
  ctx: ServiceContext,
  id: number,
  part: ChannelData<'inventory.getCount'>['part'],
): StockCount | Promise<StockCount> {
  // Either a count or a promise of one comes back, so callers that need its fields must await it.
  return isLargeCount(ctx, id) ? longRead(ctx, 'inventory.getCount', id, part) : getCount(ctx, id, part);
}

async function runCount(
  app: AppContext,
  { id, authorized_by, before_count }: ChannelData<'inventory.runCount'>,
): Promise<CountAnswers['inventory.runCount']> {
  const ctx = app.serviceContext();
  // Its result is not used: only an error stops the run here, before the gate can open a request.
  askAboutEntered(ctx, id, { before_count });
  if (isLargeCount(ctx, id)) await prepareVarianceValue(ctx, id);
  // If 500 was approved and the correction is now worth 480, the approval holds; at 620 the gate
  // tries to open a new request.
  const gate = countGate(ctx, id);
  if (gate.state === 'pending') return { count_id: id, status: 'awaiting_approval', approval: gate.request };
  // The workflow's approver counts here, and `authorized_by` is ignored.
  if (gate.state === 'approved') return app.countRunner.start(id, gate.approver, true);
  return app.countRunner.start(id, authorized_by ?? null, false);
}
