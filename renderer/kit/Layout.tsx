import type { ComponentProps, ReactNode } from 'react';
import { classes } from './classes.ts';
import './layout.css';

/** The steps of the theme's spacing. */
export type Gap = 'xs' | 's' | 'm' | 'l';

type BoxProps = ComponentProps<'div'> & { gap?: Gap };

/** Things one under the other. */
export function Stack({ gap = 'm', className, ...props }: BoxProps) {
  return <div {...props} data-gap={gap} className={classes('stack', className)} />;
}

/** Things side by side, wrapping when they must. A `SearchInput` takes the room that is left. */
export function Row({ gap = 's', className, ...props }: BoxProps) {
  return <div {...props} data-gap={gap} className={classes('row', className)} />;
}

/** Equal columns, as many as fit at `least` pixels each. */
export function Columns({
  gap = 'm',
  least = 240,
  className,
  style,
  ...props
}: BoxProps & { least?: number }) {
  const columns = `repeat(auto-fit, minmax(min(100%, ${least}px), 1fr))`;
  return (
    <div
      {...props}
      data-gap={gap}
      className={classes('columns', className)}
      style={{ gridTemplateColumns: columns, ...style }}
    />
  );
}

export type SectionProps = { title: ReactNode; hint?: ReactNode; action?: ReactNode; children?: ReactNode };

/** A titled part of a long form or of a record's details. */
export function Section({ title, hint, action, children }: SectionProps) {
  return (
    <section className="section">
      <header>
        <h3>{title}</h3>
        {action}
        {hint && <p>{hint}</p>}
      </header>
      {children}
    </section>
  );
}

/** What is known of a record: names and values. Values that are missing leave their line out. */
export function Facts({ items }: { items: readonly { label: ReactNode; value: ReactNode }[] }) {
  return (
    <dl className="facts">
      {items
        .filter(({ value }) => value !== null && value !== undefined && value !== '' && value !== false)
        .map(({ label, value }, place) => (
          <div key={place}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
    </dl>
  );
}
