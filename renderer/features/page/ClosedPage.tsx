/*
 * Renders an empty state whose icon, texts and links follow from `by`. For a permission, the
 * message also names the missing right if one was given; for a module, a person who may manage
 * settings gets a link to switch it on.
 */
import { Blocks, Lock } from 'lucide-react';
import { Link } from 'react-router';

import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { missingRight } from '../../core/refusals.ts';
import { EmptyState } from '../../kit/index.ts';

type Props = {
  /**
   * Also part of the translation keys, so a new value needs its own title and message.
   */
  by: 'module' | 'permission';
  /** What would open it. */
  permission?: PermissionCode;
};

/** In place of a page whose module is off or that the person may not open: says why, and leads on. */
export function ClosedPage({ by, permission }: Props) {
  const { t } = useT();
  // When true, the home link becomes the ghost button beside the primary one.
  const maySwitchOn = useApp((app) => by === 'module' && app.can('settings.manage'));
  return (
    <EmptyState
      heading="h1"
      icon={by === 'module' ? Blocks : Lock}
      title={t(`shell.closed.${by}.title`)}
      message={[
        t(`shell.closed.${by}.message`),
        by === 'permission' && permission && missingRight(permission),
      ]
        .filter(Boolean)
        .join(' ')}
      action={
        <>
          {maySwitchOn && (
            <Link className="button primary" to="/settings/modules">
              {t('shell.closed.open_modules')}
            </Link>
          )}
          <Link className={maySwitchOn ? 'button ghost' : 'button primary'} to="/">
            {t('shell.no_page.home')}
          </Link>
        </>
      }
    />
  );
}
