/*
 * Defines which body measurements a garment asks for, and judges the values taken. Templates pick
 * their fields by code from one table for men and one for women, so a field's label and range are
 * written once per table. Ranges stay in inches and are converted only when a value is checked.
 * Separate helpers turn a label into a code and tell when a person should be measured again.
 */
import { addMonths } from '../days.ts';
import { tidyQuantity } from '../quantity.ts';
import type { FashionSettings } from './settings.ts';

/** A measurement with its plausible range in whole inches, both ends included. */
export type MeasurementField = { code: string; label: string; min?: number | null; max?: number | null };

/**
 * The type parameter keeps each code as a literal. With a plain string, `MenCode` and `WomenCode`
 * would accept any text, and a misspelt code in a template would compile.
 */
const field = <Code extends string>(code: Code, label: string, min: number, max: number) => ({
  code,
  label,
  min,
  max,
});

export const MEN = [
  field('neck', 'Neck', 10, 24),
  field('chest', 'Chest', 20, 70),
  field('shoulder', 'Shoulder', 10, 30),
  field('sleeve', 'Sleeve', 10, 40),
  field('round_sleeve', 'Round sleeve / bicep', 6, 26),
  field('wrist', 'Wrist', 4, 14),
  field('top_length', 'Top length', 15, 60),
  field('stomach', 'Stomach', 20, 70),
  field('waist', 'Waist', 18, 70),
  field('hip', 'Hip', 20, 75),
  field('thigh', 'Thigh', 10, 45),
  field('knee', 'Knee', 8, 30),
  field('trouser_length', 'Trouser length', 20, 50),
  field('ankle', 'Ankle / bottom', 6, 25),
  field('inseam', 'Inseam', 15, 40),
  field('cap', 'Cap', 18, 26),
] as const;

/**
 * A code is unique only within its table: 'sleeve' runs from 3 to 35 inches here, but from 10 to
 * 40 in `MEN`.
 */
export const WOMEN = [
  field('bust', 'Bust', 20, 70),
  field('under_bust', 'Under-bust', 18, 60),
  field('bust_point', 'Bust point', 5, 20),
  field('nipple_to_nipple', 'Nipple to nipple', 4, 16),
  field('shoulder_to_bust', 'Shoulder to bust', 5, 20),
  field('shoulder_to_waist', 'Shoulder to waist', 10, 30),
  field('waist', 'Waist', 18, 70),
  field('hip', 'Hip', 20, 75),
  field('half_length', 'Half length', 10, 30),
  field('full_length', 'Full length', 30, 70),
  field('gown_length', 'Gown length', 20, 70),
  field('skirt_length', 'Skirt length', 10, 50),
  field('sleeve', 'Sleeve', 3, 35),
  field('armhole', 'Armhole', 10, 30),
  field('round_sleeve', 'Round sleeve', 6, 26),
] as const;

type MenCode = (typeof MEN)[number]['code'];
type WomenCode = (typeof WOMEN)[number]['code'];

/**
 * Filtering the table keeps its order, whatever the order of the arguments, and a repeated code
 * adds no second field.
 */
const men = (...codes: MenCode[]) => MEN.filter(({ code }) => codes.includes(code));
const menWithout = (...codes: MenCode[]) => MEN.filter(({ code }) => !codes.includes(code));
const women = (...codes: WomenCode[]) => WOMEN.filter(({ code }) => codes.includes(code));
const womenWithout = (...codes: WomenCode[]) => WOMEN.filter(({ code }) => !codes.includes(code));

/** The measurements that a kind of garment needs. */
export type MeasurementTemplate = {
  name: string;
  garment: string;
  gender: 'male' | 'female';
  fields: readonly MeasurementField[];
};

/**
 * Gown and Bridal hold the `WOMEN` table itself, not a copy, so changing that array at run time
 * would reach both.
 */
