import type { ComponentProps } from 'react';
import { type StatusTone, statusInEnglish, statusTone } from '../../shared/statuses.ts';
import { useT } from '../core/language.ts';
import { classes } from './classes.ts';
import './labels.css';

/** What a record is: a category, a kind, a choice. */
export function Tag({
  tone = 'neutral',
  className,
  ...props
}: ComponentProps<'span'> & { tone?: StatusTone | 'accent' }) {
  return <span {...props} className={classes('tag', tone, className)} />;
}

/** How a record stands: a state or a count. */
export function Badge({
  tone = 'neutral',
  className,
  ...props
}: ComponentProps<'span'> & { tone?: StatusTone | 'accent' }) {
  return <span {...props} className={classes('badge', tone, className)} />;
}

/** A record's stored status as a word, in the tone that the status has everywhere. */
export function StatusBadge({ status }: { status: string }) {
  const { tk } = useT();
  return (
    <Badge tone={statusTone(status)}>
      {tk(`business.status.${status}`, undefined, statusInEnglish(status))}
    </Badge>
  );
}
