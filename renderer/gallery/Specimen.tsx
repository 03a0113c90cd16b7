import type { ReactNode } from 'react';
import { Card } from '../kit/index.ts';

/** One kind of control with its states in a row. */
export function Specimen({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="specimen" aria-label={title}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}

/** The same things on each ground that a screen has. */
export function Grounds({ children }: { children: ReactNode }) {
  return (
    <div className="grounds">
      <div className="ground">{children}</div>
      <Card>{children}</Card>
      <Card style={{ background: 'var(--surface-2)' }}>{children}</Card>
    </div>
  );
}
