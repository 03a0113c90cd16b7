type Entry<Key extends string> = readonly [key: Key, text: string];

/** The texts that a shared table already holds in English, under the keys that are made from its rows. */
export function textsFrom<Row, Key extends string>(
  rows: Iterable<Row>,
  entriesOf: (row: Row) => readonly Entry<Key>[],
): Readonly<Record<Key, string>> {
  return Object.fromEntries([...rows].flatMap(entriesOf)) as Record<Key, string>;
}

/** The same for keys that hold a word of the table and are only ever made at run time: no type lists them. */
export function textsFromWords<Row>(
  rows: Iterable<Row>,
  entriesOf: (row: Row) => readonly Entry<string>[],
): object {
  return textsFrom(rows, entriesOf);
}
