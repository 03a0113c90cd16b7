/**
 * The reads that `longRead` can run in a worker thread. Each is an ordinary synchronous service function that takes
 * the context first. Its arguments and its answer are plain data, and it has no `platform()`.
 */
// biome-ignore format: one read a line, so that additions never meet
export const LONG_READS = {
  'audit.list': async () => (await import('../../services/users/auditLog.ts')).listAudit,
};
