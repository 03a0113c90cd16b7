/*
 * Searches pages and records from one field and opens what is chosen. Pages are matched here
 * against the menu and the settings as the person types; records come from the `search.global`
 * query, which waits for a pause in typing. Both end in one list, pages first, and records that
 * the person may not open are left out. Enter does not trust that list for records but asks again
 * with the text as it stands.
 */
import { Search } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import type { SearchKind } from '../../../main/services/search/records.ts';
import type { BusinessTerm } from '../../../shared/business/profiles/profile.ts';
import { isCalendarDay } from '../../../shared/days.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { useShownSections } from '../../features/settings/index.ts';
import {
  EmptyState,
  Modal,
  moveWithArrows,
  SearchInput,
  Tag,
  useDebounced,
  wordsFit,
} from '../../kit/index.ts';
import { useMenu } from '../menu/menu.ts';
import './globalSearch.css';

/**
 * Milliseconds without typing before the records are asked for.
 */
const PAUSE = 180;

/** Records that a business type may have its own word for. */
const TERMS = new Map<SearchKind, { term: BusinessTerm; usual: string }>([
  ['customer', { term: 'customer', usual: 'Customer' }],
  ['product', { term: 'product', usual: 'Product' }],
  ['sale', { term: 'sale', usual: 'Sale' }],
]);

/**
 * Keeps the pages, which stand first, from pushing the records far down.
 */
const PAGES_SHOWN = 5;

type PageHit = { path: string; label: string; place: string };

/**
 * The pages of the menu and of the settings in whose name, or other words for it, each typed word begins a word. Whole
 * words come first: "logo" means the picture, not "logout".
 */
function usePageHits(text: string): PageHit[] {
  const { t, tk } = useT();
  const menu = useMenu();
  const sections = useShownSections();
  // Must stay below the hooks above, which React needs to run on each render.
  if (text.trim().length < 2) return [];
  // The path without its slash is the key of the other words, so `/sales` looks up
  // `nav.search_terms.sales`. A page without such words falls back to an empty text and is found
  // by its label.
  const menuPages = menu.items.map(({ path, label }) => ({
    path,
    label,
    place: t('shell.menu.label'),
    words: `${label} ${tk(`nav.search_terms.${path.slice(1)}`, undefined, '')}`,
  }));
  const settingsPages = sections.map(({ path, label }) => ({
    path: `/settings/${path}`,
    label,
    place: t('settings.title'),
    words: `${label} ${tk(`settings.search_terms.${path}`)}`,
  }));
  return [...menuPages, ...settingsPages]
    .map((page) => ({ ...page, fit: wordsFit(page.words, text) }))
    .filter(({ path, fit }, index, all) => {
      // A page that is listed twice keeps its first place, so the menu's listing goes before that
      // of the settings.
      const listedBefore = all.findIndex((page) => page.path === path) < index;
      return fit > 0 && !listedBefore;
    })
    .sort((one, other) => other.fit - one.fit)
    .slice(0, PAGES_SHOWN);
}

