import type { Migration } from '../migrate.ts';

/** The months of an asset are brought together one by one: a computer that edits it may not know that one was charged. */
export const depreciationMonths: Migration = {
  id: 98,
  name: 'depreciation_months',
  up: (db) =>
    db.exec(`
      ALTER TABLE asset_depreciation ADD COLUMN uuid TEXT;
      -- Two computers that hold the same months give them the same uuids.
      UPDATE asset_depreciation AS line SET uuid = (SELECT uuid FROM fixed_assets WHERE id = line.asset_id) || ':' ||
        (SELECT COUNT(*) FROM asset_depreciation WHERE asset_id = line.asset_id AND id < line.id);
      CREATE UNIQUE INDEX idx_asset_depreciation_uuid ON asset_depreciation (uuid);
    `),
};
