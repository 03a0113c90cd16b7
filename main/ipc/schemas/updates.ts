/*
 * Gives the calls about updates their input schema, the same empty one throughout.
 */
import { empty } from './parts.ts';

export const updateSchemas = {
  'updates.status': () => empty,
  'updates.check': () => empty,
  'updates.download': () => empty,
  'updates.install': () => empty,
  'updates.openDownload': () => empty,
  'updates.hostVersion': () => empty,
};
