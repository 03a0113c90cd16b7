/*
 * Tells staff and owners what to do about a forgotten sign-in, with a link to the support page,
 * and brings itself into view when it opens.
 */
import { ExternalLink } from 'lucide-react';
import { useEffect, useRef } from 'react';

import { BUILD } from '../../../shared/build.ts';
import { useT } from '../../core/language.ts';
import { CardLink } from './CardLink.tsx';

export function ForgottenHelp() {
  const { t } = useT();
  const panel = useRef<HTMLDivElement>(null);
  // `nearest` scrolls only as far as needed, and not at all when the panel is already visible.
  useEffect(() => void panel.current?.scrollIntoView({ block: 'nearest' }), []);
  return (
    <div ref={panel} className="forgotten" role="status">
      <p>{t('auth.login.forgot_staff')}</p>
      <p>{t('auth.login.forgot_owner')}</p>
      <CardLink icon={ExternalLink} href={BUILD.supportPage} outside accent>
        {t('auth.login.forgot_support')}
      </CardLink>
    </div>
  );
}
