import { useT } from '../core/language.ts';
import { Button, type ButtonProps } from './Button.tsx';
import { Dropdown, type DropdownItem } from './Dropdown.tsx';

export type Action = DropdownItem & { label: string; loading?: boolean };

export type ActionsProps = {
  /** What the person can't do is left out: `can('product.delete') && { … }`. */
  items: readonly (Action | false)[];
  /** Behind one button, where there is no room for all. */
  menu?: boolean;
  size?: ButtonProps['size'];
};

/** What can be done here, as buttons in a row or as a menu. */
export function Actions({ items, menu = false, size }: ActionsProps) {
  const { t } = useT();
  const offered = items.filter((item) => item !== false);
  if (offered.length === 0) return null;
  if (menu) {
    const busy = offered.some((item) => item.loading);
    return (
      <Dropdown
        label={t('common.actions.more')}
        align="left"
        button={{ size, iconOnly: true, disabled: busy }}
        items={offered}
      />
    );
  }
  return offered.map(({ label, icon, danger, disabled, loading, onClick }) => (
    <Button
      key={label}
      type="button"
      size={size}
      icon={icon}
      variant={danger ? 'danger' : 'ghost'}
      disabled={disabled}
      loading={loading}
      onClick={onClick}
    >
      {label}
    </Button>
  ));
}
