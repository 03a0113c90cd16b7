/**
 * Patterns for a length of time in minutes, hours or both: 90 minutes, given as h 1 and m 30,
 * reads "1 h 30 min".
 */
export const durations = {
  'business.duration.minutes': '{m} min',
  'business.duration.hours': '{h} h',
  'business.duration.hours_minutes': '{h} h {m} min',
} as const;
