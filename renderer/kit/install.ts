import { installSoundUnlock } from '../theme/sound/playCue.ts';
import { installNumberSelect } from './inputs/numberSelect.ts';
import { installPressEffects } from './buttons/pressEffects.ts';
import { installTableSort } from './tables/tableSort.ts';
import { installTabReveal } from './choices/tabReveal.ts';
import { installTouchKeyboard } from './keyboard/touchKeyboard.ts';

/** The behaviours that every control of the page shares; called once when the page starts. */
export function installPageBehaviours(): void {
  installTabReveal();
  installPressEffects();
  installTouchKeyboard();
  installNumberSelect();
  installTableSort();
  installSoundUnlock();
}
