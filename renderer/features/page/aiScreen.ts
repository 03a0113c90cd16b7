import { useEffect } from 'react';

/** What the assistant is told about the screen that the person is looking at. */
export type AiScreenContext = {
  /** The route and its query. */
  screen: string;
  recordType?: string;
  recordId?: number;
  report?: { key: string; filters: Record<string, unknown> };
};

/** "/repair-jobs/7" is the record repair_job 7. */
export function screenFromPath(pathname: string, search: string): AiScreenContext {
  const screen = `${pathname}${search}`.slice(0, 200);
  const parts = pathname.split('/').filter(Boolean);
  const last = parts.at(-1) ?? '';
  const recordId = /^\d+$/.test(last) ? Number(last) : 0;
  const kind = parts.at(-2);
  if (!recordId || !kind) return { screen };
  return { screen, recordType: kind.replaceAll('-', '_').replace(/s$/, ''), recordId };
}

/** The context in the assistant's address; null when there is none or it can't be read. */
export function contextFromSearch(search: string): AiScreenContext | null {
  try {
    const context = JSON.parse(new URLSearchParams(search).get('context') ?? '');
    return typeof context.screen === 'string' ? context : null;
  } catch {
    return null;
  }
}

let published: Partial<AiScreenContext> = {};

/** Adds what only the page on screen knows; gone with the page. */
export function useAiScreen(context: Partial<AiScreenContext>): void {
  const text = JSON.stringify(context);
  useEffect(() => {
    const mine = JSON.parse(text) as Partial<AiScreenContext>;
    published = mine;
    return () => {
      if (published === mine) published = {};
    };
  }, [text]);
}

export const publishedScreen = (): Partial<AiScreenContext> => published;
