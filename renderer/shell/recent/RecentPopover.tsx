/*
 * Draws a dialog beside the menu with the pages opened lately, and hands what the person picks to
 * callbacks. It keeps no state of its own: the pages come in as a prop, and navigating, clearing
 * and closing go out again. One effect keeps the box in place and another takes the focus and
 * watches for presses outside, both for as long as it is mounted. The parent therefore opens it by
 * mounting it and closes it by unmounting it in `onClose`.
 */
import { Circle, Clock, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';

import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Icon, moveWithArrows } from '../../kit/index.ts';
import { NAV_ICONS } from '../menu/navIcons.ts';
import type { RecentPage } from './recentPages.ts';
import './recentPopover.css';

export type RecentPopoverProps = {
  /** The button of the menu that it hangs from. */
  anchor: HTMLElement;
  /**
   * Expected newest first, since the list is cut from its front and not sorted here.
   */
  pages: readonly RecentPage[];
  /** The path on screen, which is not offered. */
  current: string;
  onNavigate: (path: string) => void;
  onClear: () => void;
  onClose: () => void;
};

/**
 * Counted after the page on screen is left out, so that page does not cost a row.
 */
const SHOWN = 8;
/**
 * Pixels, both between menu and box and between box and window edge.
 */
const GAP = 8;

/** The pages a person opened lately, beside the menu. */
export function RecentPopover({ anchor, pages, current, onNavigate, onClear, onClose }: RecentPopoverProps) {
  const { t } = useT();
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const shown = pages.filter(({ path }) => path !== current).slice(0, SHOWN);

  // A layout effect, so the box is placed before the browser paints it. The number of rows is a
  // dependency because it changes the height, and with it the lowest place that the box may take.
  useLayoutEffect(() => {
    const follow = () => box.current && placeBeside(box.current, anchor);
    follow();
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, [anchor, shown.length]);

  // With the focus inside, key presses reach `onKeyDown`. Pass a stable `onClose`: a new function
  // on each render would run this again and move the focus.
  useEffect(() => {
    box.current?.querySelector<HTMLElement>('li button, .recent-head button')?.focus();
    const outside = ({ target }: MouseEvent) => {
      // The anchor counts as inside. Otherwise the mousedown would close the box before the click
      // on the same button arrives.
      const inside = target instanceof Node && (box.current?.contains(target) || anchor.contains(target));
      if (!inside) onClose();
    };
    document.addEventListener('mousedown', outside);
    return () => document.removeEventListener('mousedown', outside);
  }, [anchor, onClose]);

  function closeToAnchor() {
    onClose();
    anchor.focus();
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape') return moveWithArrows(event, list.current);
    // Keeps listeners that come later for the same native event, such as one on the window, from
    // acting on this Escape too.
    event.nativeEvent.stopImmediatePropagation();
    closeToAnchor();
  }

  return (
    <div
      ref={box}
      role="dialog"
      aria-label={t('shell.recent_panel.label')}
      className="popup recent"
      onKeyDown={onKeyDown}
    >
      <header className="recent-head">
        <Icon icon={Clock} />
        <h2>{t('shell.recent_panel.title')}</h2>
        <Button
          variant="subtle"
          size="sm"
          iconOnly
          icon={X}
          aria-label={t('common.actions.close')}
          onClick={closeToAnchor}
        />
      </header>
      {shown.length === 0 && <p className="popup-note">{t('shell.recent_panel.empty')}</p>}
      <ul ref={list}>
        {shown.map(({ path, title, section, icon, at }) => (
          <li key={path}>
            <button
              type="button"
              className="popup-row"
              onClick={() => {
                // Not `closeToAnchor`: the person moves on to another page, so the focus is not
                // sent back to the menu.
                onClose();
                onNavigate(path);
              }}
            >
              <Icon icon={icon ? (NAV_ICONS[icon] ?? Circle) : Circle} size={18} />
              <span className="popup-text">
                {title}
                <small>
                  {section && section !== title && `${section} · `}
                  {relative(at)}
                </small>
              </span>
            </button>
          </li>
        ))}
      </ul>
      {shown.length > 0 && (
        <Button variant="subtle" size="sm" block onClick={onClear}>
          {t('shell.recent_panel.clear')}
        </Button>
      )}
    </div>
  );
}

/** Beside the menu, at the height of its button, and never beyond the window's edges. */
function placeBeside(box: HTMLElement, anchor: HTMLElement): void {
  // The side comes from the whole sidebar, so the box clears it even where the button is narrower.
  // The height below comes from the button itself.
  const menu = (anchor.closest('.sidebar') ?? anchor).getBoundingClientRect();
  const reversed = getComputedStyle(anchor).direction === 'rtl';
  // With the menu's right edge at 240 the box starts at 248. In a right-to-left layout, with the
  // menu's left edge at 1000 and a box 300 wide, it starts at 692.
  const left = reversed ? menu.left - GAP - box.offsetWidth : menu.right + GAP;
  const lowest = window.innerHeight - GAP - box.offsetHeight;
  box.style.left = `${left}px`;
  // In a window 800 high, a box of 300 can start at 492 at the lowest, so a button at 600 gives
  // 492. A box of 900 would give -108, and the outer `max` puts it at 8, with its head in view.
  box.style.top = `${Math.max(GAP, Math.min(anchor.getBoundingClientRect().top, lowest))}px`;
}
