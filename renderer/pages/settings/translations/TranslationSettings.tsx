/*
 * Lets the shop pick a language, narrow its messages and edit their wording, and shows how much is
 * covered. Stored rows come from a query and shipped translations from a catalogue store;
 * `useEntries` joins them with the English messages. The coverage counts all entries, while the
 * filters act only inside `EntryList`. Adding or removing a custom language ends by changing
 * `lang`, which the query, the entries and the list all follow.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useDeferredValue, useEffect, useMemo, useState, useSyncExternalStore } from 'react';

import type { WordingRow } from '../../../../main/services/i18n/records.ts';
import {
  catalogueFor,
  loadLanguage,
  metaFor,
  onCatalogueChange,
} from '../../../../shared/i18n/catalogues.ts';
import { englishCatalogue } from '../../../../shared/i18n/english.ts';
import { LANGUAGES, type LanguageInfo, languageInfo } from '../../../../shared/i18n/languages.ts';
import { reloadBootstrap } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard, useSettings } from '../../../features/settings/index.ts';
import {
  Badge,
  Button,
  FormGrid,
  Loaded,
  Row,
  SearchInput,
  SelectField,
  useAttempt,
} from '../../../kit/index.ts';
import { languageOptions } from '../language/languageOptions.ts';
import { AddLanguage } from './AddLanguage.tsx';
import { EntryList } from './EntryList.tsx';
import { ExchangeButtons } from './ExchangeButtons.tsx';
import {
  buildEntries,
  coverageOf,
  ENTRY_FILTERS,
  type Entry,
  type EntryFilters,
  NAMESPACES,
} from './entries.ts';
import './translations.css';

/**
 * The area is the part before the first dot: "common.actions.save" gives "common". Worked out
 * once, when the module loads.
 */
const usedAreas = new Set([...englishCatalogue().keys()].map((key) => key.slice(0, key.indexOf('.'))));
/**
 * Filtering `NAMESPACES`, and not listing the set, keeps its order and drops areas without any
 * message.
 */
const AREAS = NAMESPACES.filter((area) => usedAreas.has(area));

/** The editor for the shop's own wording of every message, one language at a time. */
export default function TranslationSettings() {
  const translator = useT();
  const { t } = translator;
  const custom = useSettings().custom_languages;
  // Starts with the language of the interface, or with the second of `LANGUAGES` when that is
  // English. The `!` relies on the list having at least two.
  const [lang, setLang] = useState(translator.lang === 'en' ? LANGUAGES[1]!.code : translator.lang);
  const language = useMemo(() => languageInfo(lang, custom), [lang, custom]);
  // Each change makes a new object, and the memoised filtering in `EntryList` goes by its
  // identity. An empty `area` stands for all areas.
  const [filters, setFilters] = useState<EntryFilters>({ area: '', show: 'all', search: '' });
  // The list follows the search box when there is time, so typing never waits for it.
  const listFilters = useDeferredValue(filters);
  const [adding, setAdding] = useState(false);

  const stored = useQuery('i18n.list', { lang });
  // Until the query has answered, the entries are built without any overrides.
  const entries = useEntries(lang, stored.data);
  const coverage = useMemo(() => coverageOf(entries), [entries]);

  // The fields show `filters` and the list gets `listFilters`, which may lag behind. The list's
  // `key` mounts it anew for another language, which also discards its drafts; without it a draft
  // typed for one language would appear under the same message of the next.
  return (
    <>
      <SettingsCard
        title={t('translations.title')}
        description={t('translations.description')}
        footer={
          <>
            <Button type="button" icon={Plus} className="settings-aside" onClick={() => setAdding(true)}>
              {t('translations.add_language')}
            </Button>
            <ExchangeButtons lang={lang} stored={stored} />
          </>
        }
      >
        <FormGrid columns={3}>
          <SelectField
            value={lang}
            onChange={setLang}
            label={t('translations.language')}
            options={languageOptions(translator, custom)}
          />
          <SelectField
            value={filters.area}
            onChange={(area) => setFilters({ ...filters, area })}
            label={t('translations.namespace')}
            options={[
              { value: '', label: t('translations.all_areas') },
              ...AREAS.map((area) => ({ value: area, label: area })),
            ]}
          />
          <SelectField
            value={filters.show}
            onChange={(show) => setFilters({ ...filters, show })}
            label={t('translations.filter')}
            options={ENTRY_FILTERS.map((value) => ({ value, label: t(`translations.filter.${value}`) }))}
          />
        </FormGrid>
        <SearchInput
          value={filters.search}
          onChange={(search) => setFilters({ ...filters, search })}
          placeholder={t('translations.search')}
        />
        <Row>
          <p className="settings-note">{t('translations.coverage', coverage)}</p>
          {language.machine && <Badge>{t('translations.machine_badge')}</Badge>}
          {!language.builtin && <CustomLanguage language={language} onRemoved={() => setLang('en')} />}
        </Row>
      </SettingsCard>
      <Loaded query={stored}>
        {() => (
          <EntryList
            key={lang}
            entries={entries}
            filters={listFilters}
            language={language}
            reload={stored.revalidate}
          />
        )}
      </Loaded>
      {adding && <AddLanguage onAdded={setLang} onClose={() => setAdding(false)} />}
    </>
  );
}

/**
 * Joins English, shipped and stored wording. The shipped catalogue may arrive after the first
 * drawing; the store then reports a change, `shipped` becomes another object and the entries are
 * built again.
 */
function useEntries(lang: string, rows: readonly WordingRow[] | null): Entry[] {
  // `void` discards the promise, as an effect may return nothing but a cleanup function.
  useEffect(() => void loadLanguage(lang), [lang]);
  // `catalogueFor` has to return the same object while nothing has changed, or React would draw
  // without end.
  const shipped = useSyncExternalStore(onCatalogueChange, () => catalogueFor(lang));
  return useMemo(
    () =>
      buildEntries({
        lang,
        english: englishCatalogue(),
        shipped,
        shippedReviewed: metaFor(lang)?.reviewed,
        rows: rows ?? [],
      }),
    [lang, shipped, rows],
  );
}

function CustomLanguage({ language, onRemoved }: { language: LanguageInfo; onRemoved: () => void }) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const title = t('translations.remove_language');
  const settings = useSettings();
  // Being the language of the interface or of the documents adds a sentence to the question but
  // does not prevent the removal.
  const isInUse = [settings.language, settings.document_language].includes(language.code);

  // The editor moves to English only after the removal and the reload have succeeded; if either
  // fails, the language stays selected.
  async function remove() {
    await call('i18n.removeLanguage', { code: language.code });
    await reloadBootstrap();
    onRemoved();
  }

  // `isInUse && …` gives false when the language is not in use, and `filter(Boolean)` takes that
  // out before the sentences are joined.
  const ask = {
    title,
    message: [
      t('translations.remove_language_confirm', { name: language.native }),
      isInUse && t('translations.remove_language_in_use'),
    ]
      .filter(Boolean)
      .join(' '),
    confirmLabel: t('common.actions.remove'),
  };
  return (
    <>
      <Badge tone="info">{t('translations.custom')}</Badge>
      <Button
        type="button"
        size="sm"
        variant="subtle"
        icon={Trash2}
        loading={busy}
        onClick={() => attempt(remove, { ask, failed: t('common.toast.did_not_work') })}
      >
        {title}
      </Button>
    </>
  );
}
