/*
 * Chooses what the customer sees: the sale, a mirror of the till, or a slide show once the till
 * has been quiet long enough. Events from the till carry the state and restart the idle clock.
 */
import { useEffect, useState } from 'react';
import {
  type CustomerDisplayState,
  DEFAULT_CUSTOMER_DISPLAY,
  isQuiet,
} from '../../../shared/sales/customerDisplay.ts';
import { useApp } from '../../core/app.ts';
import { call, onEvent } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Mirror } from './Mirror.tsx';
import { SaleView } from './SaleView.tsx';
import { Screensaver } from './Screensaver.tsx';
import './display.css';

/** The window that faces the customer: the sale or the till's own screen, and a slide show when nothing happens. */
export default function CustomerDisplay() {
  const { t } = useT();
  const stored = useApp((app) => app.settings?.pos.customer_display);
  // Stored settings come last and so win; without any, the defaults stand.
  const { mode, idle_seconds, slide_seconds, media } = { ...DEFAULT_CUSTOMER_DISPLAY, ...stored };
  const { shown, activeAt } = useDisplayState();
  const idle = useHasPassed(activeAt + idle_seconds * 1000);
  const title = t('pos.display.window_title');
  useEffect(() => {
    document.title = title;
  }, [title]);

  const sale = <SaleView shown={shown} />;
  const awake = mode === 'mirror' ? <Mirror fallback={sale} /> : sale;
  // An idle time of 0 or an empty list turns the slide show off.
  if (!isQuiet(shown) || !idle || idle_seconds <= 0 || media.length === 0) return awake;
  return <Screensaver media={media} slideSeconds={slide_seconds} fallback={awake} />;
}

/** What the till sent last, and when. Times are `performance.now()`, which setting the clock does not move. */
function useDisplayState() {
  const [current, setCurrent] = useState(() => ({
    shown: { state: 'idle' } as CustomerDisplayState,
    activeAt: performance.now(),
  }));
  useEffect(() => {
    // An event may overtake the answer to the first call; the late answer is then dropped.
    let outdated = false;
    call('display.current').then(
      (shown) => outdated || setCurrent((now) => ({ ...now, shown })),
      () => {},
    );
    return onEvent('event.display', (shown) => {
      outdated = true;
      setCurrent({ shown, activeAt: performance.now() });
    });
  }, []);
  return current;
}

/**
 * Remembers which moment passed instead of a plain flag. When activity moves the moment from 70000
 * to 95000, the comparison fails in that same render, with no reset needed.
 */
function useHasPassed(moment: number): boolean {
  const [passed, setPassed] = useState<number>();
  useEffect(() => {
    const timer = setTimeout(() => setPassed(moment), moment - performance.now());
    return () => clearTimeout(timer);
  }, [moment]);
  return passed === moment;
}
