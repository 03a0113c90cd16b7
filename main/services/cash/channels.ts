/*
 * Connects the cash channels to the functions that do the work, each with the permission it asks
 * for. Most handlers pass the input straight on, while those for the current shift, a movement and
 * a report put the answer together here from the shift and its report.
 */
import { serve } from '../../ipc/registry.ts';
import { colleaguesShifts, currentShift, joinShift, shiftOpenedHere } from './drawer.ts';
import { cashPlaces } from './places.ts';
import { shiftReportHtml } from './printedReport.ts';
import { recordCashMovement } from './recordCashMovement.ts';
import { shiftReport } from './report.ts';
import { closeShift, listShifts, openShift } from './shifts.ts';

/** Whoever enters a sale's return, an expense, a payment or wages, with a drawer of their own or without one. */
const ENTERS_CASH = [
  ...(['cash.movement', 'pos.use', 'sale.view', 'customer.credit', 'expense.create'] as const),
  ...(['supplier.manage', 'workforce.manage', 'payroll.approve'] as const),
  ...(['equipment.use', 'equipment.manage', 'accounting.post'] as const),
];

/** None asks for a module: the till needs a shift in every shop. */
export function registerCashHandlers(): void {
  const shifts = { permission: 'cash.shift' } as const;
  // Opens the channel to both groups. Whose shift it may be is decided further in, where a cashier
  // is refused the shift of another.
  const anyShift = { permission: ['cash.shift', 'cash.shift.any'] } as const;

  serve('cash.currentShift', shifts, (ctx) => {
    const shift = currentShift(ctx);
    // Colleagues' shifts are looked up when the user has none, or has one from another device.
    const colleagues = shift?.device_id === ctx.deviceId ? [] : colleaguesShifts(ctx);
    return shift
      ? { shift, report: shiftReport(ctx, shift.id), colleagues }
      : { shift, report: null, colleagues };
  });
  serve('cash.openShift', shifts, (ctx, { opening_float, note }) => openShift(ctx, opening_float, note));
  serve('cash.joinShift', { permission: 'cash.shift.any' }, joinShift);
  serve('cash.closeShift', anyShift, closeShift);
  serve('cash.places', { permission: ENTERS_CASH }, cashPlaces);
  // The movement is recorded first, so the report that goes back already counts it. `once` keeps a
  // repeated request from being recorded twice.
  serve('cash.movement', { permission: 'cash.movement', once: true }, (ctx, movement) =>
    shiftReport(ctx, recordCashMovement(ctx, movement)),
  );
  serve('cash.shifts', anyShift, listShifts);
  serve('cash.shiftReport', anyShift, (ctx, { id }) => ({
    ...shiftReport(ctx, id),
    opened_here: shiftOpenedHere(ctx, id) !== null,
  }));
  serve('cash.shiftReportHtml', anyShift, (ctx, { id }) => ({ html: shiftReportHtml(ctx, id) }));
}
