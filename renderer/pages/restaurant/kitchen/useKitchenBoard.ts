import { useEffect, useEffectEvent, useState } from 'react';
import { useApp } from '../../../core/app.ts';
import { onEvent } from '../../../core/calls.ts';
import { readPreference, removePreference, savePreference } from '../../../core/preferences.ts';
import { useLive, useQuery } from '../../../core/queries.ts';

const STATION_KEY = 'zvl.kds.station_id';
const RELOAD_MS = 10_000;

/** The stations, and the tickets and pickups of the chosen one. They are kept current also in a hidden window, which must still ring. */
export function useKitchenBoard() {
  const withWaiters = useApp((app) => app.moduleOn('waiters'));
  const [chosenId, setChosenId] = useState(() => Number(readPreference(STATION_KEY)));
  const stations = useQuery('stations.list', undefined, { keepPrevious: true });
  const active = stations.data ?? [];
  const chosen = active.find(({ id }) => id === chosenId);
  const known = stations.data !== null || stations.error !== null;
  const tickets = useQuery('kds.tickets', { stationId: chosen?.id }, { enabled: known, keepPrevious: true });
  const pickups = useQuery(
    'waiters.pickups',
    { station: chosen?.name },
    { enabled: known && withWaiters, keepPrevious: true },
  );

  // `refresh` reports a failure, which `revalidate` hides: a board that has stopped must not look like a quiet evening.
  const reload = () => Promise.all([tickets.refresh(), pickups.revalidate(), stations.revalidate()]);
  useLive(reload, { everyMs: RELOAD_MS, onChange: false, pauseWhenHidden: false });
  const onKitchenChange = useEffectEvent(reload);
  useEffect(() => onEvent('event.kdsChanged', () => void onKitchenChange()), []);
  useEffect(() => onEvent('event.waiter', pickups.revalidate), [pickups.revalidate]);

  return {
    stations: active,
    chosen,
    /** Whose ring and queue rule apply: a kitchen with one station has nothing to choose. */
    station: chosen ?? (active.length === 1 ? active[0] : undefined),
    tickets,
    pickups: (withWaiters && pickups.data) || [],
    reload,
    choose(id: number) {
      setChosenId(id);
      if (id) savePreference(STATION_KEY, String(id));
      else removePreference(STATION_KEY);
    },
  };
}
