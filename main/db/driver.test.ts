/*
 * Exercises the database driver against real SQLite files: durability settings, parameter checks,
 * transactions with their hooks, the result cache and backups. Each test gets a fresh folder and
 * database from the setup hook, and the teardown closes the connection before it deletes the
 * folder. The two small helpers go through whatever connection is current, so they also take part
 * in a transaction that a test has open. Most failures are provoked by inserting the same shelf
 * name twice.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { type NodeSqliteDriver, openDatabase } from './driver.ts';
import { now } from './time.ts';

let folder: string;
let db: NodeSqliteDriver;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-driver-'));
  db = openDatabase(join(folder, 'database.sqlite'));
  // The unique name gives tests a write that fails on demand, and the cascade lets a delete on
  // shelves change goods without naming that table.
  db.exec(`
    CREATE TABLE shelves (id INTEGER PRIMARY KEY, name TEXT UNIQUE);
    CREATE TABLE goods (id INTEGER PRIMARY KEY, shelf_id INTEGER REFERENCES shelves(id) ON DELETE CASCADE, name TEXT);
  `);
});

afterEach(() => {
  db.close();
  rmSync(folder, { recursive: true });
});

const addShelf = (name: string) =>
  db.prepare('INSERT INTO shelves (name) VALUES (?)').run(name).lastInsertRowid;
const shelves = () =>
  db
    .prepare<{ name: string }>('SELECT name FROM shelves ORDER BY id')
    .all()
    .map((row) => row.name);

it('opens the database so that a committed sale survives a power cut', () => {
  const FULL = 2;
  expect(db.prepare('PRAGMA synchronous').get()).toEqual({ synchronous: FULL });
  expect(db.prepare('PRAGMA journal_mode').get()).toEqual({ journal_mode: 'wal' });
});

describe('a statement', () => {
  it('is refused with too few or too many values', () => {
    const insert = db.prepare('INSERT INTO shelves (id, name) VALUES (?, ?)');
    expect(() => insert.run(1)).toThrow('Expected 2 values but got 1');
    expect(() => insert.run(1, 'tea', 3)).toThrow('Expected 2 values but got 3');
    const select = db.prepare('SELECT * FROM shelves WHERE name = ?');
    expect(() => select.get()).toThrow('Expected 1');
    expect(() => select.all()).toThrow('Expected 1');
    expect(shelves()).toEqual([]);
  });

  // In the first text only the question mark before AS value is a parameter; the others sit in
  // strings, a quoted name and a comment. In the second, a bare ? takes the number after the
  // highest so far, so it is ?3: three values are due and the third, 'a', comes back.
  it.each([
    [`SELECT 'why?', 'it''s ?' AS "what?", ? AS value -- who's there?`, ['a']],
    ['SELECT ?2, /* ? */ ?1, ?2, ? AS value', ['c', 'b', 'a']],
  ])('counts the parameters of %s', (sql, values) => {
    expect(db.prepare(sql).get(...values)).toMatchObject({ value: 'a' });
  });
});

it('tells from the times of rows which transaction came first, also where each takes no time', () => {
  // The driver holds back each outermost transaction until the millisecond of the last write has
  // passed, so 50 quick ones must give 50 different times.
  const times = Array.from({ length: 50 }, (_, place) =>
    db.transaction(() => {
      const time = now();
      addShelf(`${place}`);
      return time;
    }),
  );
  expect(new Set(times).size).toBe(times.length);
});

