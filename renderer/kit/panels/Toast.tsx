/*
 * Keeps the list of messages that components push through context, and draws it in a stack on the
 * body. A push replaces an earlier message on the same topic, plays a cue and starts a timer. The
 * timer, the close button and the action buttons all end in one dismissal, which marks the message
 * as leaving and removes it a moment later. After each change of the list the stack is measured
 * and placed anew around the topmost sheet. It carries `data-above-sheets`, so an open sheet does
 * not make it inert.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react';
import {
  type CSSProperties,
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useT } from '../../core/language.ts';
import { playCue } from '../../theme/sound/playCue.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon, type IconType } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import './toast.css';

export type ToastLevel = 'success' | 'info' | 'warning' | 'error';

export type ToastMessage = {
  title: string;
  body?: ReactNode;
  level?: ToastLevel;
  actions?: { label: string; icon?: IconType; onClick: () => void }[];
  /** It takes the place of an earlier message on the same topic, so that they don't pile up. */
  topic?: string;
};

type Toasts = { push: (message: ToastMessage) => void };

/**
 * Null stands for a missing provider, which `useToast` turns into an error instead of losing
 * messages silently.
 */
const ToastContext = createContext<Toasts | null>(null);

/** Reports an outcome in a short message that leaves by itself. */
export function useToast(): Toasts {
  const toasts = useContext(ToastContext);
  if (!toasts) throw new Error('useToast needs a ToastProvider above it');
  return toasts;
}

const levels = {
  success: { icon: CircleCheck, cue: 'success' },
  info: { icon: Info, cue: 'notification' },
  warning: { icon: TriangleAlert, cue: 'warning' },
  error: { icon: CircleAlert, cue: 'error' },
} as const;

const MOST_SHOWN = 5;
const EXIT_MS = 160;

/**
 * A leaving message is still in the list: it counts towards the limit and the height of the stack.
 */
type Shown = ToastMessage & { id: number; leaving?: boolean };

/**
 * Actions count before the level: an error with a button stays 15 seconds, not 8.
 */
function lifeOf({ actions, level }: ToastMessage): number {
  if (actions?.length) return 15_000;
  return level === 'error' ? 8000 : 4000;
}

type Place = { className?: string; style?: CSSProperties };

/**
 * One shared object, so that setting it again is no change and React can skip the redraw.
 */
const AT_THE_EDGE: Place = {};

/** As wide as a message beside a sheet is, with its margins. */
const ROOM_BESIDE = 392;
const LEAST_ROOM_BESIDE = 216;

/** Where messages of this height cover no control of the topmost sheet. */
function placeFor(height: number): Place {
  // Sheets under the top one are inert, and so are those that are fading out, so this finds the
  // one in use.
  const sheet = document.querySelector<HTMLElement>('.sheet-layer:not([inert]) > .sheet');
  if (!sheet) return AT_THE_EDGE;
  const centred = sheet.parentElement?.classList.contains('center');
  // A centred sheet shares the free width between two sides: 1280 less 580 leaves 350 on each. A
  // side sheet leaves all of it on one: 1280 less 520 is 760.
  const beside = (window.innerWidth - sheet.offsetWidth) / (centred ? 2 : 1);
  const style = { '--beside-sheet': `${beside}px` } as CSSProperties;
  // Its offsets are those at which it comes to rest, also while it is still moving there.
  if (beside < ROOM_BESIDE && sheet.offsetTop > height + 32) return { className: 'above-sheet', style };
  // A phone's long sheet leaves no room at all: its title is the one part that nobody presses.
  if (beside < LEAST_ROOM_BESIDE) return { className: 'above-sheet over-title', style };
  // Reached with 392 px or more beside the sheet, or with 216 to 391 when the space above it is
  // too low.
  return { style };
}

export function ToastProvider({ children }: { children: ReactNode }) {
  const { t } = useT();
  const [shown, setShown] = useState<readonly Shown[]>([]);

  const stack = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState(AT_THE_EDGE);
  useLayoutEffect(() => {
    const findPlace = () => setPlace(placeFor(stack.current?.offsetHeight ?? 0));
    if (shown.length === 0) return setPlace(AT_THE_EDGE);
    findPlace();
    // The question that is asked next must not open under them.
    const sheets = new MutationObserver(findPlace);
    // Sheets are drawn as direct children of the body, so watching its own children is enough to
    // see them come and go.
    sheets.observe(document.body, { childList: true });
    return () => sheets.disconnect();
  }, [shown]);

  // Safe to call twice: an id that has already gone matches nothing. The timer of `push` relies on
  // this after a message was closed by hand.
  const dismiss = useCallback((id: number) => {
    setShown((all) => all.map((toast) => (toast.id === id ? { ...toast, leaving: true } : toast)));
    setTimeout(() => setShown((all) => all.filter((toast) => toast.id !== id)), EXIT_MS);
  }, []);

  const toasts = useMemo<Toasts>(
    () => ({
      push(message) {
        // The fraction tells apart messages that are pushed in the same millisecond.
        const id = Date.now() + Math.random();
        setShown((all) => {
          // Messages without a topic all stay. Without the first test, two missing topics would
          // count as the same one.
          const others = all.filter(({ topic }) => !topic || topic !== message.topic);
          // `slice(-4)` keeps the newest four, which makes five with the new one. An older one
          // drops out at once, without the leaving phase.
          return [...others.slice(1 - MOST_SHOWN), { ...message, id }];
        });
        playCue(levels[message.level ?? 'info'].cue);
        setTimeout(() => dismiss(id), lifeOf(message));
      },
    }),
    [dismiss],
  );

  return (
    <ToastContext value={toasts}>
      {children}
      {createPortal(
        <div
          ref={stack}
          className={classes('toasts', place.className)}
          style={place.style}
          role="status"
          aria-live="polite"
          data-no-print
          data-above-sheets
        >
          {shown.map((toast) => (
            <div key={toast.id} className={classes('toast', toast.level, toast.leaving && 'leaving')}>
              <span className="toast-badge">
                <Icon icon={levels[toast.level ?? 'info'].icon} size={15} />
              </span>
              <div className="toast-words">
                <strong>{toast.title}</strong>
                {toast.body && <div className="toast-body">{toast.body}</div>}
                {toast.actions && toast.actions.length > 0 && (
                  <div className="toast-actions">
                    {toast.actions.map((action) => (
                      <Button
                        key={action.label}
                        type="button"
                        size="sm"
                        icon={action.icon}
                        onClick={() => {
                          // The action comes first: if it throws, the message stays until its
                          // timer ends.
                          action.onClick();
                          dismiss(toast.id);
                        }}
                      >
                        {action.label}
                      </Button>
                    ))}
                  </div>
                )}
              </div>
              <Button
                type="button"
                variant="subtle"
                size="sm"
                icon={X}
                iconOnly
                aria-label={t('common.actions.dismiss')}
                onClick={() => dismiss(toast.id)}
              />
            </div>
          ))}
        </div>,
        document.body,
      )}
    </ToastContext>
  );
}
