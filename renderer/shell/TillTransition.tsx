/*
 * Watches the route and, when it moves to or from /pos, lays a short curtain with a drawn till
 * over the page. TillTransition notices the change while rendering and mounts a Curtain under a
 * new key. The Curtain runs its own timers through the steps, lifts, and calls onDone, which takes
 * it away again. A key or a click lifts it early, and where motion is not allowed nothing is
 * drawn.
 */
import { type CSSProperties, useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';

import { useApp } from '../core/app.ts';
import { classes } from '../kit/index.ts';
import { motionAllowed } from '../theme/motion.ts';
import './tillTransition.css';

type Kind = 'enter' | 'exit';

/** Short, since it plays many times a day. */
const CURTAINS = {
  enter: { steps: ['Setting out the products', 'Checking the drawer', 'Ready'], liftAfterMs: 900 },
  exit: { steps: ['Back to the office'], liftAfterMs: 400 },
} as const;
/**
 * Handed to the styles as --lift too, so that they and the removal timer work from one number.
 * Left alone, the curtain for enter is gone after 900 + 260 = 1160 ms.
 */
const LIFT_MS = 260;

/** A brief curtain between the back office and the till. The page under it works all the while. */
export function TillTransition() {
  const onTill = useLocation().pathname === '/pos';
  // Starting from false gives a window opened straight on /pos the curtain too, and one opened
  // elsewhere none.
  const [seen, setSeen] = useState({ onTill: false, sequence: 0, showing: false });
  // React repeats a render that sets its own state before it paints, so the new page is not seen
  // uncovered first. The comparison keeps this from looping.
  if (seen.onTill !== onTill) setSeen({ onTill, sequence: seen.sequence + 1, showing: motionAllowed() });
  if (!seen.showing) return null;
  const onDone = () => setSeen((now) => ({ ...now, showing: false }));
  // A new sequence remounts the curtain, so turning back while it still shows starts the other
  // steps from the first, with fresh timers.
  return <Curtain key={seen.sequence} kind={seen.onTill ? 'enter' : 'exit'} onDone={onDone} />;
}

function Curtain({ kind, onDone }: { kind: Kind; onDone: () => void }) {
  const { steps, liftAfterMs } = CURTAINS[kind];
  const firstName = useApp((app) => app.session?.full_name.trim().split(/\s+/)[0]);
  const business = useApp((app) => app.organization?.name ?? app.settings?.business_name);
  const [step, setStep] = useState(0);
  const [lifting, setLifting] = useState(false);
  // onDone is a new function at each render of the parent; as an effect event it stays out of the
  // dependencies and cannot restart the lift timer.
  const done = useEffectEvent(onDone);

  useEffect(() => {
    const lift = () => setLifting(true);
    // Spread evenly over the time before the lift: for enter at 0, 300 and 600 ms.
    const timers = steps.map((_, index) =>
      setTimeout(() => setStep(index), (index * liftAfterMs) / steps.length),
    );
    timers.push(setTimeout(lift, liftAfterMs));
    // Capture hears the key even where a field stops it from bubbling, and the key still reaches
    // the page.
    window.addEventListener('keydown', lift, { capture: true });
    return () => {
      timers.forEach(clearTimeout);
      window.removeEventListener('keydown', lift, { capture: true });
    };
  }, [steps, liftAfterMs]);

  useEffect(() => {
    if (!lifting) return;
    const timer = setTimeout(done, LIFT_MS);
    return () => clearTimeout(timer);
  }, [lifting]);

  const opening = firstName ? `Opening the till, ${firstName}` : 'Opening the till';
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: any key lifts it too
    <div
      role="status"
      lang="en"
      dir="ltr"
      className={classes('till-curtain', lifting && 'lifting')}
      data-kind={kind}
      style={{ '--lift-after': `${liftAfterMs}ms`, '--lift': `${LIFT_MS}ms` } as CSSProperties}
      onClick={() => setLifting(true)}
    >
      <TillScene />
      <strong>{kind === 'enter' ? opening : 'Closing the till'}</strong>
      {kind === 'enter' && <span>{business}</span>}
      <small key={step}>{steps[step]}</small>
      <span className="till-curtain-progress" />
    </div>
  );
}

const places = (count: number) => Array.from({ length: count }, (_, place) => place);

/**
 * Repeated parts are placed by their index: key 7 stands in the second row at x = 50 + 2 * 19 =
 * 88, and its animation waits 600 ms.
 */
function TillScene() {
  return (
    <svg className="till-scene" width="240" height="190" viewBox="0 0 240 190" aria-hidden>
      <path className="counter" d="M8 182h224" />
      <g className="receipt">
        <path className="paper" d="M160 104V52l5 4 5-4 5 4 5-4 5 4 5-4v52z" />
        {places(4).map((line) => (
          <path
            key={line}
            className={classes('ink', line === 3 && 'strong')}
            d={`M166 ${66 + line * 9}h18`}
          />
        ))}
      </g>
      <path className="stand" d="M90 82h16v22H90z" />
      <rect className="screen" x="50" y="14" width="96" height="68" rx="8" />
      <path className="screen-interface" d="M62 30h44M62 42h72M62 54h58M106 68h28" />
      <rect className="beam" x="56" y="20" width="12" height="56" rx="3" />
      <rect x="38" y="104" width="164" height="44" rx="8" />
      <path className="slit" d="M156 112h38" />
      {places(10).map((key) => (
        <rect
          key={key}
          className="keys"
          x={50 + (key % 5) * 19}
          y={key < 5 ? 114 : 129}
          width="14"
          height="10"
          rx="2"
          style={{ animationDelay: `${250 + 50 * key}ms` }}
        />
      ))}
      <g className="drawer">
        <rect x="32" y="148" width="176" height="28" rx="5" />
        {places(4).map((slot) => (
          <rect key={slot} className="slot" x={42 + slot * 27} y="153" width="22" height="11" rx="2" />
        ))}
        {places(3).map((coin) => (
          <circle key={coin} className={`coin coin-${coin + 1}`} cx={162 + coin * 15} cy="159" r="5" />
        ))}
        <path className="handle" d="M106 170h28" />
      </g>
    </svg>
  );
}
