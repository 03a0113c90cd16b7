/*
 * Renders the foot of the form from the design, and hands a chosen language straight to
 * `chooseLanguage`, with nothing to submit.
 */
import { availableLanguages } from '../../../shared/i18n/languages.ts';
import type { SignInDesign } from '../../../shared/signIn/design.ts';
import { useApp } from '../../core/app.ts';
import { chooseLanguage, currentLanguage, useT } from '../../core/language.ts';
import { Select } from '../../kit/index.ts';

/** The business's links and the choice of a language, under the form. */
export function AuthLinks({ design }: { design: SignInDesign }) {
  const { t } = useT();
  // Undefined as long as the app has no settings, so `availableLanguages` must cope with that.
  const custom = useApp((app) => app.settings?.custom_languages);
  // Without this an empty navigation landmark would be announced to screen readers.
  if (design.links.length === 0 && !design.languageSwitch) return null;
  // Links are keyed by label and address together, so two links may share one of them but not
  // both.
  return (
    <nav className="auth-links" aria-label={t('auth.sign_in.links')}>
      {design.links.map(({ label, url }) => (
        <a key={label + url} href={url} target="_blank" rel="noopener noreferrer">
          {label}
        </a>
      ))}
      {design.languageSwitch && (
        <Select
          aria-label={t('auth.sign_in.language')}
          value={currentLanguage()}
          onChange={(event) => chooseLanguage(event.target.value)}
        >
          {availableLanguages(custom).map(({ code, native }) => (
            <option key={code} value={code}>
              {native}
            </option>
          ))}
        </Select>
      )}
    </nav>
  );
}
