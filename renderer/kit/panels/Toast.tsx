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
};

type Toasts = { push: (message: ToastMessage) => void };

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

type Shown = ToastMessage & { id: number; leaving?: boolean };

function lifeOf({ actions, level }: ToastMessage): number {
  if (actions?.length) return 15_000;
  return level === 'error' ? 8000 : 4000;
}

export function ToastProvider({ children }: { children: ReactNode }) {
  const { t } = useT();
  const [shown, setShown] = useState<readonly Shown[]>([]);

  const stack = useRef<HTMLDivElement>(null);
  const [aboveSheet, setAboveSheet] = useState(false);
  const [footerHeight, setFooterHeight] = useState<number>();
  // A phone's sheet spans the window. They stand over a short one, and in a long one above its buttons.
  useLayoutEffect(() => {
    function place() {
      const sheet = document.querySelector('.sheet-layer.bottom:not([inert]) > .sheet');
      setFooterHeight(sheet?.querySelector<HTMLElement>(':scope > .sheet-footer')?.offsetHeight);
      const needed = (stack.current?.offsetHeight ?? 0) + 32;
      setAboveSheet(sheet !== null && window.innerHeight - sheet.clientHeight > needed);
    }
    if (shown.length === 0) return setAboveSheet(false);
    place();
    // The question that is asked next must not open under them.
    const sheets = new MutationObserver(place);
    sheets.observe(document.body, { childList: true });
    return () => sheets.disconnect();
  }, [shown]);

  const dismiss = useCallback((id: number) => {
    setShown((all) => all.map((toast) => (toast.id === id ? { ...toast, leaving: true } : toast)));
    setTimeout(() => setShown((all) => all.filter((toast) => toast.id !== id)), EXIT_MS);
  }, []);

  const toasts = useMemo<Toasts>(
    () => ({
      push(message) {
        const id = Date.now() + Math.random();
        setShown((all) => [...all.slice(1 - MOST_SHOWN), { ...message, id }]);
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
          className={classes('toasts', aboveSheet && 'above-sheet')}
          style={footerHeight ? ({ '--sheet-footer': `${footerHeight}px` } as CSSProperties) : undefined}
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
