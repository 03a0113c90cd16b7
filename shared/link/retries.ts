/**
 * For how long the same request is taken for another try of one whose answer got lost. After that it is a new one: the
 * same amount may leave the drawer again, and somebody who clocked in may clock out the same way.
 */
export const RETRY_WITHIN_MS = 5 * 60_000;
