/*
 * Connects appointments to the rest of the program: it offers them to the till as trade work and
 * serves the diary's channels. The channels share one module and permission, and the three that
 * write are also limited by who owns the booking.
 */
import { after, done, serve } from '../../ipc/registry.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { saveAppointment, saveAppointmentDetails, setAppointmentStatus } from './appointments.ts';
import { appointmentWork } from './billing.ts';
import { comingBookings, dayDiary } from './diary.ts';
import { serviceProducts } from './serviceProducts.ts';

const diary = { module: 'appointments', permission: 'customer.view' } as const;

export function registerAppointmentHandlers(): void {
  registerTradeProvider(appointmentWork);

  serve('appointments.day', diary, (ctx, { day }) => dayDiary(ctx, day));
  serve('appointments.coming', diary, (ctx, { staff_user_id }) => comingBookings(ctx, staff_user_id));
  serve('appointments.save', { ...diary, once: true }, saveAppointment);
  serve('appointments.services', diary, serviceProducts);
  serve('appointments.saveDetails', diary, after(saveAppointmentDetails, done));
  serve('appointments.setStatus', diary, (ctx, { id, status }) => {
    setAppointmentStatus(ctx, id, status);
    return done();
  });

  for (const verb of ['save', 'saveDetails', 'setStatus'] as const) {
    // The owner is read from the stored row, not from what was sent, so naming oneself in the
    // input does not help. Bookings with nobody assigned stay open to others, as they are in the
    // day's diary.
    ownRecordsOnly(`appointments.${verb}`, {
      entity: 'appointment',
      orUnowned: true,
      owners: 'SELECT staff_user_id AS o FROM appointments WHERE id = ?',
    });
  }
}
