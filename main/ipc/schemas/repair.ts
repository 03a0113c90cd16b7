import { z } from 'zod';
import { REPAIR_STATUSES } from '../../../shared/repair/jobs.ts';
import {
  beforeCount,
  customFieldValues,
  drawer,
  id,
  optionalId,
  page,
  signedQuantity,
  unroundedMoney,
} from './parts.ts';

const text = (longest: number) => z.string().max(longest).nullish();

/** What is written down at booking and can be corrected later. */
const details = () =>
  z.object({
    brand: text(80),
    model: text(120),
    serial_no: text(120),
    imei: text(40),
    accessories: text(500),
    technician_id: optionalId,
    estimate: unroundedMoney.nullish(),
    promised_at: text(40).refine((at) => !at || !Number.isNaN(Date.parse(at))),
    custom_fields: customFieldValues.optional(),
  });

export const repairSchemas = {
  'repair.jobs': () =>
    page
      .extend({
        status: z.string().max(40).optional(),
        active: z.boolean().optional(),
        technicianId: optionalId,
        unassigned: z.boolean().optional(),
      })
      .prefault({}),
  'repair.get': () => z.object({ id }),
  'repair.create': () =>
    details().extend({
      customer_id: id,
      device_type: z.string().max(120),
      complaint: z.string().max(2000),
      deposit: unroundedMoney.nullish(),
      deposit_method_id: optionalId,
    }),
  // Fields that are left out keep their value. The diagnosis becomes the note of a cart line, and is as long.
  'repair.update': () =>
    details().extend({
      id,
      diagnosis: text(500),
      labour_charge: unroundedMoney.nullish(),
      deposit: unroundedMoney.nullish(),
    }),
  'repair.setStatus': () =>
    z.object({
      id,
      status: z.enum(REPAIR_STATUSES),
      note: text(500),
      refund: z.boolean().optional(),
      refund_method_id: optionalId,
      drawer,
      authorized_by: optionalId,
    }),
  'repair.addPart': () =>
    z.object({
      job_id: id,
      product_id: optionalId,
      variant_id: optionalId,
      name: text(200),
      quantity: signedQuantity,
      unit_price: unroundedMoney.min(0).nullish(),
      unit_cost: unroundedMoney.min(0).nullish(),
      /** The numbers of the pieces from stock. Pieces without one are not named. */
      serials: z.array(z.string().max(80)).max(5000).optional(),
      before_count: beforeCount,
      authorized_by: optionalId,
    }),
  'repair.removePart': () => z.object({ part_id: id }),
  'repair.technicians': () => z.object({}).optional(),
  'repair.jobCardHtml': () => z.object({ id }),
};
