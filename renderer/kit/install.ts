/*
 * Runs the installers of page-wide behaviour in turn; those for touch, number fields and pasting
 * listen on document or window, so fields rendered later are covered too.
 */
import { installSoundUnlock } from '../theme/sound/playCue.ts';
import { installPressEffects } from './buttons/pressEffects.ts';
import { installTabReveal } from './choices/tabReveal.ts';
import { installNumberSelect } from './inputs/numberSelect.ts';
import { installPastedText } from './inputs/pastedText.ts';
import { installTouchKeyboard } from './keyboard/touchKeyboard.ts';
import { installScanner } from './keyboard/useBarcodeScanner.ts';
import { installStrayInput } from './strayInput.ts';
import { installTableSort } from './tables/tableSort.ts';

/** The behaviours that every control of the page shares; called once when the page starts. */
export function installPageBehaviours(): void {
  installTabReveal();
  installPressEffects();
  installTouchKeyboard();
  installNumberSelect();
  // Listens on window while the event bubbles, so a paste that a field already handled with
  // preventDefault is left alone.
  installPastedText();
  installStrayInput();
  installScanner();
  installTableSort();
  installSoundUnlock();
}
