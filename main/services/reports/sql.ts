import type { SqlParam } from '../../db/driver.ts';

/** A part of a query with the values of its placeholders. */
export class Sql {
  readonly text: string;
  readonly params: readonly SqlParam[];

  constructor(text: string, params: readonly SqlParam[] = []) {
    this.text = text;
    this.params = params;
  }
}

/** Binds every value and splices every `Sql` in, so that reports can share conditions without counting placeholders. */
export function sql(parts: TemplateStringsArray, ...values: (Sql | SqlParam)[]): Sql {
  const spliced = values.map((value) => (value instanceof Sql ? value : new Sql('?', [value])));
  return new Sql(
    parts.reduce((text, part, index) => text + spliced[index - 1]!.text + part),
    spliced.flatMap(({ params }) => params),
  );
}

export function joinSql(parts: readonly Sql[], separator: string): Sql {
  return new Sql(
    parts.map(({ text }) => text).join(separator),
    parts.flatMap(({ params }) => params),
  );
}

/** " AND condition" for each filter that has a value; 0 is one. Each condition has one placeholder. */
export function optional(
  ...filters: (readonly [condition: string, value: string | number | undefined])[]
): Sql {
  return joinSql(
    filters.flatMap(([condition, value]) =>
      value === undefined || value === '' ? [] : new Sql(` AND ${condition}`, [value]),
    ),
    '',
  );
}

/** A drill into one record shows all of it, whatever the period and the other filters. */
export function pinned(condition: string, id: number | undefined, otherwise: Sql): Sql {
  return id === undefined ? otherwise : new Sql(condition, [id]);
}

/** For a column of days or of UTC times, along its index. "~" sorts after the time that follows a day. */
export function within(column: string, { from, to }: { from: string; to: string }): Sql {
  return new Sql(`${column} >= ? AND ${column} < ?`, [from, `${to}~`]);
}

export function oneOf(column: string, values: readonly string[]): Sql {
  return new Sql(`${column} IN (${values.map(() => '?').join(', ')})`, values);
}

/** A column of the row that an id names. As a subquery it is read only for the rows that the limit leaves. */
export function lookUp(table: string, id: string, column = 'name'): Sql {
  return new Sql(`(SELECT ${column} FROM ${table} WHERE id = ${id})`);
}

export function userName(id: string): Sql {
  return lookUp('users', id, 'full_name');
}

export function customerName(id: string): Sql {
  return sql`COALESCE(${lookUp('customers', id)}, 'Walk-in')`;
}

export function categoryName(id: string): Sql {
  return sql`COALESCE(${lookUp('categories', id)}, 'Uncategorised')`;
}

export function minutesBetween(start: string, end: string): Sql {
  return new Sql(`(unixepoch(${end}) - unixepoch(${start})) / 60.0`);
}
