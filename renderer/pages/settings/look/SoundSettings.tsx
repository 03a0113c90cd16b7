/*
 * Edits the sound and motion settings in two cards, each with a form of its own, so one can be
 * saved without the other. In SoundCard a change of volume or pack also plays a sound, with the
 * new value passed along because nothing has been saved yet. PackChoice works on the same form as
 * SoundCard. MotionCard stores its values under the appearance settings and tries the press effect
 * on the whole window.
 */
import { Play } from 'lucide-react';
import { useState } from 'react';

import type { SoundSettings as Sound } from '../../../../shared/settings/device.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import {
  Button,
  ChoiceTile,
  ChoiceTiles,
  Field,
  type FormState,
  Section,
  Segmented,
  Slider,
  Stack,
  Toggle,
  ToggleField,
  useSound,
} from '../../../kit/index.ts';
import { useTryOut } from './useTryOut.ts';
import './look.css';

/**
 * The styles that can be picked. 'off' is a stored value too, but it is set by the toggle and so
 * has no place here.
 */
const PRESS_STYLES = ['ripple', 'wobble', 'pop'] as const;

/** A sale in brief, in milliseconds from its start. */
const DEMO_PHRASE = [
  ['scan', 0],
  ['transaction', 260],
  ['notification', 1050],
] as const;

/** The sounds and the motion of this computer. Everything can be tried before it is saved. */
export default function SoundSettings() {
  return (
    <>
      <SoundCard />
      <MotionCard />
    </>
  );
}

function SoundCard() {
  const { t, locale } = useT();
  const { preview, cues } = useSound();
  const form = useSettingsForm({ initial: useSettings().sound, patch: (sound) => ({ sound }) });
  const { enabled, volume, pack } = form.values;

  // The new volume is passed to preview directly, since the volume from form.values belongs to the
  // render before the change and would sound one step behind.
  function changeVolume(volume: number) {
    form.set({ volume });
    preview('press', volume, pack);
  }

  return (
    <SettingsCard title={t('settings.sound.title')} description={t('settings.sound.description')} form={form}>
      <ToggleField
        {...form.field('enabled')}
        label={t('settings.sound.play_sounds')}
        hint={t('settings.sound.play_sounds_hint')}
      />
      <Slider
        value={volume}
        onChange={changeVolume}
        min={0}
        max={100}
        step={5}
        unit="%"
        hideValue
        disabled={!enabled}
        label={t('settings.sound.volume_value', { volume })}
        aria-label={t('settings.sound.volume')}
        hint={t('settings.sound.volume_hint')}
      />
      <PackChoice form={form} />
      <Stack gap="xs">
        {cues.map((cue) => {
          // A cue with no entry in the form counts as on, because just an explicit false switches
          // it off. A toggle copies the other entries, as form.set is given the whole cues object.
          // The label is lower-cased by the rules of the chosen language for use inside the play
          // button's name.
          const label = t(`settings.sound.cue.${cue}`);
          return (
            <div key={cue} className="sound-cue">
              <Toggle
                checked={form.values.cues[cue] !== false}
                onChange={(on) => form.set({ cues: { ...form.values.cues, [cue]: on } })}
                disabled={!enabled}
                label={label}
                hint={t(`settings.sound.cue.${cue}_hint`)}
              />
              <PlayButton
                name={t('settings.sound.play_cue', { cue: label.toLocaleLowerCase(locale) })}
                onPlay={() => preview(cue, volume, pack)}
              />
            </div>
          );
        })}
      </Stack>
    </SettingsCard>
  );
}

function PackChoice({ form }: { form: FormState<Sound> }) {
  const { t } = useT();
  const { preview, packs } = useSound();
  const { volume } = form.values;
  // A stored pack that is no longer offered shows 'classic' as pressed. The form keeps the stored
  // name until a pack is chosen.
  const chosen = packs.find((pack) => pack === form.values.pack) ?? 'classic';

  // Plays the pack just picked, passed by hand because the form value of this render is still the
  // old one.
  function choose(pack: string) {
    form.set({ pack });
    preview('transaction', volume, pack);
  }

  // Plays the phrase in a pack without choosing it, so packs can be compared while the form stays
  // unchanged.
  function playDemo(pack: string) {
    // The timers are all set at once and each delay counts from the press, not from the sound
    // before: the transaction follows the scan by 260 ms, and the notification comes 790 ms later,
    // at 1050.
    for (const [cue, delay] of DEMO_PHRASE) window.setTimeout(() => preview(cue, volume, pack), delay);
  }

  return (
    <Section title={t('settings.sound.pack_title')} hint={t('settings.sound.pack_hint')}>
      <ChoiceTiles least={220}>
        {packs.map((pack) => {
          const label = t(`settings.sound.pack.${pack}`);
          return (
            <div key={pack} className="sound-pack">
              <ChoiceTile label={label} pressed={pack === chosen} onClick={() => choose(pack)}>
                <small>{t(`settings.sound.pack.${pack}_hint`)}</small>
              </ChoiceTile>
              <PlayButton
                name={t('settings.sound.pack_listen', { pack: label })}
                onPlay={() => playDemo(pack)}
              />
            </div>
          );
        })}
      </ChoiceTiles>
    </Section>
  );
}

/**
 * The visible text is the same on each button, so name tells screen readers which cue or pack it
 * plays.
 */
function PlayButton({ name, onPlay }: { name: string; onPlay: () => void }) {
  const { t } = useT();
  return (
    <Button type="button" size="sm" variant="subtle" icon={Play} aria-label={name} onClick={onPlay}>
      {t('settings.sound.play')}
    </Button>
  );
}

function MotionCard() {
  const { t } = useT();
  const stored = useSettings().appearance;
  // Takes two fields out of appearance, so a save here carries neither theme nor font and leaves
  // those to their own page.
  const form = useSettingsForm({
    initial: { animations: stored.animations, press_effect: stored.press_effect },
    patch: (appearance) => ({ appearance }),
  });
  const { animations, press_effect } = form.values;
  // Remembers the style while the effect is off, as 'off' overwrites it in the form. With 'wobble'
  // set, switching off and on again gives 'wobble'; if the page opens with 'off', switching on
  // gives 'ripple'.
  const [lastStyle, setLastStyle] = useState(press_effect === 'off' ? 'ripple' : press_effect);
  // Puts the unsaved effect on the document, so that pressing things in this window shows it.
  useTryOut('press_effect', press_effect);

  return (
    <SettingsCard
      title={t('settings.sound.motion_title')}
      description={t('settings.sound.motion_description')}
      form={form}
    >
      <ToggleField
        {...form.field('animations')}
        label={t('settings.sound.animate')}
        hint={t('settings.sound.animate_hint')}
      />
      <Toggle
        checked={press_effect !== 'off'}
        onChange={(on) => form.set({ press_effect: on ? lastStyle : 'off' })}
        disabled={!animations}
        label={t('settings.sound.press_effects')}
        hint={t(
          animations ? 'settings.sound.press_effects_hint' : 'settings.sound.press_effects_needs_motion',
        )}
      />
      {animations && press_effect !== 'off' && (
        <Field label={t('settings.sound.press_style')} hint={t(`settings.sound.press.${press_effect}_hint`)}>
          <Segmented
            value={press_effect}
            onChange={(style) => {
              // Both must be set: the form value is what gets saved, and the remembered style is
              // what the toggle returns to.
              form.set({ press_effect: style });
              setLastStyle(style);
            }}
            options={PRESS_STYLES.map((value) => ({ value, label: t(`settings.sound.press.${value}`) }))}
          />
        </Field>
      )}
    </SettingsCard>
  );
}
