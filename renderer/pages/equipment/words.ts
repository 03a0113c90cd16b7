/*
 * Turns the labels and condition codes of equipment into translated words and badge tones, with a
 * fallback for values it does not know.
 */
import { ASSET_TYPES } from '../../../shared/fashion/equipment.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { titleCase } from '../../core/formatting.ts';

/** The services send the English label of a kind. */
export function typeWord({ tk }: Translator, label: string): string {
  // The label leads back to a key, and the key to the translation. A label that is not in
  // ASSET_TYPES is returned unchanged.
  const key = ASSET_TYPES.find((type) => type.label === label)?.key;
  return key ? tk(`fashion.asset_type.${key}`, undefined, label) : label;
}

export function conditionWord({ tk }: Translator, condition: string): string {
  return tk(`fashion.condition.${condition}`, undefined, titleCase(condition));
}

const CONDITION_TONES = new Map<string, StatusTone>([
  ['good', 'ok'],
  ['fair', 'warn'],
  ['needs_service', 'warn'],
  ['under_repair', 'bad'],
  ['damaged', 'bad'],
]);

/**
 * A condition missing from the map is neutral, so a new code shows without a warning colour.
 */
export function conditionTone(condition: string): StatusTone {
  return CONDITION_TONES.get(condition) ?? 'neutral';
}
