/*
 * Row shapes of the appointments and products tables as the booking services hand them out, and
 * the answers to the appointment channels, keyed by channel name.
 */
import type { AppointmentStatus } from '../../../shared/appointments/appointments.ts';
import type { Tables } from '../../db/tables.ts';

export interface AppointmentAnswers {
  'appointments.day': DiaryAppointment[];
  /** How many. */
  'appointments.coming': number;
  'appointments.save': number;
  'appointments.services': ServiceProduct[];
  'appointments.saveDetails': { ok: true };
  'appointments.setStatus': { ok: true };
}

/**
 * Omit drops the table's own `status` type, so only the shared one counts.
 */
export type Appointment = Omit<Tables['appointments'], 'status'> & { status: AppointmentStatus };

export type DiaryAppointment = Appointment & { staff_name: string | null; branch_name: string | null };

/** `selling_price` has the tax in it, as a booking's price does. */
export type ServiceProduct = Pick<Tables['products'], 'id' | 'name' | 'sku' | 'selling_price'>;
