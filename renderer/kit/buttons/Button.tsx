import { LoaderCircle } from 'lucide-react';
import { type ComponentProps, type MouseEvent, type PointerEvent, useState } from 'react';
import { useT } from '../../core/language.ts';
import { useImageUploading } from '../../core/uploads.ts';
import { playCue } from '../../theme/sound/playCue.ts';
import { classes } from '../classes.ts';
import { Icon, type IconType } from './Icon.tsx';
import './button.css';

export type ButtonProps = ComponentProps<'button'> & {
  /** primary: the one main action; danger: what deletes; subtle and quiet stand back. */
  variant?: 'ghost' | 'primary' | 'quiet' | 'subtle' | 'danger';
  size?: 'base' | 'sm' | 'lg';
  loading?: boolean;
  icon?: IconType;
  /** As wide as its row. */
  block?: boolean;
  /** A square that holds only its icon: give it an `aria-label`. */
  iconOnly?: boolean;
};

export function Button({
  variant = 'ghost',
  size = 'base',
  loading = false,
  icon,
  block = false,
  iconOnly = false,
  className,
  children,
  disabled = false,
  title,
  onClick,
  onPointerDown,
  onFocus,
  onBlur,
  ...rest
}: ButtonProps) {
  const { t } = useT();
  const [focused, setFocused] = useState(false);
  const uploading = useImageUploading();
  // A form saved now would go without the picture that is still on its way.
  const waits = variant === 'primary' && uploading;
  const off = disabled || loading || waits;

  function press(event: PointerEvent<HTMLButtonElement>) {
    if (!off) playCue('press');
    onPointerDown?.(event);
  }

  return (
    <button
      aria-busy={waits || loading || undefined}
      data-waiting-upload={waits ? '' : undefined}
      {...rest}
      className={classes(
        'button',
        variant,
        size !== 'base' && size,
        block && 'block',
        iconOnly && 'icon-only',
        className,
      )}
      // A disabled element drops the focus, and the next key would reach nobody: so the button waits with it. One that is at
      // work gets it back from a question that was asked meanwhile.
      disabled={off && !loading && !focused}
      aria-disabled={off || undefined}
      title={waits ? t('common.image_source.wait_for_upload') : title}
      onClick={off ? ignorePress : onClick}
      onPointerDown={press}
      onFocus={(event) => {
        setFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setFocused(false);
        onBlur?.(event);
      }}
    >
      {loading ? <Icon icon={LoaderCircle} className="spin" /> : icon && <Icon icon={icon} />}
      {children}
    </button>
  );
}

function ignorePress(event: MouseEvent) {
  event.preventDefault();
  event.stopPropagation();
}

export type IconButtonProps = Omit<ButtonProps, 'children' | 'iconOnly'> & {
  icon: IconType;
  /** Its name, and its tip for the mouse. */
  label: string;
};

/** A small button that shows only its icon, for the rows of a list. */
export function IconButton({ label, ...props }: IconButtonProps) {
  return (
    <Button type="button" variant="subtle" size="sm" title={label} aria-label={label} {...props} iconOnly />
  );
}
