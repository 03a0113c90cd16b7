/*
 * Lists the reports that can be opened, either one group at a time or as search results across all
 * groups. The search text lives here, while the chosen group and the opened report belong to the
 * parent. Typing a query hides the group chips and matches each entry's text. Clearing it brings
 * back the group chosen before. Pressing an entry only calls onOpen, and the parent decides what
 * opening means.
 */
import { ExternalLink } from 'lucide-react';
import { useState } from 'react';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { ReportEntry } from '../../../shared/reports/report.ts';
import {
  reportDescription,
  reportGroup,
  reportKeywords,
  reportTitle,
} from '../../../shared/reports/wording.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Card, Chips, Icon, matchesAll, SearchInput, TableSkeleton } from '../../kit/index.ts';

type Props = {
  entries: readonly ReportEntry[];
  loading: boolean;
  group: string;
  onGroup: (group: string) => void;
  /** The key of the report that was opened from here. */
  root: string;
  onOpen: (entry: ReportEntry) => void;
};

/** A report is found by its English words too, whatever the screen's language. */
function searchText(t: Translator, entry: ReportEntry): string {
  // Keywords are optional, and the default lets them be spread below when an entry has none.
  const { key, title, description, group, keywords = [] } = entry;
  const translated = [
    reportTitle(t, key, title),
    reportDescription(t, entry),
    reportGroup(t, group),
    reportKeywords(t, entry),
  ];
  // One string holds the catalogue's own words and the translated ones, so a query may mix the
  // two, such as a group name with a word from the title.
  return [title, description, group, ...keywords, ...translated].join(' ');
}

export function ReportList({ entries, loading, group, onGroup, root, onOpen }: Props) {
  const translator = useMakingT();
  const { t } = translator;
  const [search, setSearch] = useState('');
  // A search of spaces alone counts as no search, and the group stays on show.
  const query = search.trim();
  // Detail entries are left out here, before the groups are gathered, so a group made up only of
  // them gets no chip.
  const listed = entries.filter(({ detail }) => !detail);
  // A Set keeps the order of first appearance, so the chips follow the order of the entries.
  const groups = [...new Set(listed.map((entry) => entry.group))];
  // A query is tried on every listed entry and ignores the group, so a report is found without
  // knowing where it belongs.
  const shown = listed.filter((entry) =>
    query ? matchesAll(searchText(translator, entry), query) : entry.group === group,
  );

  // Search results can come from several groups, so the group's name is put with the description.
  // Within one group it would only repeat the chosen chip.
  function secondLine(entry: ReportEntry): string {
    const description = reportDescription(translator, entry);
    return query
      ? t('reports.page.group_description', { group: reportGroup(translator, entry.group), description })
      : description;
  }

  // The list's key changes with the group and when a search starts or ends, so React builds a new
  // list then. Typing more letters into a running search keeps the same one.
  return (
    <Card padded={false} className="report-list" data-no-print>
      {loading ? (
        <TableSkeleton rows={6} cols={1} />
      ) : (
        <>
          <div className="report-list-head">
            <SearchInput value={search} onChange={setSearch} placeholder={t('reports.page.search')} />
            {!query && (
              <Chips
                aria-label={t('reports.page.groups')}
                options={groups.map((value) => ({ value, label: reportGroup(translator, value) }))}
                value={group}
                onChange={onGroup}
              />
            )}
            {query && shown.length === 0 && <p className="muted">{t('reports.page.no_match', { query })}</p>}
          </div>
          <ul key={query ? 'found' : group}>
            {shown.map((entry) => (
              <li key={entry.key}>
                <button type="button" aria-current={entry.key === root} onClick={() => onOpen(entry)}>
                  <span>
                    {reportTitle(translator, entry.key, entry.title)}
                    {entry.route && (
                      <span role="img" aria-label={t('reports.page.own_screen')}>
                        <Icon icon={ExternalLink} size={13} />
                      </span>
                    )}
                  </span>
                  <small>{secondLine(entry)}</small>
                </button>
              </li>
            ))}
          </ul>
        </>
      )}
    </Card>
  );
}
