/*
 * Measurement profiles, measurements, body photos and reminder texts are created or changed here
 * for customers picked from the database. Seeding runs in the prepare step, before actions that
 * look up templates. Measuring needs a profile to exist already.
 */
import { seedFashionDefaults } from '../../../services/atelier/defaults.ts';
import type { DomainActions } from '../computer.ts';

/**
 * Profiles go to customers who are not walk-ins, while a photo may be attached to any customer, as
 * that lookup has no condition.
 */
export const measurementActions: DomainActions = {
  modules: ['atelier', 'production'],
  // Every computer seeds by itself, and the copies must become one row each.
  prepare: async ({ shop }) => seedFashionDefaults(shop.ctx(null)),
  actions: {
    'add a measurement profile': ({ shop, any, unique }) =>
      shop.call('atelier.saveProfile', {
        customer_id: any('customers', 'is_walk_in = 0').id,
        label: unique('Person'),
        template_id: any('measurement_templates').id,
      }),
    'measure somebody': ({ shop, any, int }) =>
      shop.call('atelier.recordMeasurements', {
        profile_id: any('measurement_profiles').id,
        values: [{ field_code: 'waist', value: int(25, 45) }],
      }),
    'attach a body photo': ({ shop, any, unique }) =>
      shop.call('atelier.addAttachment', {
        entity: 'customer',
        entity_id: any('customers').id,
        kind: 'body',
        path: unique('photo'),
      }),
    'reword a reminder': ({ shop, any, unique }) =>
      shop.call('atelier.saveReminder', { id: any('reminder_templates').id, body: unique('Hello') }),
  },
};
