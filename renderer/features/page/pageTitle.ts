import { createContext, useContext, useEffect } from 'react';
import { useLocation } from 'react-router';

/** `ofRecord` stands for a record that the address names; its title holds against that of the list around it. */
export type ReportTitle = (title: string, ofRecord?: boolean) => void;

/** How a page tells the frame around it what it is called; outside the frame nobody listens. */
export const PageTitleContext = createContext<ReportTitle | null>(null);

export function useReportedTitle(title: string): void {
  const report = useContext(PageTitleContext);
  const { pathname, search } = useLocation();
  // The same page under another address is another page.
  useEffect(() => report?.(title), [report, title, pathname, search]);
}

/** For a record that opens over its list: "Recent" then shows its name, if the address ends in its id. */
export function useRecordTitle(id: number, title: string | null | undefined): void {
  const report = useContext(PageTitleContext);
  const { pathname, search } = useLocation();
  const named = pathname.endsWith(`/${id}`);
  useEffect(() => {
    if (named && title) report?.(title, true);
  }, [report, named, title, pathname, search]);
}
