import { type KeyboardEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react';
import { clamp } from '../../../shared/rounding.ts';
import { number } from '../../core/formatting.ts';
import { useWidth } from '../useWidth.ts';
import { type ChartColour, chartColour, colourInTurn } from './colours.ts';
import { type ChartFrame, createPlot, DEFAULT_FRAME, labelledPoints, type Values } from './plot.ts';
import './charts.css';

export type ChartLine = {
  name: string;
  values: Values;
  /** The chart colours in turn unless given. */
  colour?: ChartColour;
  dashed?: boolean;
  /** Tints the area under it. */
  filled?: boolean;
};

export type LineChartProps = {
  /** What the chart says, in a sentence: screen readers speak it in place of the picture. */
  label: string;
  /** One for each point. */
  labels: readonly string[];
  lines: readonly ChartLine[];
  format?: (value: number) => string;
  /** A shaded range, with the legend's words for it. */
  band?: { label: string; low: Pick<ChartLine, 'name' | 'values'>; high: Pick<ChartLine, 'name' | 'values'> };
  /** A dashed level across the plot, such as a reorder level. */
  threshold?: { value: number; label: string };
  /** Two texts under the plot's ends, in place of labels spread along it. */
  ends?: readonly [first: string, last: string];
  /** What the card shows for a point; its label and every value unless given. */
  readout?: (index: number) => ReactNode;
  /** Shown when there are several lines, unless given. */
  legend?: boolean;
  frame?: Partial<ChartFrame>;
};

const UNITS_PER_LABEL = 80;
const plainNumber = (value: number) => number(value);

/** Values over time, left to right in every language. A pointer, a finger or the arrow keys read out single points. */
export function LineChart(props: LineChartProps) {
  const { labels, band, threshold, ends, format = plainNumber } = props;
  const root = useRef<HTMLDivElement>(null);
  const [active, setActive] = useState<number | null>(null);
  const full = { ...DEFAULT_FRAME, ...props.frame };
  // A narrow place gets a narrower drawing; scaled down, its words could not be read.
  const frame = { ...full, width: Math.min(full.width, useWidth(root) || full.width) };
  const lines = props.lines.map((line, place) => ({
    ...line,
    stroke: chartColour(line.colour ?? colourInTurn(place)),
  }));
  const series = band ? [...lines, band.low, band.high] : lines;
  const count = labels.length;
  const plot = createPlot(frame, count, [
    ...series.flatMap(({ values }) => values),
    threshold?.value ?? null,
  ]);
  const right = frame.width - frame.right;
  const shown = active !== null && active < count && count > 1 ? active : null;

  function onPointer(event: PointerEvent) {
    const box = event.currentTarget.getBoundingClientRect();
    setActive(plot.indexAt(((event.clientX - box.left) / box.width) * frame.width));
  }

  function onKeyDown(event: KeyboardEvent) {
    const to = { ArrowLeft: (shown ?? count) - 1, ArrowRight: (shown ?? -1) + 1, Home: 0, End: count }[
      event.key
    ];
    if (to === undefined) return;
    event.preventDefault();
    setActive(clamp(to, 0, count - 1));
  }

  function allValuesAt(index: number) {
    return (
      <>
        <strong>{labels[index]}</strong>
        {series.map(({ name, values }) => {
          const value = values[index] ?? null;
          return (
            value !== null && (
              <span key={name}>
                {name}: <b className="num">{format(value)}</b>
              </span>
            )
          );
        })}
      </>
    );
  }

  const axis = ends
    ? ends.map((text, place) => ({ text, x: place ? right : frame.left, last: place > 0 }))
    : labelledPoints(count, Math.max(2, Math.floor((right - frame.left) / UNITS_PER_LABEL))).map((index) => ({
        text: labels[index],
        x: plot.x(index),
        last: index > 0 && index === count - 1,
      }));

  return (
    <div className="line-chart" ref={root}>
      <svg
        role="img"
        aria-label={props.label}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys read out its points
        tabIndex={0}
        viewBox={`0 0 ${frame.width} ${frame.height}`}
        onPointerDown={onPointer}
        onPointerMove={onPointer}
        // A lifted finger has left too, but is still reading.
        onPointerLeave={(event) => event.pointerType !== 'touch' && setActive(null)}
        onBlur={() => setActive(null)}
        onKeyDown={onKeyDown}
      >
        {plot.grid.map((value) => (
          <g key={value}>
            <path className="chart-grid" d={`M${frame.left},${plot.y(value)}H${right}`} />
            <text x={frame.left - 8} y={plot.y(value) + 4} textAnchor="end">
              {format(value)}
            </text>
          </g>
        ))}
        {band && <path className="chart-band" d={plot.between(band.high.values, band.low.values)} />}
        {lines.map(
          ({ name, values, filled, stroke }) =>
            filled && (
              <path
                key={name}
                fill={stroke}
                opacity={0.08}
                d={plot.between(
                  values,
                  values.map(() => plot.low),
                )}
              />
            ),
        )}
        {threshold && (
          <g className="chart-threshold">
            <path d={`M${frame.left},${plot.y(threshold.value)}H${right}`} />
            <text x={right} y={plot.y(threshold.value) - 5} textAnchor="end">
              {threshold.label}
            </text>
          </g>
        )}
        {lines.map(({ name, values, dashed, stroke }) => (
          <path
            key={name}
            className="chart-line"
            stroke={stroke}
            strokeDasharray={dashed ? '6 5' : undefined}
            d={plot.line(values)}
          />
        ))}
        {axis.map(({ text, x, last }) => (
          <AxisLabel
            key={x}
            x={x}
            y={frame.height - 6}
            anchor={last ? 'end' : ends ? 'start' : 'middle'}
            text={text ?? ''}
          />
        ))}
        {shown !== null && (
          <g className="chart-cursor">
            <path d={`M${plot.x(shown)},${frame.top}V${frame.height - frame.bottom}`} />
            {lines.map(({ name, values, stroke }) => {
              const value = values[shown] ?? null;
              return (
                value !== null && (
                  <circle key={name} cx={plot.x(shown)} cy={plot.y(value)} r={4.5} fill={stroke} />
                )
              );
            })}
          </g>
        )}
      </svg>
      <div aria-live="polite">
        {shown !== null && (
          <div
            className="chart-readout"
            data-side={shown > count / 2 ? 'left' : 'right'}
            style={{ left: `${(plot.x(shown) / frame.width) * 100}%` }}
          >
            {(props.readout ?? allValuesAt)(shown)}
          </div>
        )}
      </div>
      {(props.legend ?? series.length > 1) && (
        <ul className="chart-legend">
          {lines.map(({ name, dashed, stroke }) => (
            <li key={name}>
              <span style={{ borderTop: `3px ${dashed ? 'dashed' : 'solid'} ${stroke}` }} />
              {name}
            </li>
          ))}
          {band && <li>{band.label}</li>}
        </ul>
      )}
    </div>
  );
}

type AxisLabelProps = { x: number; y: number; anchor: 'start' | 'middle' | 'end'; text: string };

const MIRRORED = { start: 'end', middle: 'middle', end: 'start' } as const;

/** An Arabic date keeps its own order inside the drawing. SVG then counts the anchor from the right. */
function AxisLabel({ x, y, anchor, text }: AxisLabelProps) {
  const rtl = /[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text);
  return (
    <text x={x} y={y} direction={rtl ? 'rtl' : undefined} textAnchor={rtl ? MIRRORED[anchor] : anchor}>
      {text}
    </text>
  );
}
