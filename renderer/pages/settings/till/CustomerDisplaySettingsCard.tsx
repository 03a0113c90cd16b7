/*
 * Sets what the customer's display shows: its mode, its waiting times and the pictures and videos
 * it plays. The card has a form of its own, in which the seconds are kept as text while they are
 * typed and become numbers within limits on leaving the field and on saving. Added files are
 * stored at once, one by one, but enter the form as a list of media that still has to be saved
 * with the rest. MediaList orders and removes entries, and AddMedia appends to the same field.
 */
import { ArrowDown, ArrowUp, Film, ImagePlus, Trash2 } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../../../shared/rounding.ts';
import {
  type CustomerDisplayMedium,
  DEFAULT_CUSTOMER_DISPLAY,
} from '../../../../shared/sales/customerDisplay.ts';
import { call } from '../../../core/calls.ts';
import { appKind } from '../../../core/hostVersion.ts';
import { blobBase64, IMAGE_USES, optimiseImage } from '../../../core/images.ts';
import { useT } from '../../../core/language.ts';
import { failureNotice } from '../../../core/refusals.ts';
import { TakePhotoButton } from '../../../features/camera/index.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import {
  Button,
  beginImageUpload,
  Field,
  FormGrid,
  Icon,
  IconButton,
  logoSrc,
  moveItem,
  NumberField,
  Row,
  Segmented,
  useToast,
} from '../../../kit/index.ts';

/**
 * Applies to the whole list, not to one choice of files.
 */
const MOST_MEDIA = 30;
/**
 * Limits what the file chooser offers. It covers both kinds that storeMedium tells apart.
 */
const MEDIA_TYPES = 'image/png,image/jpeg,image/gif,image/webp,video/mp4,video/webm,video/quicktime';

/**
 * Text that is no number counts as 0, and 0 is allowed here. '5000' becomes 3600.
 */
const idleSeconds = (text: string) => clamp(Number(text) || 0, 0, 3600);
/**
 * An empty field, '0' or unreadable text gives the default, because all of them are falsy as
 * numbers. Other values are brought into the range: '1' becomes 2 and '500' becomes 120.
 */
const slideSeconds = (text: string) => clamp(Number(text) || DEFAULT_CUSTOMER_DISPLAY.slide_seconds, 2, 120);

export function CustomerDisplaySettingsCard() {
  const { t } = useT();
  const settings = useSettings();
  const { mode, media, idle_seconds, slide_seconds } = settings.pos.customer_display;
  const form = useSettingsForm({
    initial: { mode, media, idle: String(idle_seconds), slide: String(slide_seconds) },
    // The limits are applied again here, since a save can come before the field has been left. The
    // media are copied into a new array because the form holds them as a read-only list.
    patch: ({ mode, media, idle, slide }) => ({
      pos: {
        customer_display: {
          mode,
          media: [...media],
          idle_seconds: idleSeconds(idle),
          slide_seconds: slideSeconds(slide),
        },
      },
    }),
  });

  const { values } = form;
  const desktop = appKind() === 'desktop';
  // The second part is false unless mirroring is chosen outside the desktop app, and is filtered
  // out before the texts are joined.
  const modeHint = [
    t(`settings.display.mode_${values.mode}_hint`),
    values.mode === 'mirror' && !desktop && t('settings.display.mirror_web_note'),
  ];
  return (
    <SettingsCard title={t('settings.display.title')} description={t('settings.display.intro')} form={form}>
      <Field label={t('settings.display.mode')} hint={modeHint.filter(Boolean).join(' ')}>
        <Segmented
          {...form.field('mode')}
          options={[
            { value: 'transaction', label: t('settings.display.mode_transaction') },
            { value: 'mirror', label: t('settings.display.mode_mirror') },
          ]}
        />
      </Field>
      {/* Brought within the limits on leaving the field: at each key, the 1 of 15 would already become 2. */}
      <FormGrid>
        <NumberField
          {...form.field('idle')}
          whole
          onBlur={() => form.set({ idle: String(idleSeconds(values.idle)) })}
          label={t('settings.display.idle')}
          hint={t('settings.display.idle_hint')}
        />
        <NumberField
          {...form.field('slide')}
          whole
          onBlur={() => form.set({ slide: String(slideSeconds(values.slide)) })}
          label={t('settings.display.slide')}
          hint={t('settings.display.slide_hint')}
        />
      </FormGrid>
      <Field
        group
        label={t('settings.display.media')}
        hint={t(desktop ? 'settings.display.media_hint' : 'settings.display.media_hint_web')}
      >
        <MediaList {...form.field('media')} />
      </Field>
      <AddMedia {...form.field('media')} />
    </SettingsCard>
  );
}

