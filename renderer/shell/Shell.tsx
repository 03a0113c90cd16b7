import { type ReactNode, useCallback, useState } from 'react';
import { useLocation } from 'react-router';

import { activeNavKey } from '../../shared/navigation/menu.ts';
import { useT } from '../core/language.ts';
import { Button, useSurface } from '../kit/index.ts';
import { useMenu } from './menu.ts';
import { useMenuWidth } from './menuWidth.ts';
import { PhoneTabs } from './PhoneTabs.tsx';
import { PageTitleContext } from './pageTitle.ts';
import { Sidebar } from './Sidebar.tsx';
import { TopBar } from './TopBar.tsx';
import './shell.css';

/** The signed-in frame: the menu at the side (on a phone at the foot), the bar above, and the page. */
export function Shell({ children }: { children: ReactNode }) {
  const { t } = useT();
  const { isPhone } = useSurface();
  const { pathname, search } = useLocation();
  const menu = useMenu();
  const menuWidth = useMenuWidth();
  const [title, setTitle] = useState('');
  const active = activeNavKey(menu.items, pathname, search);
  const atTill = pathname === '/pos';

  const reportTitle = useCallback((next: string) => setTitle(next), []);

  return (
    <PageTitleContext value={reportTitle}>
      <div className="shell" data-menu={isPhone ? 'phone' : menuWidth.form}>
        <Button className="shell-skip" variant="primary" onClick={skipToPage}>
          {t('shell.skip_to_page')}
        </Button>
        {!isPhone && menuWidth.form !== 'hidden' && (
          <Sidebar menu={menu} active={active} menuWidth={menuWidth} />
        )}
        <div className="shell-body">
          {!atTill && <TopBar menuWidth={menuWidth} />}
          <main id="page" className="shell-page" tabIndex={-1}>
            {children}
          </main>
          {isPhone && !atTill && <PhoneTabs menu={menu} active={active} />}
        </div>
        <span className="visually-hidden" aria-live="polite">
          {title}
        </span>
      </div>
    </PageTitleContext>
  );
}

function skipToPage() {
  document.getElementById('page')?.focus();
}
