/*
 * Checks the requests for measurement templates, clients' profiles, recorded measurements and
 * attachments. A template lists its fields with optional limits, and a recording sends pairs of
 * field code and value for one profile. These schemas don't compare a value with the template's
 * limits, and `confirm_out_of_range` is passed on beside the values.
 */
import { z } from 'zod';

import { ATTACHMENT_ENTITIES, ATTACHMENT_KINDS } from '../../../shared/fashion/attachments.ts';
import { PROFILE_GENDERS, TEMPLATE_GENDERS } from '../../../shared/fashion/measurements.ts';
import { id, isoDateTime, label, optionalId } from './parts.ts';

const notes = () => z.string().trim().max(1000).nullish();
/**
 * Either limit may be missing or null. The two aren't compared with each other, so a min above the
 * max passes here.
 */
const inches = () => z.number().min(0).max(500).nullish();
/**
 * An owner is named by its kind and its id together, and adding an attachment extends this same
 * pair.
 */
const attachedTo = () => z.object({ entity: z.enum(ATTACHMENT_ENTITIES), entity_id: id });

/**
 * In a template a field's code may be left out, but a recorded value must name one. A missing
 * `garment` becomes an empty string.
 */
export const measurementSchemas = {
  'atelier.templates': () => z.object({ includeInactive: z.boolean().optional() }).default({}),
  'atelier.saveTemplate': () =>
    z.object({
      id: optionalId,
      name: label,
      garment: z.string().trim().max(120).default(''),
      gender: z.enum(TEMPLATE_GENDERS),
      is_active: z.boolean().optional(),
      fields: z
        .array(z.object({ code: z.string().trim().max(40).optional(), label, min: inches(), max: inches() }))
        .min(1, 'Add at least one measurement')
        .max(60),
    }),

  'atelier.client': () => z.object({ customer_id: id }),
  'atelier.profiles': () => z.object({ customer_id: id }),
  'atelier.profile': () => z.object({ id }),
  'atelier.saveProfile': () =>
    z.object({
      id: optionalId,
      customer_id: id,
      label,
      template_id: optionalId,
      gender: z.enum(PROFILE_GENDERS).nullish(),
      notes: notes(),
    }),
  'atelier.recordMeasurements': () =>
    z.object({
      profile_id: id,
      unit: z.enum(['in', 'cm']).optional(),
      values: z
        .array(z.object({ field_code: z.string().trim().min(1).max(40), value: z.number().min(0).max(1000) }))
        .max(80),
      notes: notes(),
      measured_at: isoDateTime.nullish(),
      confirm_out_of_range: z.boolean().optional(),
    }),
  'atelier.compare': () => z.object({ a: id, b: id }),

  'atelier.attachments': attachedTo,
  'atelier.addAttachment': () =>
    attachedTo().extend({
      kind: z.enum(ATTACHMENT_KINDS),
      path: z.string().trim().min(1).max(500),
      caption: z.string().trim().max(300).nullish(),
    }),
  'atelier.removeAttachment': () => z.object({ id }),
};
