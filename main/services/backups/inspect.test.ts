import { afterEach, beforeEach, expect, it } from 'vitest';

import { openEmptyBooks } from '../../testing/books.ts';
import { inspect } from './inspect.ts';

let books: ReturnType<typeof openEmptyBooks>;
beforeEach(() => {
  books = openEmptyBooks();
});
afterEach(() => books.close());

it('counts links to nothing in the thorough check and not in the quick one', () => {
  const { db } = books;
  expect(inspect('thorough', db.path)).toEqual({ ok: true, message: 'ok' });
  db.exec(`
    PRAGMA foreign_keys = OFF;
    INSERT INTO product_barcodes (product_id, barcode) VALUES (7, '1'), (8, '2');
    PRAGMA foreign_keys = ON;
  `);
  expect(inspect('quick', db.path)).toEqual({ ok: true, message: 'ok' });
  expect(inspect('thorough', db.path)).toEqual({ ok: false, message: '2 foreign key violations' });
});
