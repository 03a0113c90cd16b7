import type { ReactNode } from 'react';

import { dateTime, megabytes } from '../../core/formatting.ts';

/** The word that must be typed before a restore. */
export const RESTORE_WORD = 'RESTORE';

type BackupRowProps = {
  name: string;
  createdAt: string;
  bytes: number;
  notes?: readonly (string | false)[];
  children: ReactNode;
};

/** One backup in a list, local or online, with its actions at the end. */
export function BackupRow({ name, createdAt, bytes, notes = [], children }: BackupRowProps) {
  const details = [dateTime(createdAt), megabytes(bytes), ...notes].filter(Boolean);
  return (
    <li className="backup-row">
      <div>
        <bdi className="settings-entry-name">{name}</bdi>
        <p className="settings-note">
          {details.map((detail, place) => (
            <span key={place}>
              {place > 0 && ' · '}
              <bdi>{detail}</bdi>
            </span>
          ))}
        </p>
      </div>
      {children}
    </li>
  );
}
