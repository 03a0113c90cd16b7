/** The frame of a page: its heading, its actions, and what it tells the shell and the assistant about itself. */

export { type AiScreenContext, contextFromSearch, screenFromPath, useAiScreen } from './aiScreen.ts';
export { ClosedPage } from './ClosedPage.tsx';
export { Page, type PageProps, ScopeNote, scrollToTop } from './Page.tsx';
export { PageActions } from './PageActions.tsx';
export { PageTitleContext, type ReportTitle, useRecordTitle, useReportedTitle } from './pageTitle.ts';
