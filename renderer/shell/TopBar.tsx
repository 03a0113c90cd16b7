/*
 * Holds the button that hides or shows the menu and the one that signs out; the menu's form
 * belongs to the caller, which passes it in with its setter.
 */
import { LogOut, PanelLeft } from 'lucide-react';

import { useApp } from '../core/app.ts';
import { useT } from '../core/language.ts';
import { errorMessage } from '../core/refusals.ts';
import { Button, useToast } from '../kit/index.ts';
import type { MenuWidth } from './menuWidth.ts';

export function TopBar({ menuWidth }: { menuWidth: MenuWidth }) {
  const { t } = useT();
  const { push } = useToast();
  const logout = useApp((app) => app.logout);
  // Any form but hidden counts as shown, so one click hides it. The way back leads to wide,
  // whatever the form was before.
  const hidden = menuWidth.form === 'hidden';
  const action = t(hidden ? 'shell.menu.show' : 'shell.menu.hide');
  return (
    <header className="top-bar" data-no-print>
      <Button
        variant="subtle"
        iconOnly
        icon={PanelLeft}
        aria-label={action}
        title={action}
        onClick={() => menuWidth.setForm(hidden ? 'wide' : 'hidden')}
      />
      <span className="top-bar-gap" />
      <Button
        variant="subtle"
        icon={LogOut}
        onClick={() => logout().catch((failure) => push({ title: errorMessage(failure), level: 'error' }))}
      >
        {t('shell.account.sign_out')}
      </Button>
    </header>
  );
}
