import type { Migration } from '../migrate.ts';

/** The materials of a batch are brought together one by one: a computer that moves it on may not know what was used. */
export const batchMaterialsApart: Migration = {
  id: 113,
  name: 'batch_materials_apart',
  up: (db) =>
    db.exec(`
      ALTER TABLE batch_materials ADD COLUMN uuid TEXT;
      ALTER TABLE batch_materials ADD COLUMN details_at TEXT;
      -- Two computers that hold the same materials give them the same uuids.
      UPDATE batch_materials AS line SET uuid = (SELECT uuid FROM production_batches WHERE id = line.batch_id) || ':' ||
        (SELECT COUNT(*) FROM batch_materials WHERE batch_id = line.batch_id AND id < line.id);
      CREATE UNIQUE INDEX idx_batch_materials_uuid ON batch_materials (uuid);
    `),
};