/**
 * The list is read-only, so both components must pass on a new array instead of changing this one.
 */
type MediaProps = {
  value: readonly CustomerDisplayMedium[];
  onChange: (media: readonly CustomerDisplayMedium[]) => void;
};

/**
 * The path is the key, so a row keeps its identity when it moves. An entry without a name shows
 * the last part of its path, split at either kind of slash: 'media/a.png' gives 'a.png'.
 */
function MediaList({ value: media, onChange }: MediaProps) {
  const { t } = useT();
  if (media.length === 0) return <p className="display-media-empty">{t('settings.display.empty')}</p>;
  return (
    <ol className="display-media">
      {media.map(({ path, kind, name }, place) => (
        <li key={path}>
          <span className="display-media-thumb">
            {kind === 'image' ? (
              <img src={logoSrc(path)} alt="" loading="lazy" />
            ) : (
              <Icon icon={Film} size={20} />
            )}
          </span>
          <span className="display-media-name">
            <strong>{name || path.split(/[\\/]/).at(-1)}</strong>
            <small>{t(`settings.display.kind_${kind}`)}</small>
          </span>
          <IconButton
            icon={ArrowUp}
            label={t('settings.display.move_up')}
            disabled={place === 0}
            onClick={() => onChange(moveItem(media, place, place - 1))}
          />
          <IconButton
            icon={ArrowDown}
            label={t('settings.display.move_down')}
            disabled={place === media.length - 1}
            onClick={() => onChange(moveItem(media, place, place + 1))}
          />
          <IconButton
            icon={Trash2}
            label={t('settings.display.remove')}
            onClick={() => onChange(media.toSpliced(place, 1))}
          />
        </li>
      ))}
    </ol>
  );
}

/**
 * Takes files from the chooser or from the camera; both go through add, and both buttons wait
 * while it is busy.
 */
function AddMedia({ value, onChange }: MediaProps) {
  const { t } = useT();
  const toast = useToast();
  const chooser = useRef<HTMLInputElement>(null);
  const [busy, setBusy] = useState(false);
  // The list may be reordered while a long video is being stored.
  const latest = useRef(value);
  // Runs after every render, so the ref follows each new list. The value that add closed over is
  // the one from when the upload began.
  useLayoutEffect(() => {
    latest.current = value;
  });

  // An empty choice returns before the busy state is set.
  async function add(files: readonly File[]) {
    if (files.length === 0) return;
    setBusy(true);
    const endUpload = beginImageUpload();
    const added: CustomerDisplayMedium[] = [];
    for (const file of files) {
      // The try stands inside the loop so that a failed file gets its own toast and the files
      // after it are still stored.
      try {
        added.push(await storeMedium(file));
      } catch (failure) {
        const title = t('settings.display.add_failed', { name: file.name });
        toast.push(failureNotice(title, failure));
      }
    }
    // Read after the last await. A list taken before the uploads would bring back entries that
    // were removed in the meantime and undo a new order.
    const all = [...latest.current, ...added];
    if (all.length > MOST_MEDIA) toast.push({ title: t('settings.display.media_full'), level: 'warning' });
    // The existing entries come first, so the newest are cut. With 28 in the list and 5 added, 33
    // is over the limit: the warning shows and the last 3 are left out.
    onChange(all.slice(0, MOST_MEDIA));
    endUpload();
    setBusy(false);
  }

  return (
    <Row>
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept={MEDIA_TYPES}
        onChange={({ target }) => {
          // The files are copied into an array before the input is cleared, because clearing it
          // also empties its file list.
          void add([...(target.files ?? [])]);
          // Without this, choosing the same file again would not fire a change event.
          target.value = '';
        }}
      />
      <Button type="button" icon={ImagePlus} loading={busy} onClick={() => chooser.current?.click()}>
        {t(busy ? 'settings.display.uploading' : 'settings.display.add')}
      </Button>
      <TakePhotoButton disabled={busy} onPhoto={(photo) => add([photo])} />
    </Row>
  );
}

/**
 * Pictures are reduced to the edge length for screens before they are sent; videos go unchanged.
 * Whatever is not marked as a video is treated as a picture, including a file with no type. Errors
 * pass to add, which reports them.
 */
async function storeMedium(file: File): Promise<CustomerDisplayMedium> {
  const kind = file.type.startsWith('video/') ? 'video' : 'image';
  const { blob, name } =
    kind === 'image'
      ? await optimiseImage(file, { maxEdge: IMAGE_USES.screen.edge })
      : { blob: file, name: file.name };
  return call('display.storeMedia', { name, kind, data: await blobBase64(blob) });
}
