/*
 * Lays out avatars, product thumbnails, brand marks and fitted text with their inputs varied: with
 * a picture, without one, and with no props at all. It holds no state; the one drawn picture is
 * shared by an avatar and two thumbnails.
 */
import { AVATAR_STYLES } from '../../../shared/users/avatars.ts';
import {
  Avatar,
  BrandMark,
  Card,
  FitText,
  PoweredBy,
  ProductThumb,
  ZorvalineLogo,
  ZorvalineMark,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/**
 * The markup has to be percent-encoded, because a bare # in the colours would start a URL fragment
 * and cut the picture short. At 900 by 600 it is wider than tall, so a square frame shows how it
 * is fitted.
 */
const photo = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="900" height="600"><rect width="900" height="600" fill="#0d9488"/><circle cx="450" cy="300" r="180" fill="#facc15"/></svg>',
)}`;

export function PicturesSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // The last row sets the same amount at the same size in boxes 60, 100 and 200 pixels wide, so
  // the effect of the width can be compared directly.
  return (
    <Specimen title="Pictures, people and marks">
      <Card>
        <div className="row" data-gap="s">
          {AVATAR_STYLES.map((style) => (
            <Avatar key={style.key} name={w.people[0]} path={`style:${style.key}`} size={44} />
          ))}
          <Avatar name={w.people[1]} />
          <Avatar name={w.people[2]} path={photo} />
          <Avatar />
        </div>
        <div className="row" data-gap="s">
          <ProductThumb path={photo} alt={w.nameValue} zoomable size={64} />
          <ProductThumb path={photo} />
          <ProductThumb />
          <ProductThumb path="C:\\gone\\missing.png" size={64} />
        </div>
        <div className="row" data-gap="s">
          <ZorvalineLogo />
          <ZorvalineMark size={64} label="Zorvaline" />
          <ZorvalineMark size={64} reverse label="Zorvaline" />
          <BrandMark placement="header" name={w.shop} />
          <BrandMark placement="header" name={w.shop} round />
          <BrandMark placement="header" />
          <PoweredBy />
          <PoweredBy compact />
        </div>
        <div className="row" data-gap="s">
          {[60, 100, 200].map((width) => (
            <div key={width} style={{ width, border: '1px solid var(--line)' }}>
              <FitText size={20}>$1,234,567.00</FitText>
            </div>
          ))}
        </div>
      </Card>
    </Specimen>
  );
}
