import { createContext, useContext, useEffect } from 'react';

/** How a page tells the frame around it what it is called; outside the frame nobody listens. */
export const PageTitleContext = createContext<((title: string) => void) | null>(null);

export function useReportedTitle(title: string): void {
  const report = useContext(PageTitleContext);
  useEffect(() => report?.(title), [report, title]);
}
