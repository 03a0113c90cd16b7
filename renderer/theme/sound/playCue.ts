import { CUE_NAMES, CUES, type CueName } from './cues.ts';
import { createSoundEngine, type SoundPreferences } from './engine.ts';
import { SOUND_PACK_NAMES, SOUND_PACKS } from './packs.ts';

/** The page's one engine. */
const engine = createSoundEngine();

export function playCue(cue: CueName): boolean {
  return engine.play(cue);
}

/** Follows the saved sound settings; the theme calls it with every change that the store takes in. */
export function configureSound(settings: SoundPreferences): void {
  const allOn = Object.fromEntries(CUE_NAMES.map((cue) => [cue, true]));
  engine.configure({ ...settings, cues: { ...allOn, ...settings.cues } });
}

/** Lets the first cue sound at once: the browser allows it only after a press. Installed once. */
export function installSoundUnlock(): void {
  const unlock = () => engine.unlock();
  document.addEventListener('pointerdown', unlock, { capture: true, once: true });
  document.addEventListener('keydown', unlock, { capture: true, once: true });
  // The first sound output makes the page wait up to half a second for the system's audio, and with it the
  // person's first key. Asking for the devices wakes it beforehand, without anybody waiting.
  requestIdleCallback(() => void navigator.mediaDevices?.enumerateDevices().catch(() => {}));
}

const sound = {
  play: playCue,
  preview: engine.preview,
  cues: CUE_NAMES,
  catalogue: CUES,
  packs: SOUND_PACK_NAMES,
  packCatalogue: SOUND_PACKS,
};

export function useSound(): typeof sound {
  return sound;
}

/** Put on a plain clickable element, it answers a press as a button of the kit does. */
export const pressCue = { onPointerDown: () => void playCue('press') };
