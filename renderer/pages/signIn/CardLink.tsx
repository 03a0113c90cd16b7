/*
 * Gives two kinds of element one look: an anchor when there is an address, a plain button when
 * there is not.
 */
import type { ReactNode } from 'react';
import { classes, Icon, type IconType } from '../../kit/index.ts';

export type CardLinkProps = {
  icon?: IconType;
  children: ReactNode;
  /** Opens this address; without one it is a button. */
  href?: string;
  /**
   * Counts only together with `href`: the address then opens in a new tab that gets no handle on
   * this window.
   */
  outside?: boolean;
  onClick?: () => void;
  accent?: boolean;
  expanded?: boolean;
  disabled?: boolean;
};

/** A small link under the card. */
export function CardLink({
  icon,
  children,
  href,
  outside,
  onClick,
  accent,
  expanded,
  disabled,
}: CardLinkProps) {
  const className = classes('card-link', accent && 'accent');
  const content = (
    <>
      {icon && <Icon icon={icon} />}
      {children}
    </>
  );
  // `onClick`, `expanded` and `disabled` are not passed to the anchor, so they work only without
  // an address.
  if (href) {
    return (
      <a className={className} href={href} {...(outside && { target: '_blank', rel: 'noopener noreferrer' })}>
        {content}
      </a>
    );
  }
  return (
    <button
      type="button"
      className={className}
      aria-expanded={expanded}
      disabled={disabled}
      onClick={onClick}
    >
      {content}
    </button>
  );
}
