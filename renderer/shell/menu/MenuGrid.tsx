/*
 * Shows the menu as a sheet of tiles that can be walked level by level or searched as a whole.
 * Only the keys of the opened sections and the search are kept; sections and tiles are worked out
 * from the items at each render, so a menu that changes meanwhile is followed. Choosing a tile
 * either adds a key to the path or goes to its page and closes the sheet. Focus is moved by hand,
 * as a change of level replaces the tiles.
 */
import { ArrowLeft, SearchX } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';

import { flattenMenu, type MenuItem } from '../../../shared/navigation/menu.ts';
import type { NavKey } from '../../../shared/navigation/navItems.ts';
import { useT } from '../../core/language.ts';
import { Button, EmptyState, Icon, Modal, matchesAll, PoweredBy, SearchInput } from '../../kit/index.ts';
import { NAV_ICONS } from './navIcons.ts';
import type { CountFor } from './waiting.ts';
import './menuGrid.css';

export type MenuGridProps = {
  open: boolean;
  onClose: () => void;
  items: readonly MenuItem[];
  onNavigate: (path: string) => void;
  activeKey: NavKey | null;
  countFor: CountFor;
};

/** Every part of the business as a tile, with the sections' pages one level down and a search over all. */
export function MenuGrid({ open, onClose, items, onNavigate, activeKey, countFor }: MenuGridProps) {
  const { t } = useT();
  const [path, setPath] = useState<readonly NavKey[]>([]);
  const [search, setSearch] = useState('');

  const opened = sectionsAlong(items, path);
  const section = opened.at(-1);
  const wanted = search.trim();
  // A search covers the whole menu, whichever section is open. Blanks alone count as no search.
  const tiles = wanted ? findItems(items, wanted) : (section?.children ?? items);
  const leave = () => setPath(path.slice(0, -1));

  function go(to: string) {
    onNavigate(to);
    onClose();
  }

  // Among search results a section goes to its own page instead of unfolding, because it need not
  // lie under the path that is open.
  function choose(item: MenuItem) {
    if (item.children && !wanted) setPath([...path, item.key]);
    else go(item.path);
  }

  const list = useRef<HTMLUListElement>(null);
  // The level last handled. It equals the path at first, so opening the sheet does not pull the
  // focus out of the search field.
  const depth = useRef(path.length);
  useEffect(() => {
    // The tile or the button that was pressed is gone, and with it the focus.
    if (depth.current !== path.length) list.current?.querySelector('button')?.focus();
    depth.current = path.length;
    if (!open || path.length === 0) return;
    // Registered only below the first level. In the capture phase the window hears the key before
    // anything inside the page does.
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      // One level back; only from the first level does the sheet itself close.
      event.stopImmediatePropagation();
      setPath((now) => now.slice(0, -1));
    };
    window.addEventListener('keydown', onKeyDown, { capture: true });
    // The capture flag has to match, or the listener would stay behind and go back once too often.
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, [open, path]);

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="xl"
      title={section?.label ?? t('shell.all_sections')}
      description={
        section
          ? section.hint || t('shell.grid.under', { section: section.label })
          : t('shell.grid.description')
      }
    >
      <div className="menu-grid">
        <div className="menu-grid-tools">
          {section && !wanted && (
            <Button icon={ArrowLeft} onClick={leave}>
              {t('shell.grid.back_to', { section: opened.at(-2)?.label ?? t('shell.all_sections') })}
            </Button>
          )}
          <SearchInput
            autoFocus
            value={search}
            onChange={setSearch}
            placeholder={t('shell.grid.find')}
            inputProps={{
              'aria-label': t('shell.grid.find_label'),
              onKeyDown(event) {
                // Enter takes the first result, which findItems has put in front. Without a search
                // it is left alone.
                if (event.key === 'Enter' && wanted && tiles[0]) {
                  event.preventDefault();
                  choose(tiles[0]);
                } else if (event.key === 'ArrowDown') {
                  event.preventDefault();
                  // Leads from the field into the tiles, where moveFocus takes over.
                  list.current?.querySelector('button')?.focus();
                }
              },
            }}
          />
          {wanted && <Button onClick={() => setSearch('')}>{t('shell.grid.clear')}</Button>}
        </div>
        {section && !wanted && (
          <button type="button" className="menu-grid-section" onClick={() => go(section.path)}>
            <span>
              <strong>{t('shell.grid.open_section', { section: section.label })}</strong>
              <small>{section.hint || t('shell.grid.go_to_section')}</small>
            </span>
            {t('shell.grid.open')}
          </button>
        )}
        {tiles.length > 0 ? (
          <ul ref={list} className="menu-tiles" onKeyDown={moveFocus}>
            {tiles.map((item, place) => (
              <li key={item.key}>
                <Tile
                  item={item}
                  tone={place % TONES}
                  current={item.key === activeKey}
                  folded={!wanted}
                  waiting={countFor(item)}
                  onChoose={() => choose(item)}
                />
              </li>
            ))}
          </ul>
        ) : (
          <EmptyState
            icon={SearchX}
            title={t('shell.grid.no_match')}
            message={t('shell.grid.no_match_hint')}
          />
        )}
        <PoweredBy />
      </div>
    </Modal>
  );
}

