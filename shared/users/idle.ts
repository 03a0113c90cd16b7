/** After how many idle minutes a signed-in person is signed out, unless the business says otherwise. */
export const DEFAULT_IDLE_MINUTES = 30;
export const MAX_IDLE_MINUTES = 1440;
/** How long before the limit the warning shows. */
export const IDLE_WARNING_SECONDS = 60;
export const IDLE_PRESETS = [5, 10, 15, 30, 60, 120, 240, 480] as const;

export type IdleSettings = {
  readonly idle_minutes?: number;
  /** 0: managers have the same limit as everybody. */
  readonly manager_idle_minutes?: number;
};

/** In minutes; 0 signs nobody out. */
export function idleLimitFor(security: IdleSettings, isManager: boolean): number {
  const own = security.manager_idle_minutes ?? 0;
  if (isManager && own > 0) return own;
  return Math.max(0, security.idle_minutes ?? DEFAULT_IDLE_MINUTES);
}
