import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** Query parameters to set; null or undefined removes one. */
export type AddressPatch = Readonly<Record<string, string | null | undefined>>;

export type Address = { params: URLSearchParams; set: (patch: AddressPatch) => void };

/** The router renders a change a moment later, so a second change in the same event builds on this one. */
let pending: { after: object; query: string } | null = null;

/**
 * State kept in the query of the address, so that Back, reload and links restore it. A change replaces the history
 * entry. With `local` the same state lives in the component instead, for a list in a dialog.
 */
export function useAddress(local = false): Address {
  const location = useLocation();
  const navigate = useNavigate();
  const [own, setOwn] = useState('');
  const latest = useRef(location);
  latest.current = location;
  return {
    params: new URLSearchParams(local ? own : location.search),
    set(patch) {
      if (local) return setOwn((query) => patched(query, patch));
      const now = latest.current;
      // A page stays mounted while the next one loads; its delayed search must not navigate back to it.
      if ((window.location.hash.slice(1).split('?')[0] || '/') !== now.pathname) return;
      const query = patched(pending?.after === now ? pending.query : now.search, patch);
      const change = { after: now, query };
      pending = change;
      setTimeout(() => {
        if (pending === change) pending = null;
      });
      void navigate({ pathname: now.pathname, search: query }, { replace: true, flushSync: true });
    },
  };
}

function patched(query: string, patch: AddressPatch): string {
  const params = new URLSearchParams(query);
  for (const [name, value] of Object.entries(patch)) {
    if (value === null || value === undefined) params.delete(name);
    else params.set(name, value);
  }
  return params.toString();
}

/** For links such as "/products?new=1": runs `act` once and removes the flag, so that Back does not repeat it. */
export function useAddressFlag(name: string, act: () => void): void {
  const { params, set } = useAddress();
  const raised = params.get(name) === '1';
  const latest = useRef({ act, set });
  latest.current = { act, set };
  useEffect(() => {
    if (!raised) return;
    latest.current.act();
    latest.current.set({ [name]: null });
  }, [raised, name]);
}
