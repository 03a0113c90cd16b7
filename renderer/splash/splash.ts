/*
 * Covers the page with an animated splash while the program starts, and holds back keys and focus
 * meanwhile. `showSplash` draws it, `setSplashStatus` changes its text, and `dismissSplash` only
 * marks it as ready: a timer, key or click then makes it leave. Pressing the mark draws it again
 * and puts the timed exit off. Leaving fades first, and then removes the listeners, element and
 * style before the focus is released.
 */
import { MARK } from '../kit/pictures/brand.ts';
import { readSplashPrefs } from '../theme/splashPrefs.ts';
import { CAPTION_COLOURS, CAPTIONS } from './captions.ts';
import { holdFocus } from './holdFocus.ts';
import css from './splash.css?inline';

const MIN_MS = 4600;
const DRAW_MS = 1500;
const HOLD_MS = 5000;
const EXIT_MS = 320;
const CAPTION_MS = 2600;
const CAPTION_FADE_MS = 360;

interface Splash {
  setStatus(text: string): void;
  dismiss(): void;
}

/**
 * Stays set after the splash has gone, so a later `showSplash` draws nothing. Before it is set,
 * the other two functions do nothing.
 */
let shown: Splash | undefined;

/** Draws the start of the program over its own page, until `dismissSplash` lets it go. Once for each page load. */
export function showSplash(): void {
  shown ??= drawSplash();
}

export function setSplashStatus(text: string): void {
  shown?.setStatus(text);
}

/** The program is ready: the splash goes when it has been seen, or at the next key or click. */
export function dismissSplash(): void {
  shown?.dismiss();
}

