import { z } from 'zod';

import { id, optionalId } from './parts.ts';

const within = (least: number, most: number) => z.number().min(least).max(most);
const wholeWithin = (least: number, most: number) => z.int().min(least).max(most);

/** The product fields that a label can show. */
const FIELDS = [
  'business',
  'name',
  'variant',
  'category',
  'price',
  'wholesale',
  'barcode',
  'code',
  'sku',
  'date',
  'expiry',
  'batch',
  'collection',
  'style',
  'custom',
] as const;

const block = z.object({
  field: z.enum(FIELDS),
  show: z.boolean(),
  /** In points. */
  size: within(0, 72),
  weight: z.literal([400, 600, 700, 800, 900]).optional(),
  align: z.enum(['left', 'center', 'right']).optional(),
  uppercase: z.boolean().optional(),
  text: z.string().max(120).optional(),
  box: z
    .object({ x: within(-5, 300), y: within(-5, 300), w: within(1, 300), h: within(0.5, 300) })
    .optional(),
});

const barcode = z.object({
  symbology: z.enum([
    'auto',
    'code128',
    'ean13',
    'ean8',
    'upca',
    'upce',
    'code39',
    'itf',
    'itf14',
    'codabar',
  ]),
  /** The narrowest bar. */
  module: within(0.15, 2),
  height: within(3, 120),
  showText: z.boolean(),
  textSize: within(4, 24),
  ratio: within(2, 3),
  quietZone: within(0, 30),
});

/** A label's design, in millimetres. Designs of earlier versions lack the fields from `gapY` on. */
const labelTemplate = () =>
  z.object({
    name: z.string().max(80),
    width: within(10, 300),
    height: within(10, 300),
    padding: within(0, 30),
    gap: within(0, 30),
    page: z.enum(['a4', 'letter', 'roll']),
    columns: wholeWithin(0, 20),
    border: z.boolean(),
    blocks: z.array(block).max(20),
    barcode,
    gapY: within(0, 30).optional(),
    rows: wholeWithin(0, 40).optional(),
    marginTop: within(0, 60).optional(),
    marginSide: within(0, 60).optional(),
    offsetX: within(-10, 10).optional(),
    offsetY: within(-10, 10).optional(),
    dpi: wholeWithin(150, 1200).optional(),
    stock: z.string().max(40).optional(),
    freeform: z.boolean().optional(),
  });

export const labelSchemas = {
  'labels.saveTemplate': () =>
    z.object({
      id: optionalId,
      name: z.string().trim().min(1).max(80),
      is_default: z.boolean().optional(),
      config: labelTemplate(),
    }),
  'labels.render': () =>
    z.object({
      items: z.array(z.looseObject({ product_id: id, quantity: wholeWithin(1, 5000).optional() })).max(1000),
      template: labelTemplate(),
      skip: wholeWithin(0, 1000).optional(),
      alignment: z.boolean().optional(),
      bare: z.boolean().optional(),
    }),
};
