import type { ReactNode } from 'react';

import { Card, CardHeader } from '../../kit/index.ts';
import './settingsCard.css';

export type SettingsCardProps = {
  title: string;
  description?: ReactNode;
  children: ReactNode;
  /** The card's actions; a save button stands here. */
  footer?: ReactNode;
};

/** A titled group of settings. */
export function SettingsCard({ title, description, children, footer }: SettingsCardProps) {
  return (
    <Card padded={false} className="settings-card">
      <CardHeader title={title} sub={description} />
      <div className="settings-fields">{children}</div>
      {footer && <footer>{footer}</footer>}
    </Card>
  );
}
