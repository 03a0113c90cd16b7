/*
 * Turns material kinds, quantities and signs into display text, so the register, the drawer, the
 * editor and the costs word them alike.
 */
import { MATERIAL_KINDS } from '../../../shared/fashion/production.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { number } from '../../core/formatting.ts';
import { codeWord } from '../../features/atelier/index.ts';

export function kindWord(words: Translator, kind: string): string {
  return codeWord(words, 'fashion.material_type', kind);
}

export function kindOptions(words: Translator) {
  return MATERIAL_KINDS.map((value) => ({ value, label: kindWord(words, value) }));
}

/**
 * Trimming removes the gap left by a missing unit, so 12 without one reads "12".
 */
export function onHandText({ on_hand, unit_name }: { on_hand: number; unit_name: string | null }): string {
  return `${number(on_hand)} ${unit_name ?? ''}`.trim();
}

/** "+" before a rise. */
export function signed(value: number, text: string): string {
  // Zero and negative values return the text untouched, so a minus must already be in it.
  return value > 0 ? `+${text}` : text;
}
