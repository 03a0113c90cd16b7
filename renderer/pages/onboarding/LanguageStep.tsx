/*
 * Shows the languages as radio cards and switches the interface as soon as one is picked. The
 * choice goes straight to the language module and not into the wizard's answers, so there is
 * nothing to save on leaving the step.
 */
import { Check } from 'lucide-react';

import { LANGUAGES } from '../../../shared/i18n/languages.ts';
import { chooseLanguage, currentLanguage, useT } from '../../core/language.ts';
import { Icon } from '../../kit/index.ts';

/** One card for each language, in its own words. The screens follow at once. */
export function LanguageStep({ detected }: { detected: string }) {
  // The card of the detected language says so in place of its translated name. Each native name
  // carries its own `lang` and `dir`, so a right-to-left name reads properly inside a
  // left-to-right screen.
  const { t, languageName } = useT();
  const chosen = currentLanguage();
  return (
    <>
      <div className="setup-languages" role="radiogroup" aria-label={t('onboarding.language.group')}>
        {LANGUAGES.map(({ code, native, dir }) => (
          <label key={code} className="setup-choice">
            <input
              type="radio"
              name="language"
              value={code}
              checked={code === chosen}
              onChange={() => chooseLanguage(code)}
            />
            <span className="setup-choice-words">
              <strong>
                <bdi lang={code} dir={dir}>
                  {native}
                </bdi>
              </strong>
              <small>{code === detected ? t('onboarding.language.detected') : languageName(code)}</small>
            </span>
            <Icon icon={Check} size={20} className="setup-tick" />
          </label>
        ))}
      </div>
      {chosen !== 'en' && <p className="setup-note">{t('onboarding.language.machine_note')}</p>}
    </>
  );
}
