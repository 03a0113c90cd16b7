import { DEFAULT_FASHION_STAGES, type FashionStage } from './stages.ts';

/** What a fashion house can make, with the workshop that each needs. */
export const FASHION_SUBTYPES = [
  { key: 'bespoke', label: 'Bespoke', hint: 'Made to one client’s measurements', module: 'atelier' },
  { key: 'rtw', label: 'Ready-to-wear', hint: 'Styles made in sizes for the rail', module: 'production' },
  { key: 'bridal', label: 'Bridal', hint: 'Wedding gowns, fittings and trains', module: 'atelier' },
  {
    key: 'aso_ebi',
    label: 'Aso-Ebi / group',
    hint: 'One fabric, many guests, one leader',
    module: 'atelier',
  },
  { key: 'alterations', label: 'Alterations', hint: 'Taking in, letting out, repairs', module: 'atelier' },
  {
    key: 'uniforms',
    label: 'Uniforms / corporate',
    hint: 'Batches for schools and companies',
    module: 'production',
  },
  { key: 'kids', label: 'Kids', hint: 'Children’s wear in standard sizes', module: 'production' },
  {
    key: 'accessories',
    label: 'Accessories',
    hint: 'Caps, bags, beads and fascinators',
    module: 'production',
  },
] as const;
export type FashionSubtype = (typeof FASHION_SUBTYPES)[number]['key'];

/** The workshops that the chosen kinds switch on; both when nothing is chosen. */
export function fashionModules(chosen: readonly string[]): { atelier: boolean; production: boolean } {
  const needs = (module: 'atelier' | 'production') =>
    chosen.length === 0 ||
    FASHION_SUBTYPES.some((subtype) => subtype.module === module && chosen.includes(subtype.key));
  return { atelier: needs('atelier'), production: needs('production') };
}

export const MATERIAL_KINDS = [
  'fabric',
  'lining',
  'interlining',
  'trim',
  'embellishment',
  'packaging',
  'composite',
] as const;
export type MaterialKind = (typeof MATERIAL_KINDS)[number];

export type MeasurementUnit = 'in' | 'cm';

export type FashionSettings = {
  subtypes: readonly FashionSubtype[];
  /** Of measurements recorded without a unit of their own. */
  unit: MeasurementUnit;
  deposit_percent: number;
  /** A garment is handed over only when paid in full; a manager can still release one. */
  pickup_requires_balance: boolean;
  /** Days 0 (Sunday) to 6. */
  hours: { open: string; close: string; days: readonly number[] };
  pay_model: 'salary' | 'piece_rate' | 'commission' | 'mixed' | 'hourly';
  messaging: 'none' | 'whatsapp' | 'sms' | 'both';
  stages: readonly FashionStage[];
  /** An open order due within this many hours is at risk. */
  at_risk_hours: number;
  remeasure_months: number;
  express_surcharge_percent: number;
  rush_surcharge_percent: number;
  /** Of the money paid, when an order is cancelled. */
  cancellation_keep_percent: number;
  alteration_warranty_days: number;
  uncollected_after_days: number;
  storage_fee_after_days: number;
  /** Minor units; 0 charges nothing. */
  storage_fee_per_day: number;
  /** For costing sheets whose bill of materials gives none. */
  overhead_percent: number;
  target_margin_percent: number;
};

export const DEFAULT_FASHION_SETTINGS: FashionSettings = {
  subtypes: ['bespoke', 'rtw'],
  unit: 'in',
  deposit_percent: 50,
  pickup_requires_balance: true,
  hours: { open: '09:00', close: '18:00', days: [1, 2, 3, 4, 5, 6] },
  pay_model: 'mixed',
  messaging: 'whatsapp',
  stages: DEFAULT_FASHION_STAGES,
  at_risk_hours: 48,
  remeasure_months: 6,
  express_surcharge_percent: 25,
  rush_surcharge_percent: 50,
  cancellation_keep_percent: 30,
  alteration_warranty_days: 14,
  uncollected_after_days: 14,
  storage_fee_after_days: 30,
  storage_fee_per_day: 0,
  overhead_percent: 15,
  target_margin_percent: 40,
};
