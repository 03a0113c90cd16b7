/*
 * Renders the settings page, where the path segment after /settings picks the section and a list
 * beside it leads to the others. The address is the shared state: links, the phone's select and
 * search hits all navigate, and the page reads the pathname back. A hit on a single setting also
 * puts its name in the navigation state, which is passed to useJumpToSetting with the content
 * element. The visible sections feed the list, the search, the redirect to a first section and the
 * choice between a screen and a closed page.
 */
import {
  type ComponentType,
  type KeyboardEvent,
  lazy,
  Suspense,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { Link, Navigate, useLocation, useNavigate } from 'react-router';

import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { ClosedPage, Page, scrollToTop } from '../../features/page/index.ts';
import { SECTIONS, type SettingsSection, useShownSections } from '../../features/settings/index.ts';
import { classes, Icon, SearchInput, Select, Spinner, useSurface } from '../../kit/index.ts';
import { type SettingsHit, searchSettings, type VisibleSection } from './searchSettings.ts';
import { SECTION_SCREENS } from './sectionScreens.ts';
import { useJumpToSetting } from './useJumpToSetting.ts';
import './settings.css';

/**
 * Built once, outside the components: calling lazy during a render would make a new component type
 * each time, and the screen would remount and lose what was typed.
 */
const SCREENS: ReadonlyMap<string, ComponentType> = new Map(
  Object.entries(SECTION_SCREENS).map(([path, { screen }]) => [path, lazy(screen)]),
);

/** Where other pages answer an address below "/settings". */
const ELSEWHERE = new Map([
  ['users', '/users'],
  ['audit', '/audit'],
]);

/** The one page on which a manager arranges the business and this computer. */
export default function SettingsPage() {
  const { t } = useT();
  const { pathname, state, key } = useLocation();
  const sections = useVisibleSections();
  const content = useRef<HTMLDivElement>(null);
  // '/settings/branches' splits into '', 'settings' and 'branches', so index 2 is the section.
  // Plain '/settings' gives the empty string, which leads to the first visible section below.
  const active = pathname.split('/')[2] ?? '';
  useLayoutEffect(() => scrollToTop(content.current), [active]);
  // The location key changes with each navigation, so picking the same hit twice can still be told
  // apart.
  useJumpToSetting(content, (state as { find?: string } | null)?.find, key);

  if (ELSEWHERE.has(active)) return <Navigate to={ELSEWHERE.get(active)!} replace />;
  const first = sections[0];
  // Replacing keeps the bare address out of the history; otherwise Back would land on it and be
  // sent forward again. Both redirects stand after the hooks, which must run in the same order on
  // each render.
  if (!active && first) return <Navigate to={`/settings/${first.path}`} replace />;

  return (
    <Page title={t('settings.title')} description={t('settings.description')}>
      <div className="settings">
        <SectionList sections={sections} active={active} />
        <div ref={content} key={active} className="settings-content">
          <SectionContent path={active} visible={sections.some(({ path }) => path === active)} />
        </div>
      </div>
    </Page>
  );
}

/**
 * Adds to each shown section the settings that the search may offer. A section whose showsSettings
 * answers false stays in the list and can still be opened, but brings no settings. Without that
 * function its settings count as shown.
 */
function useVisibleSections(): readonly VisibleSection[] {
  const sections = useShownSections();
  const settings = useApp((app) => app.settings);
  const modules = useApp((app) => app.modules);
  return useMemo(
    () =>
      sections.map((section) => {
        // Read without a check, so each shown section needs an entry in SECTION_SCREENS.
        const screen = SECTION_SCREENS[section.path];
        const shown = screen.showsSettings?.({ settings, modules }) ?? true;
        return { ...section, settings: shown ? screen.settings : [] };
      }),
    [sections, settings, modules],
  );
}

function SectionContent({ path, visible }: { path: string; visible: boolean }) {
  // Looked up among the known sections, not the visible ones, so that a hidden section gets an
  // explanation while an unknown path renders nothing.
  const section: SettingsSection | undefined = SECTIONS.find((known) => known.path === path);
  // The module is blamed first: permission is the reason given when the section names no module or
  // its module is on.
  const closed = useApp((app) =>
    section?.module && !app.moduleOn(section.module) ? 'module' : 'permission',
  );
  const Screen = SCREENS.get(path);
  if (!section || !Screen) return null;
  if (!visible) return <ClosedPage by={closed} permission={section.permission} />;
  return (
    <Suspense fallback={<Spinner />}>
      <Screen />
    </Suspense>
  );
}

function SectionList({ sections, active }: { sections: readonly VisibleSection[]; active: string }) {
  const t = useT();
  const navigate = useNavigate();
  const { isPhone } = useSurface();
  const [query, setQuery] = useState('');
  // An index into the hits, put back to 0 when the text changes so that it does not point into an
  // older list.
  const [cursor, setCursor] = useState(0);
  const current = useRef<HTMLAnchorElement>(null);
  // Scrolls no further than needed, so a link already in view stays put. On a phone there is no
  // link and nothing happens.
  useLayoutEffect(() => void current.current?.scrollIntoView({ block: 'nearest' }), [active]);
  const search = (text: string) => (text.trim() ? searchSettings(t, sections, text) : []);
  const hits = search(query);

  function go({ path, setting }: SettingsHit) {
    navigate(`/settings/${path}`, { state: setting ? { find: setting } : null });
    setQuery('');
    setCursor(0);
  }

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    const typed = event.currentTarget.value;
    if (event.key === 'Escape') {
      if (!typed) return;
      // The native event is stopped too, so that listeners further on do not also act on the key
      // that cleared the search. With an empty box, Escape passes through untouched.
      event.nativeEvent.stopImmediatePropagation();
      setQuery('');
      return;
    }
    // A key may come before the page has taken in the letters just typed.
    const newer = typed !== query;
    // If query is still 'pr' while the box holds 'prin', ArrowDown searches for 'prin', counts
    // from 0 and moves to 1. Setting the query as well keeps cursor and hits on the same list.
    const live = newer ? search(typed) : hits;
    const at = newer ? 0 : cursor;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // Other keys, and keys without any hits, keep their normal effect in the box.
    if (live.length === 0 || (!step && event.key !== 'Enter')) return;
    event.preventDefault();
    if (step) {
      if (newer) setQuery(typed);
      // The cursor stops at both ends: with three hits, ArrowDown on index 2 stays at 2.
      setCursor(Math.min(live.length - 1, Math.max(0, at + step)));
    } else go(live[at] ?? live[0]!);
  }

  return (
    <nav className="settings-sections" aria-label={t.t('settings.sections_label')}>
      <SearchInput
        value={query}
        onChange={(text) => {
          setQuery(text);
          setCursor(0);
        }}
        onKeyDown={onKeyDown}
        placeholder={t.t('settings.search')}
      />
      {!query.trim() && isPhone && (
        <Select
          value={active}
          aria-label={t.t('settings.sections_label')}
          onChange={(event) => navigate(`/settings/${event.target.value}`)}
        >
          {sections.map(({ path, label }) => (
            <option key={path} value={path}>
              {label}
            </option>
          ))}
        </Select>
      )}
      {!query.trim() && !isPhone && (
        <ul>
          {sections.map(({ path, label, icon }) => (
            <li key={path}>
              <Link
                ref={path === active ? current : undefined}
                to={`/settings/${path}`}
                className="menu-link"
                aria-current={path === active ? 'page' : undefined}
                data-on-surface={path === active ? '' : undefined}
              >
                <Icon icon={icon} size={18} />
                <span>{label}</span>
              </Link>
            </li>
          ))}
        </ul>
      )}
      {query.trim() && hits.length === 0 && (
        <p className="settings-none" role="status">
          {t.t('settings.no_match', { query: query.trim() })}
        </p>
      )}
      {hits.length > 0 && (
        <ul aria-label={t.t('settings.matching')}>
          {hits.map((hit, place) => (
            <li key={`${hit.path} ${hit.setting ?? ''}`}>
              <button
                type="button"
                className={classes('menu-link', hit.setting && 'setting', place === cursor && 'within')}
                onMouseMove={() => setCursor(place)}
                onClick={() => go(hit)}
              >
                {!hit.setting && <Icon icon={hit.icon} size={18} />}
                <span>{hit.setting ?? hit.section}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </nav>
  );
}
