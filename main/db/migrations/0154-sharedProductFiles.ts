/*
 * Rebuilds product_files so that its rows mean the same on each computer: product ids in the
 * zipped lines become uuids, the content becomes base64 text, and every file gets a uuid made from
 * its kind and content. The old table is renamed to free the name, copied file by file in the
 * order of the ids, and dropped. At the end the files are marked in sync_state.
 */
import { randomUUID } from 'node:crypto';
import { constants, gunzipSync, gzipSync } from 'node:zlib';
import { kept } from '../../../shared/i18n/kept.ts';
import { identityUuid } from '../identities.ts';
import type { Migration } from '../migrate.ts';
import { addMissingColumns, SYNC } from './syncColumns.ts';

type Former = {
  id: number;
  headings: string;
  is_export: number;
  content: Uint8Array;
  kept_at: string | null;
  export_id: number | null;
};

/** Shares the kept lists and exports between the computers of a business, where products have other ids. */
export const sharedProductFiles: Migration = {
  id: 154,
  name: 'shared_product_files',
  up(db) {
    // The first databases with such files lack these.
    addMissingColumns(db, 'product_files', { kept_at: 'TEXT', export_id: 'INTEGER' });
    db.exec(`
ALTER TABLE product_files RENAME TO former_files;
CREATE TABLE product_files (
  id INTEGER PRIMARY KEY,
  headings TEXT NOT NULL,
  is_export INTEGER NOT NULL,
  content TEXT NOT NULL, -- zipped, in base64, each row as JSON: the uuid of the product and what the file said of it
  kept_at TEXT,
  export_uuid TEXT, -- of an edited export: the one that came back so
  ${SYNC}
);
`);
    const products = new Map(
      db
        .prepare<{ id: number; uuid: string | null }>('SELECT id, uuid FROM products')
        .all()
        .map(({ id, uuid }) => [id, uuid]),
    );
    // ?7 fills both created_at and updated_at with kept_at, or with empty text where that is null,
    // as in files from migration 148.
    const insert = db.prepare(
      `INSERT OR REPLACE INTO product_files (headings, is_export, content, kept_at, export_uuid, uuid, created_at, updated_at)
       VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?7)`,
    );
    const uuids = new Map<string, string>();
    const read = db.prepare<Former>('SELECT * FROM former_files WHERE id = ?');
    // Only the ids are listed at once, and each content is loaded in its turn. The order matters,
    // since export_id can only find the uuids of files that were copied before.
    for (const { id } of db.prepare<{ id: number }>('SELECT id FROM former_files ORDER BY id').all()) {
      const { headings, is_export, kept_at, export_id, content: zipped } = read.get(id)!;
      // The m flag anchors the match to each line's start, so an "id" within the cells stays
      // untouched. {"id":7,"cells":…} gets the uuid of product 7, or null if that product is gone.
      const lines = unzip(zipped)?.replace(
        /^\{"id":(\d+)/gm,
        (_, product) => `{"uuid":${JSON.stringify(products.get(Number(product)) ?? null)}`,
      );
      if (!lines) continue;
      const content = gzipSync(lines, { level: constants.Z_BEST_SPEED }).toString('base64');
      const uuid = identityUuid('product-file', [is_export, content]);
      uuids.set(String(id), uuid);
      // It may have been dropped since, while versions of it are left.
      const export_uuid = export_id && kept(uuids, String(export_id), randomUUID);
      insert.run(headings, is_export, content, kept_at, export_uuid, uuid, kept_at ?? '');
    }
    // Larger files stay in the table but are not marked. Base64 makes 4 bytes of 3, so the limit
    // is about 1.5 MB zipped.
    db.exec(`
DROP TABLE former_files;
INSERT OR REPLACE INTO sync_state (key)
SELECT 'dirty_sync:product_files:' || id FROM product_files WHERE octet_length(content) <= 2000000;
`);
  },
};

/** A damaged one is no loss that could keep a shop from opening. */
function unzip(content: Uint8Array): string | undefined {
  try {
    return String(gunzipSync(content));
  } catch {
    return undefined;
  }
}
