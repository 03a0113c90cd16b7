import { AsyncLocalStorage } from 'node:async_hooks';
import { networkInterfaces } from 'node:os';

import type { RequestOrigin, SessionUser } from '../context.ts';
import { platform } from './platform.ts';

/** Who is asking, in which branch, and from where; no origin means this computer. */
export type RequestScope = {
  session: SessionUser | null;
  branchId: number | null;
  origin: RequestOrigin | null;
};

export function emptyScope(): RequestScope {
  return { session: null, branchId: null, origin: null };
}

/** The scope of a request that must not borrow this till's: it travels with the request across its waits. */
export const requestScope = new AsyncLocalStorage<RequestScope>();

export function localOrigin(): RequestOrigin {
  return { device: platform().deviceName(), ip: localAddress() };
}

function localAddress(): string | null {
  try {
    for (const addresses of Object.values(networkInterfaces())) {
      const found = addresses?.find((address) => address.family === 'IPv4' && !address.internal);
      if (found) return found.address;
    }
  } catch {}
  return null;
}
