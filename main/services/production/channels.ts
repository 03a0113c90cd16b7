/*
 * Ties the production channels to the services that answer them, each with the permission and
 * module it is served under. A service whose parameters already fit is passed as it is; the others
 * get a small function that takes the input apart or wraps a bare id in an object. The rules about
 * batches and bills are kept in those services, so a change here affects only who may call and
 * what shape goes in and out.
 */
import { after, done, serve } from '../../ipc/registry.ts';
import { listStaff } from '../atelier/overviews.ts';
import { advanceBatch } from './advanceBatch.ts';
import { cancelBatch, getBatch, listBatches, saveBatchDetails } from './batches.ts';
import { moveMaterial } from './batchMaterials.ts';
import { restockSuggestions, variance, wipBoard } from './board.ts';
import { getBom, listBoms, saveBom } from './boms.ts';
import { completeBatch } from './completeBatch.ts';
import { createBatch } from './createBatch.ts';
import { openBatchAgain } from './openBatchAgain.ts';
import { orderedAhead } from './orderedAhead.ts';
import { logRework, qualityCheck, resolveRework } from './quality.ts';

export function registerProductionHandlers(): void {
  const module = 'production';
  // Covers the lists and also two steps that change a batch: advancing it and moving its material.
  // Planning, completing, cancelling or reopening one takes production.manage.
  const use = { permission: 'production.use', module } as const;
  const manage = { permission: 'production.manage', module } as const;
  const qc = { permission: 'production.qc', module } as const;

  serve('production.boms', use, listBoms);
  serve('production.bom', use, (ctx, { id }) => getBom(ctx, id));
  serve('production.saveBom', manage, (ctx, input) => ({ id: saveBom(ctx, input) }));

  serve('production.batches', use, (ctx, { status }) => listBatches(ctx, status));
  serve('production.batch', use, (ctx, { id }) => getBatch(ctx, id));
  serve('production.createBatch', manage, createBatch);
  serve('production.saveDetails', manage, (ctx, { id, custom_fields }) =>
    saveBatchDetails(ctx, id, custom_fields),
  );
  // Everything but the id goes on as the move, so a field added to this channel's input reaches
  // advanceBatch without a change here.
  serve('production.advance', use, (ctx, { id, ...move }) => advanceBatch(ctx, id, move));
  serve('production.complete', manage, completeBatch);
  serve('production.cancel', manage, (ctx, { id, reason }) => cancelBatch(ctx, id, reason));
  serve('production.openAgain', manage, openBatchAgain);

  serve('production.material', { ...use, once: true }, moveMaterial);
  serve('production.qc', qc, qualityCheck);
  serve('production.rework', qc, (ctx, input) => ({ id: logRework(ctx, input) }));
  serve(
    'production.resolveRework',
    qc,
    after((ctx, { id, outcome }) => resolveRework(ctx, id, outcome), done),
  );

  serve('production.board', use, wipBoard);
  serve('production.variance', use, (ctx, { by, from, to }) => variance(ctx, by, from, to));
  serve('production.suggestions', use, restockSuggestions);
  serve('production.orderedAhead', use, orderedAhead);
  // A workshop that is no atelier has people too.
  serve('production.staff', use, listStaff);
}
