export const staffAvatar = {
  'staff.avatar.unknown': 'Unknown person',
  'staff.avatar.unreadable': 'This picture could not be read. Choose another one.',
} as const;
