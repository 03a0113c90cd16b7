/*
 * Draws a small sun or moon picture for a part of the day. TimeOfDayIcon sets up the frame and
 * picks the finished drawing from a table keyed by part, and Rays supplies the sun's rays for
 * morning and afternoon.
 */
import type { ReactNode } from 'react';
import { type DayPart, RAYS } from '../../kit/index.ts';

/**
 * The drawings use a 48 by 48 grid, and size only scales it. The icon is hidden from screen
 * readers, so the meaning must also be given in text nearby.
 */
export function TimeOfDayIcon({ part, size = 40 }: { part: DayPart; size?: number }) {
  return (
    <svg
      className="time-of-day"
      data-part={part}
      width={size}
      height={size}
      viewBox="0 0 48 48"
      aria-hidden="true"
    >
      {DRAWINGS[part]}
    </svg>
  );
}

function Rays({ y, inner, outer }: { y: number; inner: number; outer: number }) {
  // Each ray starts as a level line to the right of the centre and is turned about the point (24,
  // y). With inner 12 and outer 17 it runs from x 36 to 41 before turning. The angles serve as
  // keys and so must differ.
  return RAYS.map((angle) => (
    <line key={angle} x1={24 + inner} y1={y} x2={24 + outer} y2={y} transform={`rotate(${angle} 24 ${y})`} />
  ));
}

// A nested svg cuts its content off at its own height, which is the horizon.
const DRAWINGS: Record<DayPart, ReactNode> = {
  morning: (
    <>
      <svg width={48} height={34} aria-hidden="true">
        <circle cx={24} cy={30} r={8.5} />
        <Rays y={30} inner={12} outer={17} />
      </svg>
      <path className="horizon" d="M6 34H42" />
      <path className="horizon" d="M12 39H36" opacity={0.45} />
    </>
  ),
  afternoon: (
    <>
      <circle cx={24} cy={24} r={12} opacity={0.2} />
      <circle cx={24} cy={24} r={9} />
      <Rays y={24} inner={13} outer={19} />
    </>
  ),
  evening: (
    <>
      <svg width={48} height={31} aria-hidden="true">
        <circle cx={24} cy={29} r={10} />
      </svg>
      <path className="horizon" d="M5 31H43" />
      <path className="horizon" d="M11 36H37M16 41H32" opacity={0.45} />
    </>
  ),
  night: (
    <>
      <path d="M23 12A14 14 0 1 0 37.5 29.5A11.5 11.5 0 0 1 23 12Z" />
      <circle cx={12} cy={12} r={1.8} />
      <circle cx={39} cy={8} r={1.4} />
      <circle cx={9} cy={30} r={1.3} />
    </>
  ),
};
