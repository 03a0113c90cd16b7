/*
 * Offers the themes as radio buttons. A choice goes to setAppearance in the app store, and the
 * checked button follows from the store, not from state kept here.
 */
import { Monitor, Moon, Sun } from 'lucide-react';

import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Icon } from '../../kit/index.ts';
import './themeToggle.css';

const THEMES = [
  { theme: 'light', icon: Sun },
  { theme: 'dark', icon: Moon },
  { theme: 'system', icon: Monitor },
] as const;

/** Light or dark for this computer, also before anybody signed in. */
export function ThemeToggle() {
  const { t } = useT();
  const setAppearance = useApp((app) => app.setAppearance);
  // Until there are settings the theme of the device counts, and `system` where that is missing
  // too, so the group has a checked button from the start.
  const chosen = useApp((app) => app.settings?.appearance.theme ?? app.deviceTheme ?? 'system');
  return (
    <div role="radiogroup" className="theme-toggle" aria-label={t('common.theme.label')}>
      {THEMES.map(({ theme, icon }) => (
        <label key={theme}>
          <input
            type="radio"
            name="theme"
            checked={theme === chosen}
            onChange={() => setAppearance({ theme })}
          />
          <Icon icon={icon} />
          {t(`common.theme.${theme}`)}
        </label>
      ))}
    </div>
  );
}
