import type { SessionUser } from '../shared/users/session.ts';
import type { NodeSqliteDriver } from './db/driver.ts';

export type { SessionUser } from '../shared/users/session.ts';

/** Where a request comes from, for the audit log and the sign-in records. */
export type RequestOrigin = { device: string | null; ip: string | null };

/** The first argument of every service function: the database, the acting user and where the request came from. */
export type ServiceContext = {
  readonly db: NodeSqliteDriver;
  /** Null in background work. */
  readonly user: SessionUser | null;
  readonly branchId: number | null;
  readonly deviceId: string;
  readonly origin: RequestOrigin;
};
