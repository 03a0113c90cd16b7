export const USUAL_HORIZON_DAYS = 60;
const MAX_HORIZON_DAYS = 365;

/** How many days ahead the expiry desk looks. */
export function horizonDays(wanted: number | null | undefined): number {
  return Math.min(MAX_HORIZON_DAYS, Math.max(1, Math.round(wanted ?? USUAL_HORIZON_DAYS)));
}
