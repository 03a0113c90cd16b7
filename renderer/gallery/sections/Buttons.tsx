/*
 * Draws the kit's buttons in their variants, sizes and states, for judging by eye. The list of
 * variants drives several of the rows, so a variant added there shows up on each ground, with an
 * icon alone, disabled and loading. Nothing here holds state, and the buttons do nothing when
 * pressed.
 */
import { ArrowRight, MoreHorizontal, Plus, Printer, Trash2 } from 'lucide-react';
import { Actions, Button, type ButtonProps, IconButton } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Grounds, Specimen } from '../Specimen.tsx';

/**
 * `variant` is an optional prop, so `NonNullable` takes `undefined` out of its type. The compiler
 * rejects a name that the kit does not know, but it does not notice one that is missing from this
 * list.
 */
const variants: NonNullable<ButtonProps['variant']>[] = ['primary', 'ghost', 'quiet', 'subtle', 'danger'];

export function ButtonsSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // The same two items are given to `Actions` twice, as a row and as a menu, so that the two forms
  // can be compared. The second is marked `danger` to show how each form sets it apart.
  const actions = [
    { label: w.print, icon: Printer, onClick: () => {} },
    { label: w.remove, icon: Trash2, danger: true, onClick: () => {} },
  ];
  // `Grounds` draws its children three times, so the eleven buttons inside it appear as 33.
  // Buttons with only an icon have no text to be named by, which is why each carries an
  // `aria-label`; the accessibility test would report one without a name. The last button is held
  // at 320 pixels to show `block` filling a limited width.
  return (
    <>
      <Specimen title="Variants on every ground">
        <Grounds>
          <div className="row" data-gap="s">
            {variants.map((variant) => (
              <Button key={variant} variant={variant}>
                {variant === 'danger' ? w.remove : w.save}
              </Button>
            ))}
          </div>
          <div className="row" data-gap="s">
            {variants.map((variant) => (
              <Button
                key={variant}
                variant={variant}
                icon={variant === 'danger' ? Trash2 : Printer}
                iconOnly
                aria-label={w.print}
              />
            ))}
            <Button aria-pressed>{w.more}</Button>
          </div>
        </Grounds>
      </Specimen>
      <Specimen title="Actions, as a row or folded into a menu">
        <div className="row" data-gap="s">
          <Actions items={actions} />
          <Actions menu items={actions} />
          <IconButton icon={Trash2} label={w.remove} />
        </div>
      </Specimen>
      <Specimen title="Sizes">
        <div className="row" data-gap="s">
          {(['sm', 'base', 'lg'] as const).map((size) => (
            <Button key={size} size={size} variant="primary" icon={Plus}>
              {w.addProduct}
            </Button>
          ))}
          {(['sm', 'base', 'lg'] as const).map((size) => (
            <Button key={size} size={size} icon={MoreHorizontal} iconOnly aria-label={w.more} />
          ))}
        </div>
      </Specimen>
      <Specimen title="States">
        <div className="row" data-gap="s">
          {variants.map((variant) => (
            <Button key={variant} variant={variant} disabled>
              {w.save}
            </Button>
          ))}
        </div>
        <div className="row" data-gap="s">
          {variants.map((variant) => (
            <Button key={variant} variant={variant} loading icon={Printer}>
              {w.print}
            </Button>
          ))}
        </div>
        <div className="row" data-gap="s">
          <Button icon={ArrowRight}>{w.more}</Button>
        </div>
        <div style={{ maxWidth: 320 }}>
          <Button block variant="primary" size="lg">
            {w.pay} <span className="num">$ 1,240.50</span>
          </Button>
        </div>
      </Specimen>
    </>
  );
}
