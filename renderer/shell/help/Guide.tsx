/*
 * Shows a button for the user manual and, under it, the help topics for the modules in use. At
 * each render the topics get their texts in the current language, are narrowed by the search and
 * drawn as folding lists of steps; the search is the only state kept here.
 */
import { BookOpen, ChevronDown, ExternalLink, LifeBuoy } from 'lucide-react';
import { useState } from 'react';

import { BUILD } from '../../../shared/build.ts';
import { topicsInUse, topicTexts } from '../../../shared/help/topics.ts';
import { englishOf } from '../../../shared/i18n/english.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { EmptyState, Icon, SearchInput, Stack, useAttempt } from '../../kit/index.ts';

export function Guide() {
  const { t, tk, locale } = useT();
  const { moduleOn } = useApp();
  const { attempt } = useAttempt();
  const [search, setSearch] = useState('');
  // Taken as one phrase, not word by word, and lowered by the same locale's rules as the texts it
  // is compared with. An empty search is contained in every text and so lets all topics through.
  const words = search.trim().toLocaleLowerCase(locale);
  const topics = topicsInUse(moduleOn)
    .map((topic) => ({ id: topic.id, ...topicTexts(topic, tk) }))
    .filter(({ id, title, tags, steps }) =>
      // The English tags too, so that English words always find a topic.
      [title, tags, englishOf({ key: `help.topic.${id}.tags` }), ...steps].some((text) =>
        text.toLocaleLowerCase(locale).includes(words),
      ),
    );
  // The manual is opened by a call to the app, not by a link in the page; attempt gets the title
  // to use if that fails.
  const openManual = () =>
    attempt(() => call('app.openExternal', { url: BUILD.userManual }), {
      failed: t('common.state.did_not_work'),
    });

  // With two topics or fewer left they stand unfolded, so a narrow search shows the steps at once.
  return (
    <>
      <button type="button" className="help-manual" onClick={openManual}>
        <Icon icon={BookOpen} size={20} />
        <span>
          <strong>
            {t('help.manual')} <Icon icon={ExternalLink} size={14} />
          </strong>
          <small>{t('help.manual_hint')}</small>
        </span>
      </button>
      <SearchInput value={search} onChange={setSearch} placeholder={t('help.search')} autoFocus />
      <Stack gap="s">
        {topics.map(({ id, title, steps }) => (
          <details key={id} className="help-topic" open={topics.length <= 2}>
            <summary>
              {title}
              <Icon icon={ChevronDown} />
            </summary>
            <ol>
              {steps.map((step, place) => (
                <li key={place}>{step}</li>
              ))}
            </ol>
          </details>
        ))}
        {topics.length === 0 && (
          <EmptyState icon={LifeBuoy} title={t('help.empty.title')} message={t('help.empty.message')} />
        )}
      </Stack>
      <p className="help-note">{t('help.keys_note')}</p>
    </>
  );
}
