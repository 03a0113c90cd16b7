/*
 * Shows a picture in a modal layer on the body and keeps its zoom and offset in one `view`, which
 * buttons, keys, wheel and pointers all change. A pointer going down records its place and starts
 * a gesture that remembers the view of that moment; moves are reckoned from that start, not from
 * the previous move. When the last pointer lifts without having moved, it was a tap, which
 * switches between fitted and enlarged. `ZoomableImage` mounts the viewer only while it is open,
 * so each opening starts fitted.
 */
import { Maximize, Minus, Plus, X } from 'lucide-react';
import {
  type CSSProperties,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useT } from '../../core/language.ts';
import { Button } from '../buttons/Button.tsx';
import { useModalLayer } from '../panels/openSheets.ts';
import { FITTED, MOST_ZOOM, type Point, type View, ZOOM_STEP, zoomTo } from './zoom.ts';
import './pictures.css';

/**
 * `distance` is 0 while one pointer is down, `at` is where the first one started, and `moved`
 * rules out a tap.
 */
type Gesture = { distance: number; at: Point; from: View; moved: boolean };

export type ImageViewerProps = { src: string; alt: string; onClose: () => void };

/** One picture over the whole window, to zoom and move by mouse, keys and fingers. */
export function ImageViewer({ src, alt, onClose }: ImageViewerProps) {
  const { t, number } = useT();
  const layer = useModalLayer(true);
  const stage = useRef<HTMLDivElement>(null);
  // Pointers that are down, by id. A Map keeps the order of arrival, so the first two lead the
  // gesture and a third has no effect on it.
  const pointers = useRef(new Map<number, Point>());
  const gesture = useRef<Gesture>(null);
  const [view, setView] = useState(FITTED);
  const [dragging, setDragging] = useState(false);

  // Works from the current view, so the key listener, which is set up only once, never zooms from
  // an outdated one.
  const zoomBy = (factor: number) => setView((now) => zoomTo(now, now.zoom * factor));

  // Measures from the middle of the stage: on a stage 800 wide that begins at 0, a press at 500
  // gives x = 100.
  function fromCentre(clientX: number, clientY: number): Point {
    const box = stage.current?.getBoundingClientRect() ?? new DOMRect();
    return { x: clientX - box.left - box.width / 2, y: clientY - box.top - box.height / 2 };
  }

  // Lets the listener below call the newest `onClose` without being removed and added at each
  // drawing.
  const closing = useRef(onClose);
  useLayoutEffect(() => {
    closing.current = onClose;
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape') closing.current();
      else if (event.key === '+' || event.key === '=') zoomBy(ZOOM_STEP);
      else if (event.key === '-') zoomBy(1 / ZOOM_STEP);
      else return;
      event.preventDefault();
      // With `capture` on the window this runs before the Escape listener of the sheets, so the
      // key closes the viewer and not the sheet under it.
      event.stopImmediatePropagation();
    };
    window.addEventListener('keydown', onKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, []);

  // Runs again whenever a pointer joins or one of several lifts. Measuring on from the old start
  // would make the picture jump.
  function startGesture() {
    const [first, second] = [...pointers.current.values()];
    if (!first) return;
    gesture.current = {
      distance: second ? Math.hypot(second.x - first.x, second.y - first.y) : 0,
      at: first,
      from: view,
      moved: second !== undefined,
    };
  }

  function onPointerDown(event: PointerEvent) {
    // Moves keep coming to the picture even when the pointer leaves it.
    event.currentTarget.setPointerCapture(event.pointerId);
    pointers.current.set(event.pointerId, fromCentre(event.clientX, event.clientY));
    startGesture();
    setDragging(true);
  }

  function onPointerMove(event: PointerEvent) {
    const started = gesture.current;
    // A mouse that passes over without being pressed has no entry, and moves nothing.
    if (!started || !pointers.current.has(event.pointerId)) return;
    pointers.current.set(event.pointerId, fromCentre(event.clientX, event.clientY));
    const [first, second] = [...pointers.current.values()];
    if (!first) return;
    // The zoom follows the ratio to the starting distance: from zoom 2, fingers going from 100 to
    // 150 apart ask for 3. Two that start on the same spot would divide by zero.
    if (second && started.distance > 0) {
      const distance = Math.hypot(second.x - first.x, second.y - first.y);
      const middle = { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 };
      setView((now) => zoomTo(now, (started.from.zoom * distance) / started.distance, middle));
      return;
    }
    const x = first.x - started.at.x;
    const y = first.y - started.at.y;
    // Leaves room for an unsteady finger: 3 across and 1 down is still a tap. Once set, it stays
    // set, even if the pointer returns to its start.
    if (Math.abs(x) + Math.abs(y) > 4) started.moved = true;
    // A fitted picture stays where it is, yet dragging it has already ruled out a tap.
    if (started.moved && started.from.zoom > 1) {
      const { offset, zoom } = started.from;
      setView({ zoom, offset: { x: offset.x + x, y: offset.y + y } });
    }
  }

  function onPointerEnd(event: PointerEvent) {
    // Read before the entry is deleted, because a tap zooms around this point.
    const at = pointers.current.get(event.pointerId);
    pointers.current.delete(event.pointerId);
    if (pointers.current.size > 0) {
      // The finger that stays goes on from here.
      startGesture();
      // Otherwise lifting the second finger of a pinch would count as a tap and switch the zoom.
      if (gesture.current) gesture.current.moved = true;
      return;
    }
    setDragging(false);
    // A cancelled pointer is not a tap: the system took it away.
    const tapped = gesture.current?.moved === false && event.type === 'pointerup';
    gesture.current = null;
    if (tapped) setView((now) => (now.zoom > 1 ? FITTED : zoomTo(now, ZOOM_STEP, at)));
  }

  const fitted = view.zoom === 1;
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the picture is a shortcut for its close button
    // biome-ignore lint/a11y/useKeyWithClickEvents: only keeps presses from the page that opened the viewer
    <div
      ref={layer}
      className="image-viewer"
      onClick={(event) => event.stopPropagation()}
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={(event) => {
        // React passes events from a portal on to the components that drew it, so a press here
        // would also reach the page behind.
        event.stopPropagation();
        // A press on the picture has the image as its target, so it does not close the viewer.
        if (event.target === event.currentTarget || event.target === stage.current) onClose();
      }}
      onWheel={(event) => {
        const around = fromCentre(event.clientX, event.clientY);
        // The exponential makes steps undo each other: a delta of -100 multiplies by about 1.40
        // and +100 by about 0.72, which together give 1.
        setView((now) => zoomTo(now, now.zoom * Math.exp(-event.deltaY / 300), around));
      }}
    >
      <div role="dialog" aria-modal="true" aria-label={alt || t('common.image_viewer.title')} tabIndex={-1}>
        <div className="image-viewer-bar">
          <Button
            type="button"
            icon={Minus}
            iconOnly
            aria-label={t('common.image_viewer.zoom_out')}
            disabled={fitted}
            onClick={() => zoomBy(1 / ZOOM_STEP)}
          />
          <span className="num">{number(Math.round(view.zoom * 100))}%</span>
          <Button
            type="button"
            icon={Plus}
            iconOnly
            aria-label={t('common.image_viewer.zoom_in')}
            disabled={view.zoom >= MOST_ZOOM}
            onClick={() => zoomBy(ZOOM_STEP)}
          />
          <Button
            type="button"
            icon={Maximize}
            iconOnly
            aria-label={t('common.image_viewer.reset')}
            disabled={fitted}
            onClick={() => setView(FITTED)}
          />
          <strong>{alt}</strong>
          <Button type="button" icon={X} iconOnly aria-label={t('common.actions.close')} onClick={onClose} />
        </div>
        <div className="image-viewer-stage" ref={stage}>
          <img
            src={src}
            alt={alt}
            draggable={false}
            className={dragging ? 'dragging' : undefined}
            style={{
              translate: `${view.offset.x}px ${view.offset.y}px`,
              scale: view.zoom,
              cursor: fitted ? 'zoom-in' : dragging ? 'grabbing' : 'grab',
            }}
            onPointerDown={onPointerDown}
            onPointerMove={onPointerMove}
            onPointerUp={onPointerEnd}
            onPointerCancel={onPointerEnd}
          />
        </div>
      </div>
    </div>,
    document.body,
  );
}

export type ZoomableImageProps = {
  src?: string;
  alt: string;
  children: ReactNode;
  className?: string;
  style?: CSSProperties;
};

/** Makes a picture open larger when it is pressed. */
export function ZoomableImage({ src, alt, children, className, style }: ZoomableImageProps) {
  const { t } = useT();
  const [open, setOpen] = useState(false);
  // Without a source there is nothing to enlarge, so the children stand without a button around
  // them.
  if (!src) return children;
  return (
    <>
      <button
        type="button"
        className={`zoomable ${className ?? ''}`}
        style={style}
        aria-label={t('common.image_viewer.open')}
        onClick={(event) => {
          event.stopPropagation();
          setOpen(true);
        }}
        onKeyDown={(event) => {
          // Keeps the key from a row or card around the button that reacts to it too. The button's
          // own click still follows, because the default is not prevented.
          if (event.key === 'Enter' || event.key === ' ') event.stopPropagation();
        }}
      >
        {children}
      </button>
      {open && <ImageViewer src={src} alt={alt} onClose={() => setOpen(false)} />}
    </>
  );
}
