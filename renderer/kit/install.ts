import { installSoundUnlock } from '../theme/sound/playCue.ts';
import { installNumberSelect } from './numberSelect.ts';
import { installPressEffects } from './pressEffects.ts';
import { installTableSort } from './tableSort.ts';
import { installTabReveal } from './tabReveal.ts';
import { installTouchKeyboard } from './touchKeyboard.ts';

/** The behaviours that every control of the page shares; called once when the page starts. */
export function installPageBehaviours(): void {
  installTabReveal();
  installPressEffects();
  installTouchKeyboard();
  installNumberSelect();
  installTableSort();
  installSoundUnlock();
}
