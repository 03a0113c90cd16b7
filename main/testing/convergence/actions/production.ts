/*
 * Garment production is driven from the bill of materials through planning, cutting, material
 * moves and completion, with piece rates and worker tasks beside it. The batch actions choose a
 * batch by its status, so their conditions carry the order of the work: a bill before a plan, a
 * plan before cutting, cutting before completion. Where a workshop helper needs the full batch,
 * batchOf loads it first.
 */
import { workshopOf } from '../../workshop.ts';
import type { Computer, DomainActions } from '../computer.ts';

/**
 * Planning is limited to products that have a bill of materials.
 */
const MADE = 'id IN (SELECT product_id FROM style_boms)';
/**
 * These are the stages of a batch in work; a planned or completed batch does not match.
 */
const CUT = `status IN ('cutting', 'sewing', 'finishing', 'qc')`;

/**
 * The row found supplies just the id. The batch is then read through the shop, because callers
 * need its materials and outputs too.
 */
function batchOf({ shop, any }: Computer, where: string) {
  return shop.call('production.batch', { id: any('production_batches', where).id });
}

/**
 * Half a unit of the batch's first material is moved, so the batch must list at least one.
 */
async function moveMaterial(computer: Computer, kind: 'issue' | 'return' | 'waste') {
  const detail = await batchOf(computer, CUT);
  return workshopOf(computer.shop).move(detail, kind, detail.materials[0]!.product_id, 0.5);
}

export const productionActions: DomainActions = {
  modules: ['production'],
  actions: {
    'write a bill of materials': async ({ shop, unique }) => {
      const workshop = workshopOf(shop);
      const style = await workshop.style(unique('Style'));
      // Planning asks for sizes M and L by name, so both variants have to be made here. With M
      // drawn as 3, a plan comes to 5 pieces.
      for (const size of ['M', 'L']) await workshop.variant(style, size);
      const cloth = await workshop.material(unique('Cloth'), 700, 1000);
      return workshop.bill(style, [[cloth, 1.5]], { labour: [{ stage: 'sewing', rate: 400 }] });
    },
    'plan a batch': ({ shop, any, int }) =>
      workshopOf(shop).plan(any('products', MADE).id, { M: int(1, 5), L: 2 }),
    'cut a batch': async (computer) =>
      workshopOf(computer.shop).advance(await batchOf(computer, `status = 'planned'`), 'finishing'),
    'issue more material': (computer) => moveMaterial(computer, 'issue'),
    'return material': (computer) => moveMaterial(computer, 'return'),
    'record waste': (computer) => moveMaterial(computer, 'waste'),
    'send pieces back': ({ shop, any }) =>
      shop.call('production.rework', {
        batch_id: any('production_batches', CUT).id,
        reason: 'Loose hem',
        cost: 150,
        responsible_user_id: any('users').id,
      }),
    'complete a batch': async (computer) => workshopOf(computer.shop).complete(await batchOf(computer, CUT)),
    'finish a part of a batch': async (computer) => {
      // One piece is reported for each output, and more_to_come marks the completion as partial.
      const { batch, outputs } = await batchOf(computer, CUT);
      return computer.shop.call('production.complete', {
        batch_id: batch.id,
        outputs: outputs.map(({ id }) => ({ output_id: id, produced: 1 })),
        more_to_come: true,
      });
    },
    'open a batch again': ({ shop, any }) =>
      shop.call('production.openAgain', { id: any('production_batches', `status = 'completed'`).id }),
    'set a piece rate': ({ shop, unique }) =>
      shop.call('workforce.savePieceRate', { stage: 'sewing', garment_type: unique('Garment'), rate: 300 }),
    'save a work profile': ({ shop, any, int }) =>
      shop.call('workforce.saveProfile', { user_id: any('users').id, monthly_salary: int(1, 9) * 10_000 }),
    'give a task': ({ shop, any }) =>
      shop.call('workforce.assign', {
        user_id: any('users').id,
        stage: 'sewing',
        batch_id: any('production_batches').id,
        override: true,
      }),
    'finish a task': ({ shop, any }) => {
      // Choosing from batches that have an assigned task ensures that the task lookup below has a
      // row to find.
      const batch = any(
        'production_batches',
        `id IN (SELECT batch_id FROM worker_tasks WHERE status = 'assigned')`,
      );
      return shop.call('workforce.finish', {
        id: any('worker_tasks', `status = 'assigned' AND batch_id = ${batch.id}`).id,
      });
    },
  },
};
