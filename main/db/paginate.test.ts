/*
 * Runs `paginate` on five rows in an in-memory database and compares each page's ids and total.
 */
import { afterAll, expect, it } from 'vitest';

import { openDatabase } from './driver.ts';
import { type PageOptions, paginate } from './paginate.ts';

const db = openDatabase(':memory:');
// Ids run from 1 to 5 in this order. Mixed case shows that sorting ignores it; the NULL, id 2,
// comes last in both directions.
db.exec(`
  CREATE TABLE goods (id INTEGER PRIMARY KEY, name TEXT);
  INSERT INTO goods (name) VALUES ('pear'), (NULL), ('Apple'), ('fig'), ('Date');
`);
afterAll(() => db.close());

it.each<[PageOptions, number[]]>([
  [{ pageSize: 2 }, [5, 4]],
  [{ pageSize: 2, page: 2 }, [3, 2]],
  [{ pageSize: 2, page: 4 }, []],
  [{ sort: 'name' }, [3, 5, 4, 1, 2]],
  [{ sort: 'name', dir: 'desc', pageSize: 3, page: 2 }, [3, 2]],
  [{ sort: 'colour' }, [5, 4, 3, 2, 1]],
  // Valid SQL, were it let in: it would sort by id.
  [{ sort: 'id" * 1, "name' }, [5, 4, 3, 2, 1]],
])('cuts the page %j', (options, ids) => {
  const page = paginate<{ id: number }>(db, 'SELECT * FROM goods WHERE id > ?', [0], {
    orderBy: 'id DESC',
    ...options,
  });
  expect(page.rows.map((row) => row.id)).toEqual(ids);
  // Counted before the cut, so the empty page 4 still reports 5.
  expect(page.total).toBe(5);
});
