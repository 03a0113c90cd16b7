import type { SessionUser } from '../shared/users/session.ts';
import type { NodeSqliteDriver } from './db/driver.ts';

export type { SessionUser } from '../shared/users/session.ts';

/** Where a request comes from; it is written into the audit trail and the sign-in records. */
export type RequestOrigin = { device: string | null; ip: string | null };

/** What every service function takes first: whose business, who acts, and from where. */
export type ServiceContext = {
  readonly db: NodeSqliteDriver;
  /** Nobody for background work. */
  readonly user: SessionUser | null;
  readonly branchId: number | null;
  readonly deviceId: string;
  readonly origin: RequestOrigin;
};
