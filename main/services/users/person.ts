import { msg } from '../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { notFound } from '../../errors.ts';

/** A person's row with their stored secrets: it stays within these services. */
export type Person = Tables['users'];

/** Deleted people count as gone. */
export function findPerson(db: NodeSqliteDriver, userId: number): Person | undefined {
  return db.prepare<Person>('SELECT * FROM users WHERE id = ? AND deleted_at IS NULL').get(userId);
}

export function requirePerson(db: NodeSqliteDriver, userId: number): Person {
  const person = findPerson(db, userId);
  if (!person) throw notFound(msg('errors.missing.user'));
  return person;
}
