/*
 * Connects the measurement channels to the functions that answer them, each with the permission it
 * needs. Reading needs `atelier.use`, recording measurements and saving profiles need
 * `atelier.measure`, and saving templates needs `atelier.manage`. The three attachment channels
 * also get a guard, which ties the pictures of an order to the visibility of that order.
 */
import { after, done, guard, serve } from '../../../ipc/registry.ts';
import {
  addAttachment,
  assertAttachmentsVisible,
  listAttachments,
  removeAttachment,
  requireAttachment,
} from './attachments.ts';
import { clientSummary, getProfile, listProfiles, saveProfile } from './profiles.ts';
import { listTemplates, saveTemplate } from './templates.ts';
import { compareVersions, recordMeasurements } from './versions.ts';

export function registerMeasurementHandlers(): void {
  const module = 'atelier';
  const use = { permission: 'atelier.use', module } as const;
  const measure = { permission: 'atelier.measure', module } as const;

  serve('atelier.templates', use, (ctx, { includeInactive }) => listTemplates(ctx, includeInactive));
  serve('atelier.saveTemplate', { permission: 'atelier.manage', module }, (ctx, input) => ({
    id: saveTemplate(ctx, input),
  }));

  serve('atelier.client', use, (ctx, { customer_id }) => clientSummary(ctx, customer_id));
  serve('atelier.profiles', use, (ctx, { customer_id }) => listProfiles(ctx, customer_id));
  serve('atelier.profile', use, (ctx, { id }) => getProfile(ctx, id));
  serve('atelier.saveProfile', measure, (ctx, input) => ({ id: saveProfile(ctx, input) }));
  serve('atelier.recordMeasurements', measure, recordMeasurements);
  serve('atelier.compare', use, (ctx, { a, b }) => compareVersions(ctx, a, b));

  serve('atelier.attachments', use, (ctx, { entity, entity_id }) => listAttachments(ctx, entity, entity_id));
  serve('atelier.addAttachment', use, (ctx, input) => ({ id: addAttachment(ctx, input) }));
  serve(
    'atelier.removeAttachment',
    { permission: 'atelier.order', module },
    after((ctx, { id }) => removeAttachment(ctx, id), done),
  );

  // Both inputs carry entity and entity_id, so they can be checked as they come. `void` drops the
  // result: a guard refuses by throwing.
  for (const channel of ['atelier.attachments', 'atelier.addAttachment'] as const) {
    guard(channel, (app, record) => void assertAttachmentsVisible(app.serviceContext(), record));
  }
  // The input here is only the id of the attachment, so its row is read first to learn which
  // record it belongs to.
  guard('atelier.removeAttachment', (app, { id }) => {
    const ctx = app.serviceContext();
    assertAttachmentsVisible(ctx, requireAttachment(ctx, id));
    return undefined;
  });
}
