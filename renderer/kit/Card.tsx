import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import { Motif } from '../theme/Motif.tsx';
import { useChangeFlash } from '../theme/motion.ts';
import { classes } from './classes.ts';
import './card.css';

export type CardProps = ComponentProps<'div'> & {
  /** Off for a table, a list or a header that reaches the card's edges. */
  padded?: boolean;
};

export function Card({ padded = true, className, ...props }: CardProps) {
  return <div {...props} className={classes('card', padded && 'padded', className)} />;
}

export type CardHeaderProps = { title: ReactNode; sub?: ReactNode; action?: ReactNode };

export function CardHeader({ title, sub, action }: CardHeaderProps) {
  return (
    <header className="card-header">
      <div className="card-heading">
        <h2>{title}</h2>
        {sub && <p>{sub}</p>}
      </div>
      {action}
    </header>
  );
}

/** A card with a heading, and its content one under the other. */
export function TitledCard({
  className,
  children,
  ...header
}: CardHeaderProps & Pick<CardProps, 'className' | 'children'>) {
  return (
    <Card padded={false} className={className}>
      <CardHeader {...header} />
      <div className="card-content">{children}</div>
    </Card>
  );
}

export type StatProps = {
  label: ReactNode;
  value: ReactNode;
  foot?: ReactNode;
  /** The status colour the value is drawn in, or the accent for the figure that matters. */
  tone?: 'ok' | 'warn' | 'bad' | 'info' | 'accent';
  onClick?: () => void;
  pressed?: boolean;
  /** Carries the drawing of the business. */
  motif?: boolean;
};

/** Of the longest word, which no line can break. The spaces within an amount are none. */
const charactersOf = (text: string | number) => Math.max(...`${text}`.split(' ').map((word) => word.length));

/** A figure with its name; the figure flashes when it changes. */
export function Stat({ label, value, foot, tone, onClick, pressed, motif }: StatProps) {
  const plain = typeof value === 'string' || typeof value === 'number' ? value : null;
  const flash = useChangeFlash(plain, 'motion-value-a', 'motion-value-b');
  const size = plain === null ? undefined : ({ '--characters': charactersOf(plain) } as CSSProperties);
  const content = (
    <>
      {motif && <Motif />}
      <span className="stat-label">{label}</span>
      <span className={classes('stat-value num', tone, flash)} style={size}>
        {value}
      </span>
      {foot && <span className="stat-foot">{foot}</span>}
    </>
  );
  const name = classes('card padded stat', motif && 'motif-host motif-small');
  if (!onClick) return <div className={name}>{content}</div>;
  return (
    <button type="button" className={name} aria-pressed={pressed} onClick={onClick}>
      {content}
    </button>
  );
}
