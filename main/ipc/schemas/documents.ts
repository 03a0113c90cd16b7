import { z } from 'zod';

import { id } from './parts.ts';

const document = { html: z.string(), name: z.string().max(300) };

export const documentSchemas = {
  'documents.pdf': () => z.object(document),
  'documents.share': () => z.object(document),
  'sales.receiptContact': () => z.object({ id }),
  'sales.sendReceipt': () =>
    z.object({ id, channel: z.enum(['email', 'whatsapp']), recipient: z.string().max(200) }),
};
