/*
 * Keeps a list of recently opened pages for each user in the preferences, and mirrors it in React
 * state. `visited` and `retitled` are pure and work out the next list. The hook's `change` runs
 * them on the stored list, then saves and shows the result. A list returned unchanged, as the same
 * array, means that there is nothing to save or draw.
 */
import { useCallback } from 'react';

import type { IconName } from '../../../shared/navigation/icons.ts';
import { readPreference, savePreference } from '../../core/preferences.ts';
import { useDerivedState } from '../../kit/index.ts';

/** A page that a person opened lately on this device. */
export type RecentPage = {
  /** With its query. */
  path: string;
  title: string;
  /** The menu section that it belongs to. */
  section?: string;
  icon?: IconName;
  /** The last visit, in milliseconds. */
  at: number;
};

/**
 * More than the popover shows; the oldest entries fall off the end.
 */
const KEPT = 20;

/** Newest first, one entry for each path; a page keeps the title that it gave itself. */
export function visited(pages: readonly RecentPage[], page: RecentPage): RecentPage[] {
  // Looked up before the path is filtered out, because the new entry takes over its title. The
  // other fields come from the new visit.
  const before = pages.find(({ path }) => path === page.path);
  const others = pages.filter(({ path }) => path !== page.path);
  return [{ ...page, title: before?.title ?? page.title }, ...others].slice(0, KEPT);
}

export function retitled(pages: readonly RecentPage[], path: string, title: string): readonly RecentPage[] {
  // Returns the very array that came in when the path is unknown or already has this title.
  // `change` relies on that identity.
  if (!pages.some((page) => page.path === path && page.title !== title)) return pages;
  return pages.map((page) => (page.path === path ? { ...page, title } : page));
}

/**
 * Separate for each user, so people who share a computer do not see each other's pages.
 */
const keyOf = (userId: number) => `zorvaline.recent.${userId}`;

function read(userId: number): readonly RecentPage[] {
  try {
    const stored: unknown = JSON.parse(readPreference(keyOf(userId)) ?? '[]');
    // Entries are checked one by one, so a malformed one is dropped and the rest stay. A missing,
    // unparsable or non-array value gives an empty list.
    return Array.isArray(stored) ? stored.filter(isRecentPage) : [];
  } catch {
    return [];
  }
}

function isRecentPage(value: unknown): value is RecentPage {
  // The `?.` below covers null, and a bare number or string simply has no `path`. `section` and
  // `icon` are not checked.
  const page = value as Partial<RecentPage> | null;
  return typeof page?.path === 'string' && typeof page.title === 'string' && typeof page.at === 'number';
}

export function useRecentPages(userId: number) {
  const [pages, setPages] = useDerivedState(userId, () => read(userId));
  const change = useCallback(
    (next: (pages: readonly RecentPage[]) => readonly RecentPage[]) => {
      // Read again rather than taken from `pages`: two changes before the next render would both
      // start from the same rendered list, and the second would undo the first.
      const held = read(userId);
      const changed = next(held);
      if (changed === held) return;
      savePreference(keyOf(userId), JSON.stringify(changed));
      setPages(changed);
    },
    [userId, setPages],
  );
  return {
    pages,
    visit: useCallback(
      (page: Omit<RecentPage, 'at'>, supersedes?: string) =>
        change((all) =>
          visited(
            all.filter(({ path }) => path !== supersedes),
            { ...page, at: Date.now() },
          ),
        ),
      [change],
    ),
    title: useCallback(
      (path: string, title: string) => change((all) => retitled(all, path, title)),
      [change],
    ),
    clear: useCallback(() => change(() => []), [change]),
  };
}
