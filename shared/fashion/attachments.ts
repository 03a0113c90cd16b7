/** The records that a picture can be attached to. */
export const ATTACHMENT_ENTITIES = [
  'customer',
  'measurement_version',
  'atelier_order',
  'atelier_order_line',
  'atelier_fitting',
  'production_batch',
  'asset',
] as const;
export type AttachmentEntity = (typeof ATTACHMENT_ENTITIES)[number];

export const ATTACHMENT_KINDS = [
  'body',
  'reference',
  'sketch',
  'swatch',
  'progress',
  'proof',
  'signature',
] as const;
