/*
 * Describes what the gym channels answer with, mostly as database rows with joined or computed
 * fields added. A membership row gains its customer's name and phone, then its standing and days
 * left; members are built from those, and the answer at the door carries a member.
 */
import type { BookingStatus, DoorOutcome, MembershipStatus, Standing } from '../../../shared/gym/gym.ts';
import type { Tables } from '../../db/tables.ts';

/**
 * Keyed by channel name. Booking calls answer with the whole class, so the caller gets the new
 * list and count together.
 */
export interface GymAnswers {
  'gym.plans': GymPlan[];
  'gym.savePlan': GymPlan;
  'gym.archivePlan': { ok: true };
  'gym.members': GymMember[];
  'gym.member': MemberDetail;
  'gym.createPending': GymMembership;
  'gym.startRenewal': GymMembership;
  'gym.freeze': GymMembership;
  'gym.unfreeze': GymMembership;
  'gym.cancel': GymMembership;
  'gym.setAutoRenew': GymMembership;
  'gym.checkIn': DoorResult;
  'gym.removeCheckIn': { ok: true };
  'gym.checkins': GymCheckin[];
  'gym.classes': GymClass[];
  'gym.saveClass': GymClass;
  'gym.cancelClass': GymClass;
  'gym.book': GymClass;
  'gym.setBooking': GymClass;
  'gym.insights': GymInsights;
  'gym.remindDues': { queued: number };
}

export type GymPlan = Tables['gym_plans'] & { active_members: number };

/**
 * The row's own status type is taken out first, because an intersection would keep both.
 */
export type MembershipRow = Omit<Tables['gym_memberships'], 'status'> & {
  status: MembershipStatus;
  customer_name: string;
  customer_phone: string | null;
};

/**
 * Both added fields depend on the day they were worked out for, see `hydrate`. A membership that
 * ends on the 10th has 3 days left on the 8th.
 */
export type GymMembership = MembershipRow & {
  standing: Standing;
  /** Today and the last day both count. */
  days_left: number;
};

export type GymMember = Pick<Tables['customers'], 'name' | 'phone' | 'email' | 'code'> & {
  customer_id: number;
  /**
   * `currentOf` can pick an expired or cancelled membership, so a value here doesn't mean that the
   * member may train.
   */
  current: GymMembership | null;
  /** Sold, and waiting to be paid at the till. */
  pending: GymMembership | null;
  standing: Standing;
  last_visit_at: string | null;
  visits_30d: number;
};

export type MemberDetail = GymMember & { history: GymMembership[] };

export type GymCheckin = Omit<Tables['gym_checkins'], 'outcome'> & {
  outcome: DoorOutcome;
  customer_name: string;
  user_name: string | null;
};

/**
 * The check-in is present even when `admitted` is false.
 */
export type DoorResult = { checkin: GymCheckin; member: GymMember; admitted: boolean };

export type GymClassBooking = {
  id: number;
  customer_id: number;
  customer_name: string;
  status: BookingStatus;
  booked_at: string;
};

export type GymClass = Tables['gym_classes'] & {
  trainer_name: string | null;
  bookings: GymClassBooking[];
  /** The bookings that are not cancelled. */
  booked: number;
};

export type GymInsights = {
  active_members: number;
  renewals_due: number;
  expired_last_30d: number;
  visits_today: number;
  visits_30d: number;
  /** The visits of the last 30 days for each of the 24 hours. */
  by_hour: number[];
  drifting: Pick<GymMember, 'customer_id' | 'name' | 'last_visit_at'>[];
};
