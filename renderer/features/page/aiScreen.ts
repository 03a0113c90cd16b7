import { useEffect } from 'react';

/** What the assistant is told about the screen that the person is looking at. */
export type AiScreenContext = {
  /** The route and its query. */
  screen: string;
  recordType?: string;
  recordId?: number;
  report?: { key: string; filters: unknown };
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
