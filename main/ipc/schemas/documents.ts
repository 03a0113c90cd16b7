import { z } from 'zod';

/**
 * Plain fields, not a schema, so that documents.pdf can spread them and add `inline`.
 */
const document = { html: z.string(), name: z.string().max(300) };

export const documentSchemas = {
  'documents.pdf': () => z.object({ ...document, inline: z.boolean().optional() }),
  'documents.share': () => z.object(document),
};
