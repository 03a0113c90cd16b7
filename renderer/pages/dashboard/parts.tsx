/*
 * Holds the pieces the dashboard cards are built from: captioned lines, small figures, tiles, a
 * trend arrow and an empty message. Lines, Figures and Tiles draw nothing when they have nothing
 * to show, so callers can pass empty lists without checking. Line and Tiles ask mayOpen before
 * they make anything clickable.
 */
import { ArrowDownRight, ArrowUpRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Link, useNavigate } from 'react-router';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { Icon, Stat } from '../../kit/index.ts';

/** Rows of a name and its figure, under a caption. Nothing without rows. */
export function Lines({ caption, children }: { caption?: ReactNode; children: readonly ReactNode[] }) {
  // Callers pass the result of one map() as the only child, so children is that array and its
  // length is the number of rows. A second child beside it would make this count children instead,
  // and a caption could then stand above an empty list.
  if (children.length === 0) return null;
  return (
    <div className="dashboard-lines">
      {caption && <h3>{caption}</h3>}
      <ul>{children}</ul>
    </div>
  );
}

type LineProps = { name: ReactNode; note?: ReactNode; lead?: ReactNode; to?: string; children: ReactNode };

export function Line({ name, note, lead, to, children }: LineProps) {
  // Built once for both the link and the plain row, so the two look alike. bdi isolates the name,
  // so one written in the other direction doesn't reorder the text around it.
  const content = (
    <>
      {lead}
      <span className="dashboard-line-name">
        <bdi>{name}</bdi>
        {note && <small>{note}</small>}
      </span>
      <span className="dashboard-line-end">{children}</span>
    </>
  );
  return (
    <li>
      {to && mayOpen(to) ? (
        <Link className="dashboard-line" to={to}>
          {content}
        </Link>
      ) : (
        <div className="dashboard-line">{content}</div>
      )}
    </li>
  );
}

/**
 * Figures uses the label as the React key, so labels within one set must differ.
 */
type Figure = { label: string; value: string; note?: string; tone?: 'bad' };

/** Small figures inside a card. */
export function Figures({ items }: { items: readonly Figure[] }) {
  if (items.length === 0) return null;
  return (
    <dl className="dashboard-figures" data-count={items.length}>
      {items.map(({ label, value, note, tone }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>
            <strong className="num" data-tone={tone}>
              {value}
            </strong>
            {note && <small>{note}</small>}
          </dd>
        </div>
      ))}
    </dl>
  );
}

type Tile = ComponentProps<typeof Stat> & { to?: string };

/** A row of figure tiles, each of which may open its screen. */
export function Tiles({ tiles }: { tiles: readonly (Tile | false | undefined)[] }) {
  const navigate = useNavigate();
  // Callers may write a condition in place of a tile; the false or undefined it leaves is dropped
  // here, and data-count then counts only the tiles that are drawn.
  const shown = tiles.filter((tile) => !!tile);
  if (shown.length === 0) return null;
  return (
    <div className="dashboard-tiles" data-count={shown.length}>
      {shown.map(({ to, ...tile }, place) => (
        <Stat key={place} {...tile} onClick={to && mayOpen(to) ? () => navigate(to) : undefined} />
      ))}
    </div>
  );
}

/**
 * Direction and judgement are separate: up picks the arrow and its spoken label, good picks the
 * tone. A fall can therefore be shown as good news.
 */
export function Trend({ up, good, children }: { up: boolean; good: boolean; children: ReactNode }) {
  const { t } = useT();
  return (
    <span className="dashboard-trend" data-tone={good ? 'ok' : 'bad'}>
      <span role="img" aria-label={t(up ? 'dashboard.kpi.up' : 'dashboard.kpi.down')}>
        <Icon icon={up ? ArrowUpRight : ArrowDownRight} size={15} className="mirrored" />
      </span>
      {children}
    </span>
  );
}

export function Empty({ children }: { children: ReactNode }) {
  return <p className="dashboard-empty">{children}</p>;
}
