/*
 * The panels that stand in for content or comment on it: nothing there, failed, still loading, or
 * a remark. `ErrorState` is an `EmptyState` with a fixed icon and an optional retry button, so a
 * change to the empty panel's layout reaches both. The two loading states have the role `status`
 * and fall back on the same translated word for screen readers.
 */
import { LoaderCircle, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useT } from '../core/language.ts';
import { Motif } from '../theme/Motif.tsx';
import { Button } from './buttons/Button.tsx';
import { Icon, type IconType } from './buttons/Icon.tsx';
import './states.css';

export type EmptyStateProps = {
  icon: IconType;
  title: ReactNode;
  message?: ReactNode;
  action?: ReactNode;
  /** 'h1' where the panel is the whole page. */
  heading?: 'h1' | 'h2';
};

/**
 * `heading` is renamed with a capital because JSX takes a lower-case tag for a literal HTML
 * element.
 */
export function EmptyState({ icon, title, message, action, heading: Heading = 'h2' }: EmptyStateProps) {
  return (
    <div className="empty motif-host">
      <Motif />
      <span className="empty-badge">
        <Icon icon={icon} size={24} />
      </span>
      <Heading>{title}</Heading>
      {message && <p>{message}</p>}
      {action && <div className="empty-action">{action}</div>}
    </div>
  );
}

type ErrorStateProps = { title?: ReactNode; message: ReactNode; onRetry?: () => void };

export function ErrorState({ title, message, onRetry }: ErrorStateProps) {
  const { t } = useT();
  // Only a missing or null `title` gets the general wording; an empty string is kept. Without
  // `onRetry` there is no button, and `EmptyState` then leaves out the action's box too.
  return (
    <EmptyState
      icon={TriangleAlert}
      title={title ?? t('common.state.did_not_work')}
      message={message}
      action={
        onRetry && (
          <Button type="button" variant="primary" onClick={onRetry}>
            {t('common.actions.try_again')}
          </Button>
        )
      }
    />
  );
}

export function Spinner({ label }: { label?: ReactNode }) {
  const { t } = useT();
  // A given label is visible and replaces the hidden loading text, so the two are not both read.
  return (
    <div className="spinner" role="status">
      <Icon icon={LoaderCircle} size={20} className="spin" />
      {label ?? <span className="visually-hidden">{t('common.state.loading')}</span>}
    </div>
  );
}

/** Stands where a table's rows will be. */
export function TableSkeleton({ rows = 6, cols = 5 }: { rows?: number; cols?: number }) {
  const { t } = useT();
  // The first column is twice as wide as the others: 5 columns give `2fr repeat(4, 1fr)`. `cols`
  // has to be 2 or more, since CSS rejects `repeat(0, 1fr)`. Each bar starts 40 ms after the one
  // before, so the last of 30 starts at 1160 ms.
  return (
    <div className="skeleton" role="status" style={{ gridTemplateColumns: `2fr repeat(${cols - 1}, 1fr)` }}>
      <span className="visually-hidden">{t('common.state.loading')}</span>
      {Array.from({ length: rows * cols }, (_, place) => (
        <span key={place} className="skeleton-bar" style={{ animationDelay: `${place * 40}ms` }} />
      ))}
    </div>
  );
}

export type NoticeProps = {
  tone?: 'info' | 'ok' | 'warn' | 'bad';
  icon?: IconType;
  children: ReactNode;
  action?: ReactNode;
};

/** A lasting remark inside a page or a sheet. What has just happened is a toast instead. */
export function Notice({ tone = 'info', icon, children, action }: NoticeProps) {
  // Only a `bad` notice has the role `alert`, which makes screen readers interrupt; the other
  // tones are read in their turn.
  return (
    <div className="notice" data-tone={tone} role={tone === 'bad' ? 'alert' : undefined}>
      {icon && <Icon icon={icon} size={18} />}
      <div className="notice-words">{children}</div>
      {action}
    </div>
  );
}
