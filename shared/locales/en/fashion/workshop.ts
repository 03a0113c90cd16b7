/*
 * Builds part of the fashion wording from the tables that hold the English labels, so a label is
 * written once, and adds the fixed texts by hand.
 */
import { ASSET_TYPES } from '../../../fashion/equipment.ts';
import { MEN, WOMEN } from '../../../fashion/measurements.ts';
import { BATCH_LABELS, QC_CHECKLIST } from '../../../fashion/production.ts';
import { wordKey } from '../../../i18n/wordKey.ts';
import { textsFrom, textsFromWords } from '../fromTables.ts';

/**
 * Only the asset type keys and the handwritten ones are known to the type checker. A label in both
 * MEN and WOMEN yields the same key and text twice, which leaves one entry.
 */
export const workshop = {
  ...textsFrom(ASSET_TYPES, (type) => [[`fashion.asset_type.${type.key}`, type.label]]),
  ...textsFromWords([...MEN, ...WOMEN], ({ label }) => [[`fashion.measure_field.${wordKey(label)}`, label]]),
  ...textsFromWords(QC_CHECKLIST, (item) => [[`fashion.qc.${wordKey(item)}`, item]]),
  ...textsFromWords(Object.entries(BATCH_LABELS), ([status, label]) => [
    [`fashion.batch_status.${status}`, label],
  ]),
  'fashion.material_type.fabric': 'Fabric',
  'fashion.material_type.lining': 'Lining',
  'fashion.material_type.interlining': 'Interlining',
  'fashion.material_type.trim': 'Trim',
  'fashion.material_type.embellishment': 'Embellishment',
  'fashion.material_type.packaging': 'Packaging',
  'fashion.material_type.composite': 'Composite',
  'fashion.production.kids': 'Kids',
  'fashion.production.one_size': 'One size',
} as const;