/** The arrows go from tile to tile, by rows where the tiles stand in several columns. */
function moveFocus(event: KeyboardEvent<HTMLUListElement>) {
  const buttons: HTMLElement[] = [...event.currentTarget.querySelectorAll('button')];
  const at = buttons.indexOf(document.activeElement as HTMLElement);
  const top = (button?: Element) => button?.getBoundingClientRect().top;
  // Read from the layout as it stands: the tiles level with the first one make up a row. With ten
  // tiles in rows of four, down from index 1 gives 5, while down from 8 gives 12, where there is
  // no tile, and the focus stays.
  const columns = buttons.filter((button) => top(button) === top(buttons[0])).length;
  // Where the text runs from right to left, the next tile stands on the left.
  const sideways = document.dir === 'rtl' ? -1 : 1;
  const steps = { ArrowDown: columns, ArrowUp: -columns, ArrowRight: sideways, ArrowLeft: -sideways };
  const step = Object.entries(steps).find(([key]) => key === event.key)?.[1];
  // Other keys have no step and keep their usual effect, such as Enter pressing the tile.
  if (!step || at < 0) return;
  event.preventDefault();
  buttons[at + step]?.focus();
}

type TileProps = {
  item: MenuItem;
  /**
   * From 0 to TONES - 1; the ninth tile begins again at 0.
   */
  tone: number;
  current: boolean;
  /** Whether it opens what is folded into it rather than its own page. */
  folded: boolean;
  /**
   * At 0 no count is shown.
   */
  waiting: number;
  onChoose: () => void;
};

/**
 * When something waits, the visible label and the dot are hidden from screen readers and one
 * sentence speaks for both, so the label is not read twice. The sentence gets the full number: 120
 * is drawn as 99+ but passed on as 120.
 */
function Tile({ item, tone, current, folded, waiting, onChoose }: TileProps) {
  const { t } = useT();
  const { label, hint, children } = item;
  return (
    <button
      type="button"
      className="menu-tile"
      data-tone={tone}
      aria-current={current ? 'page' : undefined}
      onClick={onChoose}
    >
      <span className="menu-tile-icon">
        <Icon icon={NAV_ICONS[item.icon]} size={20} />
        {waiting > 0 && (
          <span className="count-dot num" aria-hidden>
            {waiting > 99 ? '99+' : waiting}
          </span>
        )}
      </span>
      <span className="menu-tile-words">
        <strong aria-hidden={waiting > 0 || undefined}>{label}</strong>
        {waiting > 0 && (
          <span className="visually-hidden">{t('shell.badge_waiting', { label, count: waiting })}</span>
        )}
        {hint && <small>{hint}</small>}
        {children && folded && (
          <small className="menu-tile-more">{t('shell.grid.sections', { count: children.length })}</small>
        )}
      </span>
    </button>
  );
}

/** Neighbouring tiles never share a tone, and a tile keeps its own while the set stays the same. */
const TONES = 8;

/** The opened sections, outermost first; one that left the menu meanwhile ends the way. */
function sectionsAlong(items: readonly MenuItem[], path: readonly NavKey[]): MenuItem[] {
  const opened: MenuItem[] = [];
  let level = items;
  for (const key of path) {
    // A key that leads to no item with children cuts the way short: for the path a, b, c with b
    // gone only a is returned, and the grid shows the tiles of a.
    const section = level.find((item) => item.key === key && item.children);
    if (!section) break;
    opened.push(section);
    level = section.children ?? [];
  }
  return opened;
}

/** Those that are called what was typed come before those whose description mentions it, so that Enter opens one. */
function findItems(items: readonly MenuItem[], wanted: string): MenuItem[] {
  const found = flattenMenu(items).filter(({ label, hint }) => matchesAll(`${label} ${hint}`, wanted));
  const isCalled = ({ label }: MenuItem) => Number(matchesAll(label, wanted));
  // A match in the label counts 1, one that needs the description 0, and the higher comes first.
  // The sort is stable, so the order from flattenMenu holds within both groups.
  return found.toSorted((a, b) => isCalled(b) - isCalled(a));
}
