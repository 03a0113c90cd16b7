/*
 * Edits what fills the media area of the sign-in screens and the colour laid over it. The `media`
 * prop decides which groups of fields appear, while changes go to the shared form through
 * `form.set` or the handlers of `form.field`. Picking another kind sets `media` alone, so the
 * picture, video or colours chosen earlier aren't cleared by it. The select spreads
 * `form.field('media')` first and then overrides its value and handler; that order makes it show
 * the prop and not the form's own value. The wash fields appear for every kind.
 */
import {
  MEDIA,
  PATTERNS,
  SIGN_IN_EXTRAS,
  SIGN_IN_MIN_WIDTH,
  type SignInMedia,
} from '../../../../shared/signIn/design.ts';
import { readableOverlay } from '../../../../shared/signIn/veil.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Button, Field, Input, SelectField, Slider, TextField, ToggleField } from '../../../kit/index.ts';
import { FilePick } from './FilePick.tsx';
import { SlideFields } from './SlideFields.tsx';
import type { SignInFormProps } from './signInForm.ts';

/**
 * Each value is both what the form stores and the end of its label key,
 * `settings.sign_in.fit.cover` for instance, so a new fit needs a translation too.
 */
const FITS = ['cover', 'contain'] as const;

/** What fills the media area, and the wash over it. */
export function BackgroundCard({ form, media }: SignInFormProps & { media: SignInMedia }) {
  const { t } = useT();
  return (
    <SettingsCard title={t('settings.sign_in.media')} description={t('settings.sign_in.media_hint')}>
      <SelectField
        {...form.field('media')}
        value={media}
        onChange={(media) => form.set({ media })}
        label={t('settings.sign_in.media_kind')}
        options={MEDIA.map((value) => ({ value, label: t(`settings.sign_in.media.${value}`) }))}
      />
      {media === 'image' && (
        <FilePick
          kind="image"
          label={t('settings.sign_in.picture')}
          hint={t('settings.sign_in.picture_hint', { width: SIGN_IN_MIN_WIDTH })}
          path={form.values.image_path}
          onStored={([{ path, small }]) => form.set({ image_path: path, image_small_path: small })}
          onRemove={() => form.set({ image_path: null, image_small_path: null })}
        />
      )}
      {media === 'slides' && <SlideFields form={form} />}
      {media === 'video' && <VideoFields form={form} />}
      {(media === 'image' || media === 'slides' || media === 'video') && <PictureFraming form={form} />}
      {media === 'pattern' && (
        <SelectField
          {...form.field('pattern')}
          label={t('settings.sign_in.pattern')}
          options={PATTERNS.map((value) => ({ value, label: t(`settings.sign_in.pattern.${value}`) }))}
        />
      )}
      {(media === 'colour' || media === 'pattern') &&
        (['colour_from', 'colour_to'] as const).map((name) => (
          <ColourField
            key={name}
            {...form.field(name)}
            label={t(`settings.sign_in.${name}`)}
            onRemove={() => form.set({ [name]: null })}
          />
        ))}
      <WashFields form={form} />
    </SettingsCard>
  );
}

/**
 * Offers an uploaded video and a video address side by side; setting one doesn't clear the other.
 * The poster is a still picture with its own picker, of which only `path` is kept, whereas the
 * main picture also keeps its `small` version.
 */
function VideoFields({ form }: SignInFormProps) {
  const { t } = useT();
  // An absent address is `null` in the form but must be `''` in the text field, so it is converted
  // both ways. Typed text is trimmed on each change, and what is left empty becomes `null`: three
  // spaces store `null`, not blank text.
  const { video_path, video_url, poster_path } = form.values;
  return (
    <>
      <FilePick
        kind="video"
        label={t('settings.sign_in.video')}
        hint={t('settings.sign_in.video_hint')}
        path={video_path}
        onStored={([{ path }]) => form.set({ video_path: path })}
        onRemove={() => form.set({ video_path: null })}
      />
      <TextField
        name="video_url"
        value={video_url ?? ''}
        onChange={(text) => form.set({ video_url: text.trim() || null })}
        dir="ltr"
        maxLength={500}
        label={t('settings.sign_in.video_url')}
        hint={t('settings.sign_in.video_url_hint')}
      />
      <FilePick
        kind="image"
        label={t('settings.sign_in.poster')}
        hint={t('settings.sign_in.poster_hint')}
        path={poster_path}
        onStored={([{ path }]) => form.set({ poster_path: path })}
        onRemove={() => form.set({ poster_path: null })}
      />
      <ToggleField
        {...form.field('video_on_mobile')}
        label={t('settings.sign_in.video_on_mobile')}
        hint={t('settings.sign_in.video_on_mobile_hint')}
      />
    </>
  );
}

