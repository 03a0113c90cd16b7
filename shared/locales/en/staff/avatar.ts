/*
 * Builds the wording for choosing, uploading and removing a person's picture. Fixed messages are
 * written out by hand, while the names of the built-in picture styles are derived from the shared
 * style table, so that table stays the single source for their labels. Both parts end up in one
 * flat object, looked up by full key.
 */
import { AVATAR_STYLES } from '../../../users/avatars.ts';
import { textsFrom } from '../fromTables.ts';

/**
 * The generated entries are spread last, so they would replace a fixed text with the same key.
 * None clash now, because generated keys begin with "staff.avatar.style." and no handwritten key
 * does. Each style yields one pair: its key completes the name and its label becomes the text, so
 * changing a style's key also changes the key of its text. The 5 MB limit and the list of picture
 * formats are plain words repeated in several messages. They do not follow the real check, so
 * change them together with it.
 */
export const staffAvatar = {
  'staff.avatar.unknown': 'Unknown person',
  'staff.avatar.unreadable': 'This picture could not be read. Choose another one.',
  'staff.avatar.upload': 'Upload a photo',
  'staff.avatar.file': 'Photo file',
  'staff.avatar.remove': 'Remove photo',
  'staff.avatar.hint': 'PNG, JPEG, WebP or GIF, up to 5 MB. Or choose one of these:',
  'staff.avatar.choose': 'Built-in pictures',
  'staff.avatar.initials': 'Initials',
  'staff.avatar.wrong_type': 'That file is not a picture we can use',
  'staff.avatar.wrong_type_hint': 'Choose a PNG, JPEG, WebP or GIF file.',
  'staff.avatar.too_large': 'That picture is too large',
  'staff.avatar.too_large_hint': 'Choose one of 5 MB or less.',
  'staff.avatar.could_not_read': 'Could not read the picture',
  'staff.avatar.not_changed': 'The picture was not changed',
  'staff.avatar.saved': 'Photo saved',
  'staff.avatar.removed': 'Photo removed',
  'staff.avatar.showing_initials': 'Showing initials',
  'staff.avatar.chosen': 'Picture changed',
  ...textsFrom(AVATAR_STYLES, ({ key, label }) => [[`staff.avatar.style.${key}`, label]]),
} as const;
