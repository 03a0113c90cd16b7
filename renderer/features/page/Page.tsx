import { ArrowLeft, Eye } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';

import { viewScope } from '../../../shared/permissions/visibility.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { classes, Icon, IconButton, type PageTabs, Tabs } from '../../kit/index.ts';
import { play } from '../../theme/motion.ts';
import { AskAiButton } from './AskAiButton.tsx';
import { ActionsPlace } from './PageActions.tsx';
import { useReportedTitle } from './pageTitle.ts';
import { LISTED, OPEN_TO_ALL } from './scopeNote.ts';
import './page.css';

export type PageProps = {
  title: string;
  titleIcon?: ReactNode;
  /** What "Recent" calls the page, where its heading is no name. */
  name?: string;
  description?: ReactNode;
  /** A record's page: the address of its list, such as "/purchases". Back returns there with its filters. */
  back?: string;
  /** In place of "Back". */
  backLabel?: string;
  /** Beside the title: a record's `StatusBadge`. */
  status?: ReactNode;
  /** From `usePageTabs`. */
  tabs?: PageTabs;
  /** The page's buttons. A tab adds its own with `PageActions`. */
  actions?: ReactNode;
  /** A control that belongs at the heading's far end. */
  aside?: ReactNode;
  /** The body takes all the height that is left, up to the window's edges. */
  noPadding?: boolean;
  children: ReactNode;
};

/** The frame of nearly every page: its heading, its actions and its body. */
export function Page(props: PageProps) {
  const { title, titleIcon, description, back, status, tabs, actions, aside, noPadding, children } = props;
  useReportedTitle(props.name ?? title);
  const { pathname, search } = useLocation();
  useLayoutEffect(() => void lastQueries.set(pathname, search), [pathname, search]);
  const body = useRef<HTMLDivElement>(null);
  const [actionsPlace, setActionsPlace] = useState<Element | null>(null);
  // The heading stands still, so that the eye has a place to rest while the page arrives under it.
  useLayoutEffect(() => {
    if (body.current && !noPadding) play([...body.current.children]);
  }, [noPadding]);
  useLayoutEffect(() => scrollToTop(body.current), []);
  return (
    <div className={classes('page', noPadding && 'filled')}>
      <header className="page-header" data-no-print>
        {back && <BackButton to={back} label={props.backLabel} />}
        <div className="page-heading">
          <div className="page-title">
            <h1>
              {titleIcon}
              {title}
            </h1>
            {status}
          </div>
          {description && <p>{description}</p>}
          <ScopeNote tab={tabs?.active} />
        </div>
        <div className="page-actions">
          {!aside && actions}
          <span ref={setActionsPlace} className="tab-actions" />
          <AskAiButton />
          {aside}
        </div>
        {aside && actions && <div className="page-actions below">{actions}</div>}
        {tabs && <Tabs {...tabs} underlined />}
      </header>
      <div ref={body} className="page-body">
        <ActionsPlace value={actionsPlace}>{children}</ActionsPlace>
      </div>
    </div>
  );
}

/** The query that each page had when it was last shown. */
const lastQueries = new Map<string, string>();

function BackButton({ to, label }: { to: string; label?: string }) {
  const { t } = useT();
  const navigate = useNavigate();
  return (
    <IconButton
      className="page-back"
      variant="ghost"
      icon={ArrowLeft}
      label={label ?? t('common.actions.back')}
      onClick={() => navigate(to + (lastQueries.get(to) ?? ''))}
    />
  );
}

/** The page before may have been read to its end. */
export function scrollToTop(within: Element | null): void {
  within?.closest('#page')?.scrollTo(0, 0);
}

/** Says so where a person sees only their own records. */
export function ScopeNote({ tab }: { tab: string | undefined }) {
  const { t } = useT();
  const { pathname } = useLocation();
  const session = useApp((app) => app.session);
  const [, section = '', page] = pathname.split('/');
  const listed = LISTED.get(section) ?? LISTED.get(`${section}/${page}`);
  if (!listed || !session || viewScope(session, listed) !== 'own') return null;
  if (OPEN_TO_ALL.has(pathname) || OPEN_TO_ALL.has(`${pathname}?tab=${tab}`)) return null;
  return (
    <p role="note" className="scope-note">
      <Icon icon={Eye} size={14} />
      {t('common.scope.own')}
    </p>
  );
}
