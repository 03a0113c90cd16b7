import { useT } from '../../core/language.ts';
import { useSurface } from '../../theme/screen.ts';
import { Button, type ButtonProps } from './Button.tsx';
import { Dropdown, type DropdownItem } from './Dropdown.tsx';

export type Action = DropdownItem & {
  label: string;
  loading?: boolean;
  /** The main action. It is never moved into the menu. */
  primary?: boolean;
  /** Shows only the icon, with the label as its tooltip. */
  iconOnly?: boolean;
  /** For a screen reader, where every row has the same label: "Adjust Honey". */
  ariaLabel?: string;
};

export type ActionsProps = {
  /** What the person can't do is left out: `can('product.delete') && { … }`. */
  items: readonly (Action | false)[];
  /** Behind one button. By default they go there when a narrow window has no room for them. */
  menu?: boolean;
  size?: ButtonProps['size'];
};

/** What can be done here, as buttons in a row or as a menu. */
export function Actions({ items, menu, size }: ActionsProps) {
  const { t } = useT();
  const { isPhone, isCompact } = useSurface();
  const offered = items.filter((item) => item !== false);
  const others = offered.filter((item) => !item.primary);
  // Small ones stand in a row of a table, beside its columns.
  const room = isPhone ? 1 : isCompact ? (size === 'sm' ? 2 : 3) : 6;
  const folded = (menu ?? others.length > room) && others.length > 0;
  const buttons = folded ? offered.filter((item) => item.primary) : offered;
  return (
    <>
      {folded && (
        <Dropdown
          label={t('common.actions.more')}
          align="left"
          button={{ size, iconOnly: true, disabled: others.some((item) => item.loading) }}
          items={others}
        />
      )}
      {buttons.map(({ label, ariaLabel, iconOnly, primary, danger, ...button }) => (
        <Button
          key={label}
          {...button}
          type="button"
          size={size}
          variant={iconOnly ? 'subtle' : danger ? 'danger' : primary ? 'primary' : 'ghost'}
          iconOnly={iconOnly}
          title={iconOnly ? label : undefined}
          aria-label={ariaLabel ?? (iconOnly ? label : undefined)}
        >
          {!iconOnly && label}
        </Button>
      ))}
    </>
  );
}
