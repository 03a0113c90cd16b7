import { motionAllowed } from '../../theme/motion.ts';
import './pressEffects.css';

/** A short movement of the thing that was pressed, as the shop chose in its appearance settings. */

export type PressEffect = 'wobble' | 'pop' | 'ripple';

/** As long as the animations in pressEffects.css. */
const EFFECT_MS: Record<PressEffect, number> = { wobble: 320, pop: 220, ripple: 480 };

/** Larger things stay where they are: a whole panel that jumps is unsettling. */
const LARGEST_SHARE = 0.12;

const PRESSABLE =
  'button, a[href], summary, [role="button"], [role="option"], [role="tab"], [data-pressable]';
export const EDITABLE =
  'input:not([type="checkbox"], [type="radio"], [type="button"]), textarea, select, [contenteditable="true"]';

export function installPressEffects(): void {
  document.addEventListener('pointerdown', (event) => {
    const effect = currentEffect();
    const target = effect && pressTarget(event.target instanceof Element ? event.target : null);
    if (!effect || !target) return;
    if (effect === 'ripple') spread(target, event.clientX, event.clientY);
    else wobble(target, effect);
  });
}

function currentEffect(): PressEffect | null {
  const chosen = document.documentElement.dataset.pressEffect;
  const effect = chosen === 'wobble' || chosen === 'pop' || chosen === 'ripple' ? chosen : null;
  return effect && motionAllowed() ? effect : null;
}

/** The element that a press on the given one moves. */
function pressTarget(element: Element | null): HTMLElement | null {
  if (!element || element.closest(EDITABLE) || element.closest('[data-no-press-effect], [data-splash]'))
    return null;
  const target = element.closest<HTMLElement>(PRESSABLE);
  if (!target || target.matches(':disabled, [aria-disabled="true"]')) return null;
  const { width, height } = target.getBoundingClientRect();
  return width * height > LARGEST_SHARE * window.innerWidth * window.innerHeight ? null : target;
}

export function wobble(element: HTMLElement, effect: 'wobble' | 'pop'): void {
  const name = `press-${effect}`;
  element.classList.remove('press-wobble', 'press-pop');
  // Reading the layout makes the removal count, so that a second press starts the animation again.
  void element.offsetWidth;
  element.classList.add(name);
  const finish = (event?: AnimationEvent) => {
    if (event && event.target !== element) return;
    element.removeEventListener('animationend', finish);
    clearTimeout(timer);
    element.classList.remove(name);
  };
  const timer = setTimeout(finish, EFFECT_MS[effect] + 80);
  element.addEventListener('animationend', finish);
}

let layer: HTMLElement | undefined;
let rippleTimer: ReturnType<typeof setTimeout> | undefined;

export function spread(element: HTMLElement, x: number, y: number): void {
  if (!layer) {
    layer = document.createElement('div');
    layer.className = 'ripple';
    layer.ariaHidden = 'true';
    // In the top layer, so that it also covers the rows of an open menu.
    layer.popover = 'manual';
    layer.append(document.createElement('span'));
  }
  if (!layer.isConnected) document.body.append(layer);
  const box = element.getBoundingClientRect();
  const look = getComputedStyle(element);
  const across = Math.max(x - box.left, box.right - x);
  const down = Math.max(y - box.top, box.bottom - y);
  Object.assign(layer.style, {
    width: `${box.width}px`,
    height: `${box.height}px`,
    translate: `${box.left}px ${box.top}px`,
    borderRadius: look.borderRadius,
    color: look.color,
  });
  layer.style.setProperty('--x', `${x - box.left}px`);
  layer.style.setProperty('--y', `${y - box.top}px`);
  layer.style.setProperty('--radius', `${Math.hypot(across, down)}px`);

  clearTimeout(rippleTimer);
  stopRipple();
  layer.showPopover();
  rippleTimer = setTimeout(stopRipple, EFFECT_MS.ripple + 40);
}

/** Hidden and shown again, the circle starts its animation anew. */
function stopRipple(): void {
  if (layer?.matches(':popover-open')) layer.hidePopover();
}
