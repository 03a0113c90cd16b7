/** SQLite's PERM, BUSY, LOCKED, READONLY and CANTOPEN, and how the system says the same of a file or folder. */
const OUT_OF_REACH: readonly unknown[] = [3, 5, 6, 8, 14, 'EACCES', 'EPERM', 'EBUSY', 'EROFS'];

/** Whether another program holds the database, or this one may not open or change it. That says nothing of the data. */
export function isOutOfReach(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  // The lowest byte is the kind of failure, the rest its details.
  const kind = (sqliteCode(error) ?? 0) & 0xff;
  return (
    OUT_OF_REACH.includes(kind) ||
    ('code' in error && OUT_OF_REACH.includes(error.code)) ||
    isOutOfReach(error.cause)
  );
}

/** SQLite's NOMEM, INTERRUPT, FULL and PROTOCOL. */
const WITHOUT_MEANS: readonly unknown[] = [7, 9, 13, 15];

/** Whether a database could not be read for a reason other than what is in it. */
export function saysNothingOfTheData(error: unknown): boolean {
  return isOutOfReach(error) || WITHOUT_MEANS.includes((sqliteCode(error) ?? 0) & 0xff);
}

export function sqliteCode(error: unknown): number | undefined {
  return error instanceof Error && 'errcode' in error ? Number(error.errcode) : undefined;
}
