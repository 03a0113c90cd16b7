/*
 * Drops the picture column from an arriving row, in place, when its file is missing here while the
 * file of the local row exists.
 */
import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import type { SqlRow, SqlValue } from '../../../db/driver.ts';
import type { TableName } from '../../../db/tables.ts';
import { uploads } from '../../media/uploads.ts';

const PICTURES: { readonly [Table in TableName]?: string } = {
  customers: 'photo_path',
  lookbook_items: 'image_path',
  products: 'image_path',
  users: 'avatar_path',
};

/** Files don't travel. So where another computer has chosen a picture too, each goes on showing its own. */
export function keepOwnPicture(table: TableName, local: SqlRow, arriving: SqlRow): void {
  const column = PICTURES[table];
  // Tables without an entry in `PICTURES` have no column and pass untouched.
  if (column && isFileElsewhere(arriving[column]) && isHere(local[column])) delete arriving[column];
}

/**
 * Null or a name without an extension doesn't count, so it stays in the arriving row.
 */
const isFileElsewhere = (name: SqlValue | undefined) =>
  typeof name === 'string' && extname(name) !== '' && !isHere(name);

function isHere(name: SqlValue | undefined): boolean {
  const path = typeof name === 'string' && uploads().pathOf(name);
  return path ? existsSync(path) : false;
}
