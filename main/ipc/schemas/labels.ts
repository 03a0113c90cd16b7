/*
 * Checks requests to save, render and delete label templates, and to get product labels as HTML.
 * The exported object maps channel names to functions that build a Zod schema. The builders for a
 * block, a barcode and a whole template nest in one another, so saving and rendering hold a
 * template to the same limits, most of which come from the shared template module.
 */
import { z } from 'zod';

import {
  BARCODE_BOUNDS,
  LABEL_ALIGNMENTS,
  LABEL_BOUNDS,
  LABEL_FIELDS,
  LABEL_PAGES,
  LABEL_WEIGHTS,
  MAX_BLOCKS,
} from '../../../shared/labels/template.ts';
import { SYMBOLOGY_KEYS } from '../../../shared/printing/barcodes/symbologies.ts';
import { empty, id, optionalId } from './parts.ts';

type Bounds = readonly [least: number, most: number];
/**
 * Both ends pass, and so do fractions between them: with [0.5, 300], 0.5 and 12.25 pass and 300.1
 * is refused.
 */
const within = ([least, most]: Bounds) => z.number().min(least).max(most);
const wholeWithin = ([least, most]: Bounds) => z.int().min(least).max(most);

/**
 * A block may lack its `box`, but a box that is given needs all four numbers. Each is checked
 * alone: x may be as low as -5, and x plus w isn't compared with the label's width.
 */
const block = () =>
  z.object({
    field: z.enum(LABEL_FIELDS),
    show: z.boolean(),
    size: within(LABEL_BOUNDS.size),
    weight: z.literal(LABEL_WEIGHTS).optional(),
    align: z.enum(LABEL_ALIGNMENTS).optional(),
    uppercase: z.boolean().optional(),
    text: z.string().max(120).optional(),
    box: z
      .object({ x: within([-5, 300]), y: within([-5, 300]), w: within([1, 300]), h: within([0.5, 300]) })
      .optional(),
  });

/**
 * No field is optional here, so a template whose barcode lacks one of them is refused as a whole.
 */
const barcode = () =>
  z.object({
    symbology: z.enum(['auto', ...SYMBOLOGY_KEYS]),
    module: within(BARCODE_BOUNDS.module),
    height: within(BARCODE_BOUNDS.height),
    showText: z.boolean(),
    textSize: within(BARCODE_BOUNDS.textSize),
    ratio: within(BARCODE_BOUNDS.ratio),
    quietZone: within(BARCODE_BOUNDS.quietZone),
  });

/** A `LabelTemplate`. Those of earlier versions lack the fields from `gapY` on. */
const labelTemplate = () =>
  z.object({
    name: z.string().max(80),
    width: within(LABEL_BOUNDS.width),
    height: within(LABEL_BOUNDS.height),
    padding: within(LABEL_BOUNDS.padding),
    gap: within(LABEL_BOUNDS.gap),
    page: z.enum(LABEL_PAGES),
    columns: wholeWithin(LABEL_BOUNDS.columns),
    border: z.boolean(),
    blocks: z.array(block()).max(MAX_BLOCKS),
    barcode: barcode(),
    gapY: within(LABEL_BOUNDS.gapY).optional(),
    rows: wholeWithin(LABEL_BOUNDS.rows).optional(),
    marginTop: within(LABEL_BOUNDS.marginTop).optional(),
    marginSide: within(LABEL_BOUNDS.marginSide).optional(),
    offsetX: within(LABEL_BOUNDS.offsetX).optional(),
    offsetY: within(LABEL_BOUNDS.offsetY).optional(),
    dpi: wholeWithin(LABEL_BOUNDS.dpi).optional(),
    stock: z.string().max(40).optional(),
    freeform: z.boolean().optional(),
  });

const wantedLabel = () => z.object({ product_id: id, copies: wholeWithin([1, 5000]).optional() });

/**
 * A saved template's own name is trimmed before its length is checked, while the one inside
 * `config` stays as sent. Only `labels.render` takes variant and batch ids: `products.labelHtml`
 * drops them as unknown keys.
 */
export const labelSchemas = {
  'labels.templates': () => empty,
  'labels.saveTemplate': () =>
    z.object({
      id: optionalId,
      name: z.string().trim().max(80),
      is_default: z.boolean().optional(),
      config: labelTemplate(),
    }),
  'labels.deleteTemplate': () => z.object({ id }),
  'labels.render': () =>
    z.object({
      items: z.array(wantedLabel().extend({ variant_id: optionalId, batch_id: optionalId })).max(5000),
      template: labelTemplate(),
      skip: wholeWithin([0, 1000]).optional(),
      alignment: z.boolean().optional(),
      bare: z.boolean().optional(),
    }),
  'products.labelHtml': () =>
    z.object({
      items: z.array(wantedLabel()).max(5000),
      width: within(LABEL_BOUNDS.width).optional(),
      height: within(LABEL_BOUNDS.height).optional(),
      showPrice: z.boolean().optional(),
      showBarcode: z.boolean().optional(),
    }),
};
