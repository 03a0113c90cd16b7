export const STANDINGS = [
  'active',
  'expiring',
  'expired',
  'frozen',
  'used_up',
  'cancelled',
  'pending',
  'none',
] as const;
/** How a member stands today. It follows from a membership's status, dates and visits, and is never stored. */
export type Standing = (typeof STANDINGS)[number];

export type MembershipStatus = 'pending' | 'active' | 'frozen' | 'cancelled';
export type DoorOutcome = 'ok' | 'warned' | 'override' | 'refused';

export const BOOKING_STATUSES = ['booked', 'attended', 'no_show', 'cancelled'] as const;
export type BookingStatus = (typeof BOOKING_STATUSES)[number];

/** How many members a list holds at most, with and without a search. */
export const MEMBERS_FOUND = 50;
export const MEMBERS_LISTED = 500;
