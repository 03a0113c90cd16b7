import { useState } from 'react';
import { useBusiness } from '../../theme/business.ts';
import { palette, type Theme } from '../../theme/tokens.ts';
import { classes } from '../classes.ts';
import { ZorvalineMark } from './ProductMark.tsx';
import { logoSrc } from './storedImage.ts';
import './marks.css';

const PRODUCT = 'Zorvaline';

export type BrandMarkProps = {
  /** Where it stands: the branding settings say whether the logo is shown there. */
  placement: 'header' | 'login' | 'reports';
  size?: number;
  radius?: number;
  round?: boolean;
  /** The name it stands for, the business's own unless given. */
  name?: string;
  /** Asks for the logo of a theme that is not the page's. */
  theme?: Theme;
  className?: string;
};

/** The business's logo, else its first letter, else the product's mark. */
export function BrandMark({
  placement,
  size = 40,
  radius = 11,
  round = false,
  className,
  ...props
}: BrandMarkProps) {
  const business = useBusiness();
  const [broken, setBroken] = useState<string>();
  const theme = props.theme ?? business.theme;
  const { branding } = business;
  const logos = theme === 'dark' ? ['logo_dark_path', 'logo_path'] : ['logo_path', 'logo_dark_path'];
  const path = branding?.[`show_on_${placement}`]
    ? logos.map((logo) => branding[logo as 'logo_path']).find(Boolean)
    : undefined;
  const source = logoSrc(path);
  const name = props.name ?? business.name ?? PRODUCT;
  const box = { width: size, height: size, borderRadius: round ? '50%' : radius };

  if (source && source !== broken) {
    const image = (
      <img
        src={source}
        alt={name}
        className={classes(!round && 'brand-mark', !round && className) || undefined}
        style={round ? undefined : box}
        onError={() => setBroken(source)}
      />
    );
    if (!round) return image;
    const { surface2, line } = palette[theme];
    const colours = props.theme && { background: surface2, boxShadow: `inset 0 0 0 1px ${line}` };
    return (
      <span className={classes('brand-mark round', className)} style={{ ...box, ...colours }}>
        {image}
      </span>
    );
  }
  if (name === PRODUCT && !business.name) {
    return <ZorvalineMark size={size} reverse={theme === 'dark'} className={className} />;
  }
  return (
    <span
      aria-hidden
      className={classes('brand-mark letter', className)}
      style={{ ...box, fontSize: Math.round(size * 0.42) }}
    >
      {[...name.trim()][0]?.toLocaleUpperCase()}
    </span>
  );
}
