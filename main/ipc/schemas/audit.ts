/*
 * Describes the filters of the audit list on top of the shared paging fields, with action held to
 * the same limits as search.
 */
import { id, isoDate, page } from './parts.ts';

export const auditSchemas = {
  'audit.list': () =>
    page.extend({
      user_id: id.optional(),
      action: page.shape.search,
      from: isoDate.optional(),
      to: isoDate.optional(),
    }),
};