export const DEFAULT_MEASUREMENT_TEMPLATES: readonly MeasurementTemplate[] = [
  { name: 'Agbada', garment: 'Agbada', gender: 'male', fields: MEN },
  { name: 'Kaftan', garment: 'Kaftan', gender: 'male', fields: menWithout('knee', 'cap') },
  { name: 'Senator', garment: 'Senator', gender: 'male', fields: menWithout('knee', 'inseam', 'cap') },
  { name: 'Suit', garment: 'Suit', gender: 'male', fields: menWithout('cap') },
  {
    name: 'Shirt',
    garment: 'Shirt',
    gender: 'male',
    fields: men('neck', 'chest', 'shoulder', 'sleeve', 'round_sleeve', 'wrist', 'top_length', 'stomach'),
  },
  {
    name: 'Trouser',
    garment: 'Trouser',
    gender: 'male',
    fields: men('waist', 'hip', 'thigh', 'knee', 'trouser_length', 'ankle', 'inseam'),
  },
  { name: 'Gown', garment: 'Gown', gender: 'female', fields: WOMEN },
  {
    name: 'Skirt & Blouse',
    garment: 'Skirt & Blouse',
    gender: 'female',
    fields: womenWithout('full_length', 'gown_length'),
  },
  {
    name: 'Iro & Buba',
    garment: 'Iro & Buba',
    gender: 'female',
    fields: women(
      'bust',
      'under_bust',
      'shoulder_to_waist',
      'waist',
      'hip',
      'half_length',
      'full_length',
      'skirt_length',
      'sleeve',
      'armhole',
      'round_sleeve',
    ),
  },
  { name: 'Bridal', garment: 'Bridal gown', gender: 'female', fields: WOMEN },
];

/** Whether a measurement is plausible. The field's bounds are inches; a missing one does not limit. */
export function measurementInRange(
  { min, max }: Pick<MeasurementField, 'min' | 'max'>,
  value: number,
  unit: FashionSettings['unit'],
): boolean {
  // The bound is converted, not the value: 24 inches becomes 60.96 cm, so a neck of 60.96 cm
  // passes and one of 62 doesn't.
  const bound = (inches: number) => tidyQuantity(inches * (unit === 'cm' ? 2.54 : 1));
  return (min == null || value >= bound(min)) && (max == null || value <= bound(max));
}

export const TEMPLATE_GENDERS = ['male', 'female', 'unisex'] as const;
export const PROFILE_GENDERS = ['male', 'female', 'other'] as const;

/** The code of a measurement that has none yet: "Round sleeve" is "round_sleeve". Letters of any script count. */
export function codeOf(label: string): string {
  // NFKC makes full-width and plain letters give the same code. Combining marks count as part of a
  // word, or scripts that write vowels with them would be split. A label without a letter or digit
  // has no match and gives an empty code.
  const words =
    label
      .normalize('NFKC')
      .toLowerCase()
      .match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  // Codes hold 40 characters. The cut must not leave half of a surrogate pair.
  return words
    .join('_')
    .slice(0, 40)
    .replace(/[\ud800-\udbff]$/, '');
}

/** Measurements taken at or before this moment have reached the re-measure age. Both moments are ISO timestamps. */
export function remeasureCutoff(months: number, at: string): string {
  // The day moves and the time of day is carried over: 6 months before 2026-07-15T10:00:00Z is
  // 2026-01-15T10:00:00Z. So `at` must start with a ten-character date.
  return addMonths(at, -months) + at.slice(10);
}

/** A person who was never measured has nothing to renew. */
export function needsRemeasure(
  measuredAt: string | null | undefined,
  months: number,
  at = new Date().toISOString(),
): boolean {
  // An absent or unreadable date parses to NaN, and a comparison with NaN is false. A measurement
  // taken exactly at the cutoff is already due.
  return Date.parse(measuredAt ?? '') <= Date.parse(remeasureCutoff(months, at));
}
