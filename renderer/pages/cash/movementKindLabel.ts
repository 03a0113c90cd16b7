/*
 * Names a cash movement's kind, passing the title-cased kind to tk along with the key.
 */
import type { Translator } from '../../../shared/i18n/translator.ts';
import { titleCase } from '../../core/formatting.ts';

export function movementKindLabel({ tk }: Translator, kind: string): string {
  return tk(`sales.cash.movement_kind.${kind}`, undefined, titleCase(kind));
}