it("stores a request's id with its first write that lasts, and undoes a write whose id is stored already", async () => {
  const request = (fn: () => unknown) =>
    db.storeWithFirstWrite(
      () => addShelf('id'),
      async () => fn(),
    );
  // Nothing in this request lasts: the delete meets no row, and the second 'undone' breaks the
  // unique name, which rolls back the first. So the id must not be stored either.
  await request(() => {
    shelves();
    db.prepare('DELETE FROM shelves').run();
    expect(() => db.transaction(() => ['undone', 'undone'].forEach(addShelf))).toThrow('UNIQUE');
  });
  expect(shelves()).toEqual([]);
  await request(() => {
    // The id follows directly after 'tea' because it is stored just before that write commits. An
    // INSERT with RETURNING that runs through get must count as a write too.
    db.prepare(`INSERT INTO shelves (name) VALUES ('tea') RETURNING id`).get();
    addShelf('salt');
  });
  expect(shelves()).toEqual(['tea', 'id', 'salt']);
  // 'id' is in the table by now, so storing it again fails and takes 'oil' with it, whether the
  // write is a lone statement or a transaction.
  for (const write of [() => addShelf('oil'), () => db.transaction(() => addShelf('oil'))])
    await expect(request(write)).rejects.toThrow('UNIQUE');
  // This write runs after its request has ended. If the id were still pending, storing it would
  // fail on the unique name and 'late' would be lost.
  let late = Promise.resolve<unknown>(null);
  await request(() => {
    late = new Promise((resolve) => setTimeout(resolve, 5)).then(() => addShelf('late'));
  });
  await late;
  expect(shelves()).toEqual(['tea', 'id', 'salt', 'late']);
});

describe('transactions', () => {
  it('refuse a function that is async or returns a promise, and keep none of its rows', async () => {
    const addLater = async () => {
      await null;
      addShelf('tea');
    };
    // @ts-expect-error an async function
    expect(() => db.transaction(addLater)).toThrow('cannot be async');
    // @ts-expect-error a function that returns a promise
    expect(() => db.transaction(() => Promise.resolve(addShelf('coffee')))).toThrow('cannot be async');
    // Gives addLater a turn to insert 'tea', had it been started. An async function is refused
    // before it is called, while the other one runs first and is then rolled back.
    await null;
    expect(shelves()).toEqual([]);
    expect(db.inTransaction()).toBe(false);
  });

  it('keep the outer writes when a nested one fails and is caught', () => {
    db.transaction(() => {
      addShelf('tea');
      expect(() =>
        db.transaction(() => {
          addShelf('coffee');
          // This savepoint is released, yet its row goes too when the one around it rolls back.
          db.transaction(() => addShelf('cocoa'));
          throw new Error('no');
        }),
      ).toThrow('no');
      addShelf('sugar');
    });
    expect(shelves()).toEqual(['tea', 'sugar']);
  });

  it('never commit half of a joined function, even if its error is caught', () => {
    const half = () => {
      addShelf('coffee');
      throw new Error('no');
    };
    const caught = () => expect(() => db.join(half)).toThrow('no');
    expect(() => db.join(half)).toThrow('no');
    // The error was caught inside, so only the driver's own check before the commit can make this
    // transaction fail.
    expect(() => db.transaction(caught)).toThrow('no');
    expect(() =>
      db.transaction(() => {
        caught();
        // The join was broken at the outer level, so rolling back this savepoint doesn't mend it,
        // and the outer transaction must still fail.
        expect(() => db.transaction(caught)).toThrow('no');
      }),
    ).toThrow('no');
    db.transaction(() => {
      db.join(() => addShelf('tea'));
      // Here the join broke inside the savepoint. Its rollback removes the half-done work, so the
      // outer transaction may go on and commit.
      expect(() => db.transaction(caught)).toThrow('no');
      addShelf('sugar');
    });
    expect(shelves()).toEqual(['tea', 'sugar']);
  });

  it('roll everything back when a commit hook fails', () => {
    expect(() =>
      db.transaction(() => {
        addShelf('tea');
        // The inner hook is added while hooks are already running. It must still run, and its
        // second 'tea' makes the commit fail.
        db.beforeCommit(() => db.beforeCommit(() => addShelf('tea')));
      }),
    ).toThrow('UNIQUE');
    expect(shelves()).toEqual([]);
    // A hook left over from the failed transaction would add 'tea' here.
    db.transaction(() => addShelf('after'));
    expect(shelves()).toEqual(['after']);
  });

  it('go on working after one that could not even begin', () => {
    const other = openDatabase(db.path);
    db.exec('PRAGMA busy_timeout = 1');
    // The other connection holds the write lock, so BEGIN IMMEDIATE fails after the 1 ms set above
    // instead of the usual 5 seconds.
    other.transaction(() => expect(() => db.transaction(() => addShelf('tea'))).toThrow('locked'));
    other.close();
    expect(db.inTransaction()).toBe(false);
    const hooks: string[] = [];
    db.transaction(() => {
      db.beforeCommit(() => hooks.push('ran'));
      addShelf('tea');
    });
    expect([shelves(), hooks]).toEqual([['tea'], ['ran']]);
  });

  it('do outside work only once it is committed, and never for what was rolled back', async () => {
    const done: string[] = [];
    const failures: unknown[] = [];
    db.onLateFailure = (error) => failures.push(error);
    db.transaction(() => {
      // Its text shows when it ran: 'print tea false' means that the row was there and the
      // transaction was over.
      db.afterCommit(() => done.push(`print ${shelves()} ${db.inTransaction()}`));
      db.afterCommit(() => {
        throw new Error('printer is off');
      });
      db.afterCommit(async () => {
        throw new Error('no network');
      });
      db.afterCommit(() => done.push('mail'));
      expect(() =>
        db.transaction(() => {
          db.afterCommit(() => done.push('never'));
          throw new Error('undone');
        }),
      ).toThrow();
      addShelf('tea');
      expect(done).toEqual([]);
    });
    expect(() =>
      db.transaction(() => {
        db.afterCommit(() => done.push('never'));
        throw new Error('undone');
      }),
    ).toThrow();
    // Lets the rejected promise reach onLateFailure, which happens a microtask later than for an
    // error that is thrown.
    await Promise.resolve();
    expect(done).toEqual(['print tea false', 'mail']);
    expect(failures.map(String)).toEqual(['Error: printer is off', 'Error: no network']);
  });
});

