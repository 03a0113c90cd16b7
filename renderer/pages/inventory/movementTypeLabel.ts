import type { Translator } from '../../../shared/i18n/translator.ts';
import { statusInEnglish } from '../../../shared/statuses.ts';

/** A kind of movement in plain words. One that this version does not know may come from another device. */
export function movementTypeLabel({ tk }: Translator, type: string): string {
  return tk(`inventory.history.movement.${type}`, undefined, statusInEnglish(type));
}
