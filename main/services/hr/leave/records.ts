import type { LeaveStatus } from '../../../../shared/hr/leave.ts';
import type { Tables } from '../../../db/tables.ts';
import type { SavedFileResult } from '../../../platform/records.ts';

export type LeaveType = Tables['leave_types'];

export type Holiday = Pick<Tables['public_holidays'], 'id' | 'holiday_date' | 'name'>;

/** One person's days of one leave type in one leave year. */
export type LeaveBalance = Pick<LeaveType, 'name' | 'code' | 'colour' | 'paid'> & {
  leave_type_id: number;
  entitled: number;
  /** Adjustments by hand, and what was carried over. */
  adjusted: number;
  taken: number;
  pending: number;
  remaining: number;
};

/** Of another leave year than this one, the types of which the person has booked some. */
export type LeaveAhead = { start: string; end: string; balances: LeaveBalance[] };

export type LeaveRequest = Omit<Tables['leave_requests'], 'status'> & {
  status: LeaveStatus;
  full_name: string;
  leave_type: string;
  colour: string | null;
  decided_by_name: string | null;
  /** Whether the reader is the one to approve or decline it. */
  may_decide: boolean;
};

export type LeaveCalendarEntry = {
  kind: 'leave' | 'holiday' | 'birthday' | 'anniversary';
  date: string;
  end_date: string;
  title: string;
  user_id: number | null;
  status?: LeaveStatus;
  colour?: string | null;
};

export type LeaveAnswers = {
  'leave.types': LeaveType[];
  'leave.saveType': { id: number };
  'leave.holidays': Holiday[];
  'leave.saveHoliday': { id: number };
  'leave.balances': LeaveBalance[];
  'leave.adjust': { id: number };
  'leave.carryOver': { carried: number };
  'leave.days': { days: number };
  'leave.requests': LeaveRequest[];
  'leave.request': LeaveRequest;
  'leave.decide': LeaveRequest;
  'leave.cancel': LeaveRequest;
  'leave.calendar': LeaveCalendarEntry[];
  'leave.calendarFile': SavedFileResult;
};