/**
 * Shared by pictures, slides and video, so one fit and one focal point serve all three kinds. Both
 * focal values are percentages from 0 to 100. The label already carries the number, hence
 * `hideValue` on the slider.
 */
function PictureFraming({ form }: SignInFormProps) {
  const { t } = useT();
  return (
    <>
      <SelectField
        {...form.field('image_fit')}
        label={t('settings.sign_in.fit')}
        options={FITS.map((value) => ({ value, label: t(`settings.sign_in.fit.${value}`) }))}
      />
      {(['focal_x', 'focal_y'] as const).map((name) => (
        <Slider
          key={name}
          {...form.field(name)}
          min={0}
          max={100}
          unit="%"
          hideValue
          label={t(`settings.sign_in.${name}`, { percent: form.values[name] })}
        />
      ))}
    </>
  );
}

/**
 * Sets the colour and the strength of the wash. The form keeps the strength as a fraction while
 * the slider works in whole percent up to 95, so the wash can't be made fully opaque here: moving
 * it to 40 stores 0.4.
 */
function WashFields({ form }: SignInFormProps) {
  const { t } = useT();
  const { overlay_colour, overlay_opacity } = form.values;
  // Rounding hides floating-point remainders: 0.29 * 100 gives 28.999999999999996, which would
  // otherwise reach the slider and its label.
  const percent = Math.round(overlay_opacity * 100);
  // The strength `readableOverlay` returns for this colour, in the same whole percent so that the
  // two can be compared. If the form holds 0.4 and the function returns 0.55, 55 is above 40 and
  // the hint names 55. A rise from 0.4 to 0.404 rounds to 40 and keeps the usual hint. This figure
  // feeds the hint alone; the form keeps what the user chose.
  const readable = Math.round(readableOverlay(overlay_colour, overlay_opacity).opacity * 100);
  return (
    <>
      <ColourField {...form.field('overlay_colour')} label={t('settings.sign_in.overlay_colour')} />
      <Slider
        value={percent}
        onChange={(next) => form.set({ overlay_opacity: next / 100 })}
        min={0}
        max={95}
        unit="%"
        hideValue
        label={t('settings.sign_in.overlay_opacity', { percent })}
        hint={
          readable > percent
            ? t('settings.sign_in.overlay_raised', { percent: readable })
            : t('settings.sign_in.overlay_hint')
        }
      />
    </>
  );
}

/**
 * `value` may be `null` for no colour. Without `onRemove` no Remove button is offered, as for the
 * wash colour, which can be changed here but not taken away.
 */
type ColourFieldProps = {
  label: string;
  value: string | null;
  onChange: (colour: string) => void;
  /** For a colour that may be left to the theme. */
  onRemove?: () => void;
};

/**
 * A colour input can't be empty, so with no value its swatch borrows the default wash colour while
 * the text beside it says that none is set. That borrowed colour is only shown: the form stays at
 * `null` until the user picks one. The code is isolated as left-to-right text so that it reads
 * correctly in a right-to-left language.
 */
function ColourField({ label, value, onChange, onRemove }: ColourFieldProps) {
  const { t } = useT();
  return (
    <Field label={label}>
      <div className="colour-row">
        <Input
          type="color"
          value={value ?? SIGN_IN_EXTRAS.overlay_colour}
          onChange={(event) => onChange(event.target.value)}
        />
        {value ? (
          <bdi className="colour-code" dir="ltr">
            {value}
          </bdi>
        ) : (
          t('settings.sign_in.colour_none')
        )}
        {value && onRemove && (
          <Button type="button" variant="subtle" onClick={onRemove}>
            {t('common.actions.remove')}
          </Button>
        )}
      </div>
    </Field>
  );
}
