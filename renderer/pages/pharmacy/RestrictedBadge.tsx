/*
 * Draws a small warning tag with a shield icon and the translated word for a restricted pharmacy
 * item.
 */
import { ShieldAlert } from 'lucide-react';
import { useT } from '../../core/language.ts';
import { Icon, Tag } from '../../kit/index.ts';

export function RestrictedBadge() {
  return (
    <Tag tone="warn" className="pharmacy-restricted">
      <Icon icon={ShieldAlert} size={12} />
      {useT().t('inventory.pharmacy.restricted')}
    </Tag>
  );
}