/** Finds a page by its name, or a record of any kind by a few characters, and opens it. */
export function GlobalSearch({ open, onClose }: { open: boolean; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const navigate = useNavigate();
  const list = useRef<HTMLUListElement>(null);
  const [text, setText] = useState('');
  const asked = useDebounced(text, PAUSE).trim();
  // The same minimum of two characters as for the pages, but measured on the delayed text.
  const enabled = open && asked.length >= 2;
  const { data, loading } = useQuery('search.global', { q: asked }, { enabled, keepPrevious: true });
  const hits = (data ?? []).filter((hit) => mayOpen(hit.path));

  // Takes the text as typed, not the delayed one: matching here costs no request, so pages appear
  // at once.
  const pages = usePageHits(text);

  // Always the newest text. After its `await`, `openFirstHit` still sees the `text` of the render
  // in which Enter was pressed, and needs this to notice a change.
  const typed = useRef(text);
  typed.current = text;

  // Emptying the text gives the next opening a fresh start, and also makes an Enter that still
  // waits for its answer come to nothing.
  function close() {
    setText('');
    onClose();
  }

  function openHit({ path }: { path: string }) {
    close();
    navigate(path);
  }

  /** A scanner presses Enter before the list has caught up, so the hits on screen may be those of another text. */
  async function openFirstHit() {
    const q = text.trim();
    if (q.length < 2) return;
    // The first page wins over any record, as it does on screen, and needs no request.
    if (pages[0]) return openHit(pages[0]);
    // The list's own query reports a failure.
    const fresh = await call('search.global', { q }).catch(() => []);
    const first = fresh.find((hit) => mayOpen(hit.path));
    // If Enter was pressed at "1234" and the field holds "12345" when the answer comes, nothing
    // opens.
    if (first && typed.current === text) openHit(first);
  }

  let found: ReactNode;
  // The order of the cases matters. Just after the second character the delayed text is still
  // shorter, so `enabled` is false: that must read as searching, not as nothing found.
  if (text.trim().length < 2) found = <p className="search-note">{t('shell.search_panel.min_chars')}</p>;
  else if (pages.length + hits.length > 0) {
    found = (
      <ul ref={list} className="search-hits" onKeyDown={(event) => moveWithArrows(event, list.current)}>
        {pages.map((page) => (
          <li key={page.path}>
            <button type="button" onClick={() => openHit(page)}>
              <Tag>{page.place}</Tag>
              <strong>{page.label}</strong>
            </button>
          </li>
        ))}
        {hits.map((hit) => (
          <li key={hit.kind + hit.path}>
            <button type="button" onClick={() => openHit(hit)}>
              <KindTag kind={hit.kind} />
              <span>
                <strong>{hit.title}</strong>
                {hit.subtitle && <small>{aboutHit(translator, hit.subtitle)}</small>}
              </span>
            </button>
          </li>
        ))}
      </ul>
    );
  } else if (loading || !enabled) found = <p className="search-note">{t('common.state.searching')}</p>;
  else {
    found = (
      <EmptyState
        icon={Search}
        title={t('shell.search_panel.no_matches')}
        message={t('shell.search_panel.nothing_found', { query: asked })}
      />
    );
  }

  return (
    <Modal open={open} onClose={close} size="lg" title={t('shell.search_panel.title')}>
      <SearchInput
        autoFocus
        className="search-everything"
        value={text}
        onChange={setText}
        placeholder={t('shell.search_panel.placeholder')}
        onKeyDown={(event) => {
          if (event.key === 'Enter') void openFirstHit();
          // Moves from the field to the first hit, from where the list handles the arrow keys
          // itself. Without a list nothing happens.
          if (event.key === 'ArrowDown') list.current?.querySelector('button')?.focus();
        }}
      />
      <div className="search-found" aria-live="polite">
        {found}
      </div>
    </Modal>
  );
}

/** A phone number, a device, a day, or the status of the record by its code. */
function aboutHit({ has, tk }: Translator, subtitle: string): string {
  // Tries a calendar day first, then a known status code; other text goes through `storedText`.
  function inWords(part: string): string {
    if (isCalendarDay(part)) return date(part);
    return has(`business.status.${part}`) ? tk(`business.status.${part}`) : storedText(part);
  }
  // The subtitle arrives as parts joined by " · ". Each is put into words by itself and they are
  // joined again.
  return dotted(...subtitle.split(' · ').map(inWords));
}

function KindTag({ kind }: { kind: SearchKind }) {
  const translator = useT();
  const termT = useApp((app) => app.termT);
  // Kinds outside `TERMS` take the general translation, and the bare code of the kind if there is
  // none.
  const own = TERMS.get(kind);
  return (
    <Tag>
      {own ? termT(translator, own.term, own.usual) : translator.tk(`shell.search.kind.${kind}`, {}, kind)}
    </Tag>
  );
}
