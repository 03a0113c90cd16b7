/** The size of the large shop, and SQL fragments for filling it. */

export const PRODUCTS = 100_000;
export const CUSTOMERS = 50_000;
export const SALES = 400_000;
export const DAYS = 1095;

/** Goes before a SELECT, which then reads `n` = 1 … `count` FROM numbers. */
export function numbers(count: number): string {
  return `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`;
}

/** Random like the real ones, which land all over their index. */
export const UUID = `lower(printf('%s-%s-%s-%s-%s', hex(randomblob(4)), hex(randomblob(2)), hex(randomblob(2)),
  hex(randomblob(2)), hex(randomblob(6))))`;

/** The timestamp of row `n` of `count`, spread evenly over the shop's three years up to now. */
export function timestampOf(n: string, count: number): string {
  return `strftime('%Y-%m-%dT%H:%M:%fZ', julianday('now') - ${DAYS}.0 * (${count} - (${n})) / ${count})`;
}

/** The day before the first sale. */
export const OPENED = `strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-${DAYS + 1} days')`;

export function accountId(code: string): string {
  return `(SELECT id FROM accounts WHERE code = '${code}')`;
}

/** Moves a series on past the generated documents; otherwise the next number is searched for one by one. */
export function setNextNumber(
  kind: string,
  prefix: string,
  next: string | number,
  year: string | number = 0,
) {
  return `INSERT INTO document_sequences (key, year, prefix, next_value, padding, yearly)
    VALUES ('${kind}', ${year}, '${prefix}', ${next}, 6, ${year} > 0)
    ON CONFLICT (key, year) DO UPDATE SET next_value = excluded.next_value`;
}
