import { randomBytes } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { AVATAR_STYLE_PREFIX, avatarStyle, MAX_AVATAR_BYTES } from '../../../shared/users/avatars.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { writeFileAtomic } from '../../files.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { readDataUrl } from '../media/dataUrl.ts';
import { beginsLike } from '../media/signatures.ts';
import { requirePerson } from './person.ts';
import type { AvatarChange } from './records.ts';

/** A photo, else a drawn style, else the initials of the person's name. */
export function setAvatar(ctx: ServiceContext, input: ChannelData<'users.setAvatar'>): AvatarChange {
  const user = requireUser(ctx);
  const userId = input.user_id ?? user.id;
  if (userId !== user.id && !may(ctx, 'users.manage')) {
    const text = msg('errors.avatars.only_somebody_who_manages_users_change');
    throw new AppError('forbidden', text, undefined, 403);
  }
  const before = requirePerson(ctx.db, userId).avatar_path;
  const after = input.image ? storePhoto(input.image) : input.style ? chosenStyle(input.style) : null;
  try {
    ctx.db.transaction(() => {
      updateRow(ctx, 'users', userId, { avatar_path: after });
      const [was, is] = [{ avatar: described(before) }, { avatar: described(after) }];
      audit(ctx, 'user.avatar_changed', 'user', userId, was, is);
    });
  } catch (error) {
    removePhoto(after);
    throw error;
  }
  removePhoto(before);
  return { user_id: userId, avatar_path: after };
}

function chosenStyle(key: string): string {
  const value = AVATAR_STYLE_PREFIX + key;
  if (!avatarStyle(value)) throw invalid(msg('errors.avatars.avatar_not_one_choices'));
  return value;
}

/** The bytes tell what the picture is; the type that came with it is not looked at. */
function storePhoto(image: string): string {
  const bytes = Buffer.from(readDataUrl(image)?.base64 ?? '', 'base64');
  if (bytes.length > MAX_AVATAR_BYTES) throw invalid(msg('errors.avatars.picture_larger_than_5_mb_choose'));
  const kind = ['png', 'jpg', 'gif', 'webp'].find((one) => beginsLike(one, bytes));
  if (!kind) throw invalid(msg('errors.avatars.choose_png_jpg_webp_gif_picture'));
  const name = `avatar-${randomBytes(12).toString('hex')}.${kind}`;
  const { uploads } = platform().paths;
  mkdirSync(uploads, { recursive: true });
  writeFileAtomic(join(uploads, name), bytes);
  return name;
}

/** A photo that stays behind harms nobody. Whatever else an avatar names is not ours to delete. */
export function removePhoto(avatar: string | null): void {
  const name = avatar?.split(/[\\/]/).at(-1);
  if (!name?.startsWith('avatar-')) return;
  try {
    rmSync(join(platform().paths.uploads, name), { force: true });
  } catch {}
}

function described(avatar: string | null): string {
  if (!avatar) return 'initials';
  return avatar.startsWith(AVATAR_STYLE_PREFIX) ? avatar : 'photo';
}
