import './sheets.css';

export type Figure = { label: string; value: string; emphasis?: 'strong' | 'muted' };

/** Labels with their figures, one under the other. A row that is `false` is left out. */
export function Figures({ rows }: { rows: readonly (Figure | false)[] }) {
  return (
    <dl className="sheet-figures">
      {rows.map(
        (row, place) =>
          row && (
            <div key={place} className={row.emphasis}>
              <dt>{row.label}</dt>
              <dd className="num">{row.value}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
