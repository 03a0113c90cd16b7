/*
 * Draws one message with its English text, its shipped translation and an editor for the shop's
 * wording. The draft belongs to the parent: typing reports it through `onDraft`, and it comes back
 * as a prop. Saving, resetting and marking as reviewed all run through `write`, which stores the
 * change, has the list read again and only then drops the draft.
 */
import { memo } from 'react';

import type { LanguageInfo } from '../../../../shared/i18n/languages.ts';
import { call } from '../../../core/calls.ts';
import { applyOverride, refreshOverrides, useT } from '../../../core/language.ts';
import { Badge, Button, Row, Textarea, useAttempt } from '../../../kit/index.ts';
import { checkWording, type Entry } from './entries.ts';

const STATUS_TONES = {
  overridden: 'info',
  untranslated: 'warn',
  machine: 'neutral',
  source: 'neutral',
} as const;

type EntryRowProps = {
  entry: Entry;
  language: LanguageInfo;
  /** Typed and not yet saved. */
  draft: string | undefined;
  /**
   * `undefined` removes the draft.
   */
  onDraft: (key: string, text: string | undefined) => void;
  /** Reads the stored wording again. */
  reload: () => Promise<void>;
};

/** One message with the shop's wording of it. Memoised, so that typing in one row draws no other. */
export const EntryRow = memo(function EntryRow({ entry, language, draft, onDraft, reload }: EntryRowProps) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const { key, english, shipped, override, status } = entry;
  const { code: lang, dir } = language;
  // Null both without an override and with one that only carries the review mark.
  const storedText = override?.text ?? null;
  // Only the draft is checked. Without one the text is empty, which yields no unknown or missing
  // names.
  const { problem, unknown, missing } = checkWording(draft ?? '', english);
  // Placeholders that are missing only warn, while a syntax problem or an unknown name blocks
  // saving.
  const canSave = draft !== undefined && draft !== (storedText ?? '') && !problem && unknown.length === 0;
  const inBraces = (names: string[]) => ({ names: names.map((name) => `{${name}}`).join(', ') });

  // The order matters. If the request fails, the later steps are skipped and the draft stays. The
  // reload comes before the draft is dropped, because the text box would otherwise fall back to
  // the old stored text for a moment. `text` must be what the request stores, as it is applied
  // locally too.
  function write(request: () => Promise<unknown>, text: string | null, done: string) {
    const work = async () => {
      await request();
      applyOverride(lang, key, text);
      await reload();
      onDraft(key, undefined);
      // Not awaited, so the button does not stay busy for it.
      void refreshOverrides();
    };
    return attempt(work, { done, failed: t('common.toast.could_not_save') });
  }

  // The save button leaves `reviewed` undefined; only the review button sends it. For a shipped
  // translation without an override that button sends a null text with `reviewed` true.
  const save = (text: string | null, reviewed?: boolean) =>
    write(() => call('i18n.save', { lang, key, text, reviewed }), text, t('translations.saved'));
  const reset = () => write(() => call('i18n.reset', { lang, key }), null, t('translations.reset_done'));

  // Typing the stored text again removes the draft, so the row no longer counts as unsaved. A
  // draft of blanks alone is sent as null, not as text.
  return (
    <li className="wording">
      <Row>
        <code dir="ltr">{key}</code>
        <Badge tone={STATUS_TONES[status]}>{t(`translations.status.${status}`)}</Badge>
        {entry.reviewed && <Badge tone="ok">{t('translations.status.reviewed')}</Badge>}
      </Row>
      <dl>
        <dt>{t('translations.col.english')}</dt>
        <dd lang="en" dir="ltr">
          {english}
        </dd>
        {lang !== 'en' && (
          <>
            <dt>{t('translations.col.machine')}</dt>
            <dd lang={lang} dir={dir}>
              {shipped ?? '—'}
            </dd>
          </>
        )}
      </dl>
      <div className="wording-editor">
        <Textarea
          rows={2}
          lang={lang}
          dir={dir}
          aria-label={`${t('translations.col.yours')} · ${key}`}
          aria-invalid={Boolean(problem) || unknown.length > 0 || undefined}
          placeholder={t('translations.edit_placeholder')}
          value={draft ?? storedText ?? ''}
          onChange={({ target }) =>
            onDraft(key, target.value === (storedText ?? '') ? undefined : target.value)
          }
        />
        <div aria-live="polite">
          {problem && <p className="field-error">{t('translations.problem', { problem })}</p>}
          {unknown.length > 0 && (
            <p className="field-error">{t('translations.unknown_args', inBraces(unknown))}</p>
          )}
          {missing.length > 0 && (
            <p className="wording-warning">{t('translations.missing_args', inBraces(missing))}</p>
          )}
        </div>
        <Row>
          <Button
            type="button"
            size="sm"
            variant={canSave ? 'primary' : 'ghost'}
            disabled={!canSave}
            loading={busy}
            onClick={() => save(draft?.trim() ? draft : null)}
          >
            {t('translations.save')}
          </Button>
          {override && (
            <Button type="button" size="sm" variant="subtle" onClick={reset}>
              {t(lang === 'en' ? 'translations.reset_english' : 'translations.reset')}
            </Button>
          )}
          {(status === 'machine' || status === 'overridden') && (
            <Button
              type="button"
              size="sm"
              variant="subtle"
              onClick={() => save(storedText, !override?.reviewed)}
            >
              {t(override?.reviewed ? 'translations.unmark_reviewed' : 'translations.mark_reviewed')}
            </Button>
          )}
        </Row>
      </div>
    </li>
  );
});
