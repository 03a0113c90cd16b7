import { X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useT } from '../../core/language.ts';
import { motionAllowed } from '../../theme/motion.ts';
import { useSurface } from '../../theme/screen.ts';
import { Button } from '../buttons/Button.tsx';
import { classes } from '../classes.ts';
import { useDismissOnEscape, useModalLayer } from './openSheets.ts';
import './sheet.css';

const EXIT_MS = 160;

const widths = {
  center: { sm: 440, md: 580, lg: 780, xl: 1040 },
  side: { sm: 420, md: 520, lg: 720, xl: 960 },
} as const;

export type SheetProps = {
  /** Without it the sheet is open for as long as it is drawn: `{edited && <Editor … />}` starts afresh each time. */
  open?: boolean;
  onClose: () => void;
  title: string;
  description?: ReactNode;
  children?: ReactNode;
  /** The action row. */
  footer?: ReactNode;
  /** On a phone every sheet stands at the bottom. */
  placement?: 'center' | 'side';
  size?: 'sm' | 'md' | 'lg' | 'xl';
  /** Takes the place of the size's own width. */
  widthPx?: number;
  /** The same as a CSS width, such as "min(840px, 96vw)". */
  width?: number | string;
  /** Whether Escape, a press beside the sheet and the close button close it. */
  dismissible?: boolean;
  /** Sizes every control for a finger, whatever the appearance settings say: the till's sheets. */
  touch?: boolean;
};

/**
 * A dialog over the dimmed page. While it closes it keeps showing what it showed last, so the
 * caller may clear its data at once.
 */
export function Sheet(props: SheetProps) {
  const { open = true } = props;
  const shown = useRef(props);
  const [wasOpen, setWasOpen] = useState(open);
  const [closing, setClosing] = useState(false);
  if (wasOpen !== open) {
    setWasOpen(open);
    setClosing(!open);
  }
  useLayoutEffect(() => {
    if (open) shown.current = props;
  });
  useEffect(() => {
    if (!closing) return;
    const timer = setTimeout(() => setClosing(false), motionAllowed() ? EXIT_MS : 0);
    return () => clearTimeout(timer);
  }, [closing]);

  if (!open && !closing) return null;
  return createPortal(<Panel {...(open ? props : shown.current)} open={open} />, document.body);
}

export type ModalProps = Omit<SheetProps, 'placement'>;

/** A sheet in the centre of the window. */
export function Modal(props: ModalProps) {
  return <Sheet {...props} placement="center" />;
}

/** A sheet at the end of the window, for editing beside the list it came from. */
export function Drawer(props: ModalProps) {
  return <Sheet {...props} placement="side" />;
}

function Panel(props: SheetProps & { open: boolean }) {
  const { open, placement = 'center', size = 'md', dismissible = true, onClose } = props;
  const { t } = useT();
  const titleId = useId();
  const { isPhone } = useSurface();
  const layer = useModalLayer(open);
  useDismissOnEscape(open, () => dismissible && onClose());
  const place = isPhone ? 'bottom' : placement;
  const width = props.width ?? props.widthPx ?? widths[placement][size];

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the sheet is a shortcut for its close button
    <div
      ref={layer}
      className={classes('sheet-layer', place, !open && 'closing')}
      // Drawn from inside a form, it would otherwise submit that form along with its own.
      onSubmit={(event) => event.stopPropagation()}
      onMouseDown={(event) => {
        if (event.target === event.currentTarget && dismissible) onClose();
      }}
    >
      <div
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        className={classes('sheet', props.touch && 'touch')}
        style={place === 'bottom' ? undefined : { width }}
      >
        {place === 'bottom' && <span className="sheet-grip" aria-hidden />}
        <header className="sheet-header">
          <div className="sheet-heading">
            <h2 id={titleId}>{props.title}</h2>
            {props.description && <div className="sheet-description">{props.description}</div>}
          </div>
          {dismissible && (
            <Button
              type="button"
              variant="subtle"
              icon={X}
              iconOnly
              aria-label={t('common.actions.close')}
              onClick={onClose}
            />
          )}
        </header>
        <div className="sheet-body">{props.children}</div>
        {props.footer && <footer className="sheet-footer">{props.footer}</footer>}
      </div>
    </div>
  );
}