function drawSplash(): Splash {
  const prefs = readSplashPrefs();
  const motion = prefs.motion && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  const style = document.createElement('style');
  style.textContent = css;
  document.head.append(style);

  const element = document.createElement('div');
  element.className = 'splash';
  element.dataset.splash = '';
  element.dataset.motion = motion ? 'on' : 'off';
  element.setAttribute('role', 'status');
  if (prefs.font) element.style.setProperty('--splash-font', prefs.font);
  element.innerHTML = CONTENT;
  // The names asked for must exist as classes in `CONTENT`, since a missing one is not checked
  // for.
  const find = <T extends Element>(name: string) => element.querySelector<T>(`.splash-${name}`)!;
  const mark = find<HTMLButtonElement>('mark');
  const status = find<HTMLElement>('status');
  const caption = find<HTMLElement>('caption');

  const shownAt = performance.now();
  let ready = false;
  let leaving = false;
  let drawnAt = shownAt;
  let idleTimer = 0;
  let leaveTimer = 0;

  const darkness = matchMedia('(prefers-color-scheme: dark)');
  const theme = () => (prefs.theme === 'system' ? (darkness.matches ? 'dark' : 'light') : prefs.theme);
  function paint() {
    element.dataset.theme = theme();
    // What shows at the edges while the window grows is part of the splash too.
    document.documentElement.style.background = theme() === 'dark' ? '#0d0f12' : '#eceef1';
  }

  // `drawnAt` is the moment when the drawing will be finished, so it lies ahead while motion is
  // on. The idle mark is taken off and comes back at that moment.
  function draw() {
    const takes = motion ? DRAW_MS : 0;
    drawnAt = performance.now() + takes;
    clearTimeout(idleTimer);
    delete element.dataset.idle;
    idleTimer = window.setTimeout(() => {
      element.dataset.idle = '';
    }, takes);
  }

  function redraw() {
    draw();
    // Cancelling first takes each animation back to its start, so that `play` runs it from the
    // beginning.
    for (const animation of find('glyph').getAnimations()) {
      animation.cancel();
      animation.play();
    }
    scheduleLeave();
  }

  function scheduleLeave() {
    if (!ready || leaving) return;
    // With motion, a drawing started at 0 is done at 1500 and held until 6500, which is later than
    // the minimum of 4600. A redraw at 3000 moves the exit to 9500. Without motion only the 4600
    // count. If the moment has passed, the wait is 0.
    const at = Math.max(shownAt + MIN_MS, motion ? drawnAt + HOLD_MS : 0);
    clearTimeout(leaveTimer);
    leaveTimer = window.setTimeout(leave, Math.max(0, at - performance.now()));
  }

  function leave() {
    if (leaving) return;
    leaving = true;
    clearInterval(captionTimer);
    clearTimeout(idleTimer);
    clearTimeout(leaveTimer);
    document.documentElement.style.removeProperty('background');
    element.dataset.leaving = '';
    // The key listeners stay until the fade is over, so no key slips through to the page. The
    // focus is released last: it is given back only when nothing holds it, and removing the
    // element frees it from the mark.
    setTimeout(() => {
      for (const event of KEYS) window.removeEventListener(event, onKey, true);
      darkness.removeEventListener('change', paint);
      element.remove();
      style.remove();
      releaseFocus();
    }, EXIT_MS);
  }

  // A random start, so that the captions do not begin with the same one at each launch.
  let turn = Math.floor(Math.random() * CAPTIONS.length);
  function nextCaption() {
    const colours = CAPTION_COLOURS[theme()];
    caption.textContent = CAPTIONS[turn % CAPTIONS.length]!;
    caption.style.setProperty('--caption', colours[turn % colours.length]!);
    turn += 1;
  }
  // The text changes between the two fades, while it is invisible. They take 720 ms of the 2600
  // between turns.
  async function turnCaption() {
    if (!motion) return nextCaption();
    const fade = (from: number, to: number) =>
      caption.animate({ opacity: [from, to] }, { duration: CAPTION_FADE_MS, easing: 'ease-in-out' }).finished;
    try {
      await fade(1, 0);
      nextCaption();
      await fade(0, 1);
    } catch {
      // The splash left in the middle of it.
    }
  }

  /** No key reaches the page below; Tab can only go to the mark. */
  function onKey(event: KeyboardEvent) {
    // This stops other listeners but not the browser's own action, so Enter on the focused mark
    // still redraws it until the splash is ready.
    event.stopImmediatePropagation();
    if (event.type !== 'keydown') return;
    if (event.key === 'Tab') {
      event.preventDefault();
      mark.focus();
    } else if (ready) {
      event.preventDefault();
      leave();
    }
  }

  mark.addEventListener('click', (event) => {
    // Otherwise the click would go on to the splash itself, which leaves on a click once it is
    // ready.
    event.stopPropagation();
    redraw();
  });
  element.addEventListener('click', () => {
    if (ready) leave();
  });
  if (motion) {
    element.addEventListener('pointermove', (event) => {
      const { left, top, width, height } = mark.getBoundingClientRect();
      // The distance from the middle of the mark as a share of the window: a quarter of its width
      // to the right gives 0.25, and so a turn of 5.50deg.
      tilt((event.clientX - left - width / 2) / innerWidth, (event.clientY - top - height / 2) / innerHeight);
    });
    element.addEventListener('pointerleave', () => tilt(0, 0));
  }
  function tilt(x: number, y: number) {
    mark.style.setProperty('--turn', `${(x * 22).toFixed(2)}deg`);
    mark.style.setProperty('--lean', `${(-y * 22).toFixed(2)}deg`);
  }

  // Colours and caption are set before the element joins the page, so it never appears without
  // them.
  paint();
  darkness.addEventListener('change', paint);
  nextCaption();
  document.body.append(element);
  draw();
  const captionTimer = setInterval(turnCaption, CAPTION_MS);
  const releaseFocus = holdFocus(element);
  for (const event of KEYS) window.addEventListener(event, onKey, true);

  return {
    setStatus(text) {
      status.textContent = text;
    },
    dismiss() {
      // Only the first call counts, so repeating it neither resets the status text nor the timer.
      if (ready) return;
      ready = true;
      element.dataset.ready = '';
      status.textContent = 'Getting started';
      scheduleLeave();
    },
  };
}

/**
 * `drawSplash` reads this and `CONTENT`, so it must not be called before the module has run to its
 * end.
 */
const KEYS = ['keydown', 'keypress', 'keyup'] as const;

const { grid, corner, glyph, stroke, shift, coin } = MARK;
const CONTENT = `
<button type="button" class="splash-mark" aria-label="Zorvaline. Press to draw the mark again.">
  <svg viewBox="0 0 ${grid} ${grid}" aria-hidden="true">
    <rect class="splash-tile" width="${grid}" height="${grid}" rx="${corner}"/>
    <path class="splash-glyph" d="${glyph}" stroke-width="${stroke}" pathLength="1" transform="translate(${shift} 0)"/>
    <circle class="splash-coin" cx="${coin.x}" cy="${coin.y}" r="${coin.radius}"/>
  </svg>
</button>
<p class="splash-word">zorvaline</p>
<div class="splash-bar" aria-hidden="true"></div>
<p class="splash-status">Starting Zorvaline…</p>
<p class="splash-caption" aria-hidden="true"></p>`;
