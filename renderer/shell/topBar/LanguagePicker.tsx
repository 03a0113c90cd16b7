/*
 * Offers the built-in and custom languages in a modal, plus a first entry with code null that
 * follows the language of the business. A choice goes out through `auth.setLanguage`, then the
 * bootstrap is reloaded so that the app store, from which the tick is read, has the new value, and
 * then the modal closes. While that runs, `busy` disables the buttons.
 */
import { Check } from 'lucide-react';
import { useRef, useState } from 'react';

import { availableLanguages, displayName, languageInfo } from '../../../shared/i18n/languages.ts';
import { reloadBootstrap, useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { failureNotice } from '../../core/refusals.ts';
import { Icon, Modal, moveWithArrows, useToast } from '../../kit/index.ts';
import './languagePicker.css';

/** The language of the screens for this person alone. */
export function LanguagePicker({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t, lang } = useT();
  const toast = useToast();
  // Null when the session has no language or an empty one, which equals the code of the first
  // entry, so that entry gets the tick.
  const own = useApp((app) => app.session?.language) || null;
  const custom = useApp((app) => app.settings?.custom_languages) ?? [];
  const business = useApp((app) => app.settings?.language) || 'en';
  const [busy, setBusy] = useState(false);
  const list = useRef<HTMLDivElement>(null);

  // A failure in either awaited call skips `onClose`, so the modal stays open with a toast, and
  // `finally` frees the buttons for another try.
  async function choose(language: string | null) {
    setBusy(true);
    try {
      await call('auth.setLanguage', { language });
      await reloadBootstrap();
      onClose();
    } catch (failure) {
      toast.push(failureNotice(t('common.toast.could_not_save'), failure));
    } finally {
      setBusy(false);
    }
  }

  const sameAsBusiness = {
    code: null,
    label: t('common.language.same_as_business', { language: languageInfo(business, custom).native }),
    note: null,
  };
  // The note starts with the name in the reader's language, but only where the native name
  // differs: "Deutsch" gets a translated "German", while a language whose two names are equal gets
  // none. Parts that do not apply are passed as falsy values.
  const options = availableLanguages(custom).map(({ code, name, native, machine, dir }) => ({
    code,
    label: native,
    note: dotted(
      native !== name && (displayName(code, lang) ?? name),
      machine && t('common.language.machine'),
      dir === 'rtl' && t('common.language.rtl'),
    ),
  }));

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title={t('shell.account.choose_language')}
      description={t('shell.account.language_hint')}
    >
      {/* Buttons, since the arrow keys of real radio buttons would choose, and save, every language passed. */}
      <div
        ref={list}
        role="radiogroup"
        className="languages"
        aria-label={t('common.language.label')}
        onKeyDown={(event) => moveWithArrows(event, list.current)}
      >
        {[sameAsBusiness, ...options].map(({ code, label, note }) => (
          // biome-ignore lint/a11y/useSemanticElements: see above
          <button
            key={code ?? ''}
            type="button"
            role="radio"
            aria-checked={code === own}
            className="language"
            disabled={busy}
            onClick={() => choose(code)}
          >
            <span>
              <strong lang={code ?? undefined}>{label}</strong>
              {note && <small>{note}</small>}
            </span>
            {code === own && <Icon icon={Check} />}
          </button>
        ))}
      </div>
    </Modal>
  );
}
