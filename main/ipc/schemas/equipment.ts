/*
 * Checks what is sent to register, change and assign equipment, to plan and log its maintenance,
 * and to record faults, repairs, incidents and fuel. The small builders above the table return
 * single fields or groups of fields that the channels spread into their objects, so a change to
 * one of them reaches each channel that uses it. Service, repair and fuel take their payment
 * fields from one such group, while registering names its payer with a different set of values.
 */
import { z } from 'zod';

import { INCIDENT_KINDS } from '../../../shared/fashion/equipment.ts';
import {
  calendarDay,
  customFieldValues,
  drawerCash,
  empty,
  id,
  isoDate,
  isoDateTime,
  label,
  money,
  optionalId,
} from './parts.ts';

/**
 * Trimmed before it is measured, so spaces around 80 characters do not break text(80). Null, a
 * missing value and an empty string pass.
 */
const text = (longest: number) => z.string().trim().max(longest).nullish();
/**
 * Zero passes. Whether a reading may be missing or null is left to each channel: equipment.hours
 * demands one, equipment.logService accepts null.
 */
const meterReading = () => z.number().min(0).max(1_000_000);
/**
 * Zero passes, unlike for the cost of equipment.register and equipment.fuel, which has to be
 * positive.
 */
const cost = () => money.min(0).optional();
/** Where the money for it comes from, and the branch whose expense it is: without one, the payer's. */
const payment = () => ({
  paid_from: z.enum(['cash', 'bank']).optional(),
  branch_id: optionalId,
  ...drawerCash(),
});

/**
 * Shared by register and update. A warranty date may be an empty string as well as null, so a
 * cleared field is not refused as a malformed day.
 */
const details = () => ({
  serial_no: text(80),
  supplier_id: optionalId,
  warranty_until: calendarDay.or(z.literal('')).nullish(),
  location: text(80),
  note: text(500),
  custom_fields: customFieldValues.optional(),
});

/**
 * equipment.list turns missing input into {}, so its handler gets an object, whereas equipment.due
 * passes undefined on. The two paid_from lists do not mix: register takes 1000, 1010 or 2000, and
 * "cash" is refused there.
 */
export const equipmentSchemas = {
  'equipment.list': () => z.object({ includeDisposed: z.boolean().optional() }).default({}),
  'equipment.get': () => z.object({ id }),
  'equipment.register': () =>
    z.object({
      name: label,
      asset_type: z.string().trim().min(1).max(40),
      cost: money.positive(),
      salvage: cost(),
      purchase_date: calendarDay,
      life_months: z.int().min(1).max(600),
      /** Cash, the bank, or owed to the supplier. */
      paid_from: z.enum(['1000', '1010', '2000']).optional(),
      ...drawerCash(),
      assigned_user_id: optionalId,
      run_hours: meterReading().optional(),
      ...details(),
    }),
  'equipment.update': () =>
    z.object({
      id,
      name: label.optional(),
      asset_type: z.string().trim().max(40).optional(),
      condition: z.enum(['good', 'fair', 'needs_service', 'under_repair', 'damaged']).optional(),
      ...details(),
    }),
  'equipment.assign': () => z.object({ asset_id: id, user_id: id.nullable(), note: text(200) }),
  'equipment.hours': () => z.object({ asset_id: id, hours: meterReading() }),

  'equipment.saveSchedule': () =>
    z.object({
      id: optionalId,
      asset_id: id,
      task: label,
      interval_days: z.int().min(1).max(3650).nullish(),
      interval_hours: z.number().positive().max(100_000).nullish(),
      last_done_at: isoDateTime.nullish(),
      is_active: z.boolean().optional(),
    }),
  'equipment.logService': () =>
    z.object({
      maintenance_id: id,
      /** When it was last done, as far as the person knew. With a later one, theirs may be the same. */
      last_done_at: z.string().max(40).nullish(),
      hours: meterReading().nullish(),
      cost: cost(),
      note: text(500),
      ...payment(),
    }),
  'equipment.due': () => empty.optional(),

  'equipment.reportFault': () => z.object({ asset_id: id, fault: z.string().trim().min(1).max(500) }),
  'equipment.updateRepair': () =>
    z.object({
      id,
      status: z.enum(['in_repair', 'fixed', 'written_off']).optional(),
      technician: text(120),
      vendor: text(120),
      parts: text(500),
      cost: cost(),
      ...payment(),
    }),
  'equipment.incident': () =>
    z.object({ asset_id: id, kind: z.enum(INCIDENT_KINDS), note: text(500), cost: cost() }),
  'equipment.incidents': () => empty.optional(),

  'equipment.fuel': () =>
    z.object({
      asset_id: optionalId,
      litres: z.number().positive().max(100_000),
      cost: money.positive(),
      hours_run: z.number().min(0).max(1000).optional(),
      note: text(300),
      ...payment(),
    }),
  'equipment.costs': () => z.object({ from: isoDate, to: isoDate }),
};
