/*
 * Offers the till layouts as radio buttons, each with a small drawing made of plain elements. The
 * parent holds the choice, and picking a layout passes its name to onChange. The drawings are put
 * together from a few shared pieces whose counts and sizes differ by layout. They are hidden from
 * screen readers, which get the label of the radio button instead.
 */
import { useId } from 'react';
import { TILL_LAYOUTS, type TillSettings } from '../../../../shared/settings/till.ts';
import { useT } from '../../../core/language.ts';
import { chartColour, colourInTurn, Tag } from '../../../kit/index.ts';
import './tillLayoutPicker.css';

/**
 * Taken from the settings type, so the picker accepts the same layouts as the stored setting.
 */
type TillLayout = TillSettings['till_layout'];

export function TillLayoutPicker({
  value,
  onChange,
}: {
  value: TillLayout;
  onChange: (layout: TillLayout) => void;
}) {
  const { t } = useT();
  // Radio buttons with the same name exclude one another across the page. An id for each picker
  // keeps two of them apart.
  const group = useId();
  return (
    <div role="radiogroup" aria-label={t('pos.layouts.picker.label')} className="layout-picker">
      {TILL_LAYOUTS.map((layout) => (
        <label key={layout}>
          <input
            type="radio"
            name={group}
            aria-label={t('pos.layouts.picker.option', { name: t(`pos.layouts.${layout}.name`) })}
            checked={layout === value}
            onChange={() => onChange(layout)}
          />
          <TillLayoutPreview layout={layout} />
          <strong>
            {t(`pos.layouts.${layout}.name`)}
            {layout === 'classic' && <Tag>{t('pos.layouts.picker.default')}</Tag>}
          </strong>
          <small>{t(`pos.layouts.${layout}.summary`)}</small>
        </label>
      ))}
    </div>
  );
}

/** A small drawing of a layout, in the theme's colours. */
function TillLayoutPreview({ layout }: { layout: TillLayout }) {
  // The header is common to all layouts, and the order of the pieces in the body is their order in
  // the drawing. A layout without a branch here would show a header above an empty body, so a new
  // one needs a drawing as well as its name and summary texts.
  return (
    <span aria-hidden className="layout-preview">
      <Boxes className="mini-header" count={3} />
      <span className="mini-body">
        {layout === 'classic' && (
          <>
            <Cart />
            <Tiles count={6} columns={3} height={30} />
            <Boxes className="mini-rail" count={4} />
          </>
        )}
        {layout === 'counter' && (
          <>
            <span className="mini-column">
              <Boxes className="mini-chips" count={4} />
              <Tiles count={10} columns={5} height={20} />
            </span>
            <Cart />
          </>
        )}
        {layout === 'keypad' && (
          <>
            <Boxes className="mini-rail" count={5} />
            <Tiles count={8} columns={4} height={22} />
            <Cart keypad />
          </>
        )}
      </span>
    </span>
  );
}

/**
 * Gives the positions from 0 up: places(3) is [0, 1, 2]. They serve as keys, which is enough
 * because the boxes never change order.
 */
const places = (count: number) => Array.from({ length: count }, (_, place) => place);

/**
 * Draws a row or block of identical empty boxes; the class name decides how they look.
 */
function Boxes({ className, count }: { className: string; count: number }) {
  return (
    <span className={className}>
      {places(count).map((place) => (
        <i key={place} />
      ))}
    </span>
  );
}

/**
 * The number of rows follows from the count: 6 tiles in 3 columns make 2 rows, and so do 10 in 5.
 * The height is that of one row in pixels, since React adds the unit to a bare number. Colours are
 * given out by position, so a tile has the same colour at each render.
 */
function Tiles({ count, columns, height }: { count: number; columns: number; height: number }) {
  return (
    <span
      className="mini-tiles"
      style={{ gridTemplateColumns: `repeat(${columns}, 1fr)`, gridAutoRows: height }}
    >
      {places(count).map((place) => (
        <i key={place} style={{ color: chartColour(colourInTurn(place)) }} />
      ))}
    </span>
  );
}

/**
 * The keypad adds its 12 keys between the lines and the pay button; the other layouts use the cart
 * without it.
 */
function Cart({ keypad = false }: { keypad?: boolean }) {
  return (
    <span className="mini-cart">
      <i className="mini-customer" />
      <Boxes className="mini-lines" count={3} />
      {keypad && <Boxes className="mini-keypad" count={12} />}
      <i className="mini-pay" />
    </span>
  );
}
