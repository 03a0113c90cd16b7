/*
 * Lists the kinds of work a fashion house can take on, the shape of its settings and a full set of
 * default values. The option lists are constants and the types are derived from them, so a new
 * entry widens its type without a second edit. fashionModules reads the list of kinds to turn the
 * chosen ones into the workshops they need.
 */
import { DEFAULT_FASHION_STAGES, type FashionStage } from './stages.ts';

/** What a fashion house can make, and the workshop that each kind of work needs. */
export const FASHION_SUBTYPES = [
  {
    key: 'bespoke',
    label: 'Bespoke',
    hint: 'Made to one client’s measurements',
    module: 'atelier',
  },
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

/**
 * The union of the keys above. Without `as const` on the list it would be plain string.
 */
export type FashionSubtype = (typeof FASHION_SUBTYPES)[number]['key'];

/** The workshops that these kinds of work need; both while none is chosen. */
export function fashionModules(subtypes: readonly string[]): { atelier: boolean; production: boolean } {
  // An empty choice asks for both workshops, but a key that is not in the list asks for neither.
  // So ['kids'] gives production alone, and ['bespoke', 'rtw'] gives both.
  const needs = (module: 'atelier' | 'production') =>
    subtypes.length === 0 ||
    FASHION_SUBTYPES.some((subtype) => subtype.module === module && subtypes.includes(subtype.key));
  return { atelier: needs('atelier'), production: needs('production') };
}

export const FASHION_PAY_MODELS = ['salary', 'piece_rate', 'commission', 'mixed', 'hourly'] as const;
export const FASHION_MESSAGING = ['none', 'whatsapp', 'sms', 'both'] as const;

/**
 * Percentages are written as 50 for a half, not 0.5. Readonly reaches one level deep, which is why
 * the lists and the hours are marked again.
 */
export type FashionSettings = Readonly<{
  subtypes: readonly FashionSubtype[];
  unit: 'in' | 'cm';
  deposit_percent: number;
  pickup_requires_balance: boolean;
  /** "HH:MM", and the working days from 0 for Sunday. */
  hours: Readonly<{ open: string; close: string; days: readonly number[] }>;
  pay_model: (typeof FASHION_PAY_MODELS)[number];
  /** Beside e-mail; "both" is WhatsApp and SMS. */
  messaging: (typeof FASHION_MESSAGING)[number];
  stages: readonly FashionStage[];
  at_risk_hours: number;
  remeasure_months: number;
  express_surcharge_percent: number;
  rush_surcharge_percent: number;
  /** Of the money paid, when an order is cancelled. */
  cancellation_keep_percent: number;
  alteration_warranty_days: number;
  uncollected_after_days: number;
  storage_fee_after_days: number;
  /** Minor units. */
  storage_fee_per_day: number;
  overhead_percent: number;
  target_margin_percent: number;
}>;

/**
 * One shared object that is readonly to the compiler but not frozen at run time: copy it before
 * changing a field. Its stages are the same array that stages.ts exports.
 */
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
