/*
 * Filters the messages, cuts out one page and draws a row for each message on it. The drafts live
 * here and not in the rows, and rows report typing through `setDraft`. Drafts are keyed by message
 * key without the language, so one mounted list must serve one language only.
 */
import { SearchX } from 'lucide-react';
import { memo, useCallback, useMemo, useRef, useState } from 'react';

import type { LanguageInfo } from '../../../../shared/i18n/languages.ts';
import { useT } from '../../../core/language.ts';
import { scrollToTop } from '../../../features/page/index.ts';
import {
  Card,
  EmptyState,
  Pagination,
  useDerivedState,
  usePageSize,
  useUnsavedChanges,
} from '../../../kit/index.ts';
import { EntryRow } from './EntryRow.tsx';
import { type Entry, type EntryFilters, filterEntries } from './entries.ts';

type EntryListProps = {
  entries: readonly Entry[];
  filters: EntryFilters;
  language: LanguageInfo;
  reload: () => Promise<void>;
};

/** One page of the messages that pass the filters. Typed wording is kept while its row is out of sight. */
export const EntryList = memo(function EntryList({ entries, filters, language, reload }: EntryListProps) {
  const { t } = useT();
  const card = useRef<HTMLDivElement>(null);
  const passing = useMemo(() => filterEntries(entries, filters), [entries, filters]);
  // The wanted page may lie past the end, and `page` below is the one to draw. With 41 messages at
  // 20 a page, page 3 exists; at 40 it becomes page 2, and at none `Math.max` still gives 1.
  const [wantedPage, setPage] = useDerivedState(filters, () => 1);
  const { pageSize, set: setPageSize } = usePageSize('translations', () => setPage(1));
  // Saving the last untranslated message of the last page takes that page away.
  const page = Math.max(1, Math.min(wantedPage, Math.ceil(passing.length / pageSize)));

  // An empty string is a draft too, of a wording that was cleared. Only a missing key means that
  // nothing was typed.
  const [drafts, setDrafts] = useState<ReadonlyMap<string, string>>(new Map());
  useUnsavedChanges(() => drafts.size > 0);
  // The callback never changes, which lets the memoised rows skip drawing. The map is copied
  // because React ignores a state that is the same object.
  const setDraft = useCallback((key: string, text: string | undefined) => {
    setDrafts((before) => {
      const after = new Map(before);
      if (text === undefined) after.delete(key);
      else after.set(key, text);
      return after;
    });
  }, []);

  return (
    <Card ref={card} padded={false}>
      {passing.length === 0 && <EmptyState icon={SearchX} title={t('translations.empty')} />}
      <ul aria-label={t('translations.title')}>
        {passing.slice((page - 1) * pageSize, page * pageSize).map((entry) => (
          <EntryRow
            key={entry.key}
            entry={entry}
            language={language}
            draft={drafts.get(entry.key)}
            onDraft={setDraft}
            reload={reload}
          />
        ))}
      </ul>
      <Pagination
        page={page}
        pageSize={pageSize}
        total={passing.length}
        onPage={(next) => {
          setPage(next);
          scrollToTop(card.current);
        }}
        onPageSize={setPageSize}
      />
    </Card>
  );
});