describe('the result cache', () => {
  it('is read again after every change that concerns it, and only then', () => {
    let reads = 0;
    const count = () =>
      db.remember('count', () => {
        reads += 1;
        return db.prepare<{ n: number }>('SELECT COUNT(*) AS n FROM goods').get()!.n;
      });
    const id = addShelf('tea');
    expect(count()).toBe(0);
    db.prepare('INSERT INTO goods (shelf_id, name) VALUES (?, ?)').run(id, 'green');
    expect(count()).toBe(1);
    addShelf('coffee');
    // Many look each minute for what is due, and find nothing.
    db.prepare('DELETE FROM goods WHERE name = ? RETURNING id').all('black');
    expect([count(), reads]).toEqual([1, 2]);
    expect(() =>
      db.transaction(() => {
        db.exec('DELETE FROM goods');
        // This caches 0 inside the transaction. The rollback must make that result stale, or the
        // count after it would still be 0.
        expect(count()).toBe(0);
        throw new Error('undone');
      }),
    ).toThrow('undone');
    expect(count()).toBe(1);
    // The statement names only shelves; the cascade empties goods, and the count must notice.
    db.prepare('DELETE FROM shelves WHERE id = ?').run(id);
    expect(count()).toBe(0);
  });

  it('carries what it was worked out from to whatever was worked out from it', () => {
    const names = () => db.remember('names', shelves);
    const label = () => db.remember('label', () => names().join('+'));
    addShelf('tea');
    // Fills the cache first, so that label gets names without reading the table itself. It must
    // still take over the dependence on shelves, or 'coffee' would not show up below.
    names();
    expect(label()).toBe('tea');
    addShelf('coffee');
    expect(label()).toBe('tea+coffee');
  });
});

it('binds what services hand over: nothing, yes or no, and moments', () => {
  const moment = new Date('2026-01-02T03:04:05.678Z');
  const row = db.prepare('SELECT ? AS absent, ? AS yes, ? AS moment').get(undefined, true, moment);
  expect(row).toEqual({ absent: null, yes: 1, moment: '2026-01-02T03:04:05.678Z' });
});

it('copies the live database to a name with a quote in it, and leaves no half file when it cannot', async () => {
  addShelf('tea');
  const copyPath = join(folder, "owner's copy.sqlite");
  await db.backupTo(copyPath);
  const copy = openDatabase(copyPath);
  expect(copy.prepare('SELECT name FROM shelves').all()).toEqual([{ name: 'tea' }]);
  copy.close();
  // An existing file is refused rather than overwritten.
  await expect(db.backupTo(copyPath)).rejects.toThrow('already');
  await expect(db.backupTo(join(folder, 'missing', 'x.sqlite'))).rejects.toThrow();
  expect(readdirSync(folder).filter((name) => name.includes('.part'))).toEqual([]);
});
