/*
 * Lets a user change a person's avatar to an uploaded or newly taken photo, a built-in picture, or
 * plain initials. Photos go through a check and are made square first; then all the choices meet
 * in one save function, which sends them to 'users.setAvatar'. The parent owns the current value
 * and receives the stored path back, so the picture changes only once the server has answered.
 */
import { Trash2, Upload } from 'lucide-react';
import { useRef } from 'react';

import {
  AVATAR_IMAGE_TYPES,
  AVATAR_STYLE_PREFIX,
  AVATAR_STYLES,
  avatarStyle,
  MAX_AVATAR_BYTES,
} from '../../../shared/users/avatars.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { TakePhotoButton } from '../../features/camera/index.ts';
import { Avatar, Button, Row, Stack, squarePicture, useAttempt, useToast } from '../../kit/index.ts';
import './users.css';

type Props = {
  /** None for the signed-in user. */
  userId?: number;
  name: string;
  /**
   * The stored path, either of a photo or of a built-in picture. Null means initials.
   */
  value: string | null;
  onChange: (stored: string | null) => void;
};

/** A person's photo or built-in picture. Every choice is saved at once. */
export function AvatarPicker({ userId, name, value, onChange }: Props) {
  const { t, tk } = useT();
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  const chooser = useRef<HTMLInputElement>(null);

  // A change holds an image or a style; an empty one clears the avatar, which both the remove
  // button and the initials choice rely on. onChange gets the path from the reply, not the data
  // that was sent.
  function save(change: { image?: string; style?: string }, done: string) {
    const send = async () =>
      onChange((await call('users.setAvatar', { user_id: userId, ...change })).avatar_path);
    return attempt(send, { done, failed: t('staff.avatar.not_changed') });
  }

  // The size limit applies to the file as chosen, before it is made square. The outer attempt
  // reports a picture that cannot be read, while the one inside save reports a change that could
  // not be stored, so each has its own message.
  async function upload(file: File) {
    const problem = problemWith(file);
    if (problem) {
      toast.push({
        title: t(`staff.avatar.${problem}`),
        body: t(`staff.avatar.${problem}_hint`),
        level: 'error',
      });
      return;
    }
    await attempt(async () => save({ image: await squarePicture(file) }, t('staff.avatar.saved')), {
      failed: t('staff.avatar.could_not_read'),
    });
  }

  // An empty value counts as null here, so the initials are marked as pressed. An uploaded photo
  // matches none of the choices, and then none is pressed.
  const choice = (path: string | null, label: string, choose: () => void) => (
    <button
      key={path}
      type="button"
      title={label}
      aria-pressed={path === (value || null)}
      disabled={busy}
      onClick={choose}
    >
      <Avatar name={name} path={path} size={40} decorative />
      <span className="visually-hidden">{label}</span>
    </button>
  );

  // The remove button is for photos only; a built-in picture is dropped by choosing the initials.
  // The file input is hidden, so the upload button opens it by a click through the ref.
  return (
    <div className="avatar-picker">
      <Avatar name={name} path={value} size={88} />
      <Stack gap="s">
        <Row>
          <Button type="button" icon={Upload} loading={busy} onClick={() => chooser.current?.click()}>
            {t('staff.avatar.upload')}
          </Button>
          <TakePhotoButton facing="user" disabled={busy} onPhoto={upload} />
          {value && !avatarStyle(value) && (
            <Button
              type="button"
              variant="subtle"
              icon={Trash2}
              disabled={busy}
              onClick={() => save({}, t('staff.avatar.removed'))}
            >
              {t('staff.avatar.remove')}
            </Button>
          )}
        </Row>
        <input
          ref={chooser}
          type="file"
          hidden
          aria-label={t('staff.avatar.file')}
          accept={AVATAR_IMAGE_TYPES.join(',')}
          onChange={({ target }) => {
            // The file must be taken out first, because clearing the input's value also empties
            // its list of files.
            const file = target.files?.[0];
            // Otherwise choosing the same file again raises no event.
            target.value = '';
            if (file) void upload(file);
          }}
        />
        <p className="field-hint">{t('staff.avatar.hint')}</p>
        <Row role="group" aria-label={t('staff.avatar.choose')} className="avatar-choices">
          {choice(null, t('staff.avatar.initials'), () => save({}, t('staff.avatar.showing_initials')))}
          {AVATAR_STYLES.map(({ key, label }) =>
            choice(AVATAR_STYLE_PREFIX + key, tk(`staff.avatar.style.${key}`, undefined, label), () =>
              save({ style: key }, t('staff.avatar.chosen')),
            ),
          )}
        </Row>
      </Stack>
    </div>
  );
}

/**
 * Returns the part of the translation key that names the problem, or null for an acceptable file.
 * Each result needs a title and a "_hint" text. The type is tested first, so a large file of the
 * wrong type is reported for its type, and a file of exactly the maximum size passes.
 */
function problemWith(file: File) {
  if (!AVATAR_IMAGE_TYPES.some((type) => type === file.type)) return 'wrong_type';
  return file.size > MAX_AVATAR_BYTES ? 'too_large' : null;
}
