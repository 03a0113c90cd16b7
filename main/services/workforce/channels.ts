import { SEES_PAY } from '../../../shared/permissions/seesPay.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import { assignTask } from './assignTask.ts';
import { listPieceRates, savePieceRate } from './pieceRates.ts';
import { cancelTask, correctTask, finishTask, listTasks, ownTask, startTask, workload } from './tasks.ts';
import { listWorkers, saveProfile } from './workers.ts';

/** None asks for a module. Attendance, pay adjustments and productivity are served by HR. */
export function registerWorkforceHandlers(): void {
  const view = { permission: 'workforce.view' } as const;
  const manage = { permission: 'workforce.manage' } as const;

  serve('workforce.workers', view, listWorkers);
  serve('workforce.saveProfile', manage, (ctx, input) => ({ id: saveProfile(ctx, input) }));

  serve('workforce.pieceRates', { permission: SEES_PAY }, listPieceRates);
  serve('workforce.savePieceRate', manage, (ctx, input) => ({ id: savePieceRate(ctx, input) }));

  serve('workforce.tasks', view, listTasks);
  serve('workforce.workload', view, workload);
  serve('workforce.assign', manage, assignTask);
  serve('workforce.start', view, (ctx, { id }) => startTask(ctx, ownTask(ctx, id)));
  serve('workforce.finish', view, (ctx, { id }) => finishTask(ctx, ownTask(ctx, id)));
  serve(
    'workforce.cancelTask',
    manage,
    after((ctx, { id }) => cancelTask(ctx, id), done),
  );
  serve('workforce.correctTask', manage, (ctx, { id, pieces }) => correctTask(ctx, id, pieces));
}
