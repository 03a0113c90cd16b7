import { createContext, useContext, useEffect } from 'react';
import { useLocation } from 'react-router';

/** How a page tells the frame around it what it is called; outside the frame nobody listens. */
export const PageTitleContext = createContext<((title: string) => void) | null>(null);

export function useReportedTitle(title: string): void {
  const report = useContext(PageTitleContext);
  const { pathname, search } = useLocation();
  // The same page under another address is another page.
  useEffect(() => report?.(title), [report, title, pathname, search]);
}
