import { useMemo, useRef } from 'react';

import { type DashboardSettings, DEFAULT_DASHBOARD_SETTINGS } from '../../../shared/dashboard/settings.ts';
import { resolveDashboardWidgets } from '../../../shared/dashboard/widgets.ts';
import { useApp, useSettings } from '../../core/app.ts';
import { useLive } from '../../core/queries.ts';

/** A dashboard's queries keep their figures on screen, and reload only as the dashboard's settings say. */
export const DASHBOARD_QUERY = { keepPrevious: true, live: false } as const;

export function useDashboardSettings(): DashboardSettings {
  const saved = useSettings().dashboard;
  return useMemo(() => ({ ...DEFAULT_DASHBOARD_SETTINGS, ...saved }), [saved]);
}

/** Calls `refresh` as the settings say. `at` is the time of the last call, or of opening. */
export function useDashboardLive(refresh: () => unknown): { at: Date; live: boolean } {
  const { live, refresh_seconds, on_change, pause_when_hidden } = useDashboardSettings();
  const at = useLive(refresh, {
    enabled: live,
    everyMs: refresh_seconds * 1000,
    onChange: on_change,
    pauseWhenHidden: pause_when_hidden,
  });
  return { at, live };
}

/**
 * Calls that come while a reload runs become one more reload after it. In a large shop changes can arrive faster
 * than the insights are read, and the requests would queue up in front of every other long read.
 */
export function useOneAtATime(reload: () => Promise<void>): () => Promise<void> {
  const state = useRef({ reload, running: false, again: false }).current;
  state.reload = reload;
  return async () => {
    state.again = true;
    if (state.running) return;
    state.running = true;
    while (state.again) {
      state.again = false;
      await state.reload();
    }
    state.running = false;
  };
}

export type Widgets = ReadonlySet<string>;

export function useWidgets(): Widgets {
  const { profile, session, modules } = useApp();
  const { layouts = {} } = useDashboardSettings();
  if (!profile || !session || !modules) return new Set();
  return new Set(
    resolveDashboardWidgets({
      profileWidgets: profile.dashboardWidgets.map(({ key }) => key),
      layouts,
      roles: session.roles,
      modules,
      permissions: session.permissions,
      isSuperAdmin: session.is_super_admin,
    }),
  );
}
