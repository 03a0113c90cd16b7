import type { ReactNode } from 'react';
import './atelier.css';

type Amount = { label: string; value: ReactNode; strong?: boolean };

/** Labels with their figures at the far end. A row that is `false` is left out. */
export function Amounts({ rows }: { rows: readonly (Amount | false)[] }) {
  return (
    <dl className="atelier-amounts">
      {rows
        .filter((row) => row !== false)
        .map(({ label, value, strong }) => (
          <div key={label} data-strong={strong ? '' : undefined}>
            <dt>{label}</dt>
            <dd className="num">{value}</dd>
          </div>
        ))}
    </dl>
  );
}
