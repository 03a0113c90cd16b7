/*
 * Draws the fields of one option row and reports edits without keeping state of its own. The
 * values come from `row`, and a field sends back a patch with just what it changed, which the
 * parent has to merge and pass down again for the edit to show. Moving and removing are reported
 * upwards too, because the parent owns the list. The stock part switches between a product picker
 * and a quantity field, depending on whether the row has an ingredient.
 */
import { ArrowDown, ArrowUp, Trash2 } from 'lucide-react';
import { componentProblem } from '../../../shared/catalogue/goods.ts';
import { moneyInput } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Columns, IconButton, Input, MoneyInput, Row, Tag, Toggle } from '../../kit/index.ts';
import { ProductPicker } from '../catalogue/index.ts';
import { UnitQuantity } from '../stock/index.ts';
import { NO_INGREDIENT, type OptionRow } from './groupDraft.ts';

type Props = {
  row: OptionRow;
  /**
   * Together with `last` this also marks the only row: both are true then, and removing is
   * disabled, so the list can't be emptied from here.
   */
  first: boolean;
  last: boolean;
  autoFocus: boolean;
  /**
   * Fields that are missing from the patch have to stay as they are.
   */
  onChange: (patch: Partial<OptionRow>) => void;
  /**
   * -1 moves the row towards the start and 1 towards the end.
   */
  onMove: (step: 1 | -1) => void;
  onRemove: () => void;
};

/** One option: its name and price, what it takes out of stock, and whether it is offered. */
export function OptionEditor({ row, first, last, autoFocus, onChange, onMove, onRemove }: Props) {
  const { t } = useT();
  // Trimmed for the labels only. The input shows `row.name` as typed, since trimming there would
  // swallow the space between two words while someone is typing.
  const name = row.name.trim();
  // An unnamed row has label texts of its own, as the usual ones would have a gap where the name
  // goes.
  const moveLabel = (way: 'up' | 'down') =>
    name ? t(`products.modifiers.move_${way}`, { name }) : t(`products.modifiers.option.move_${way}_unnamed`);
  return (
    <div className="menu-option">
      <Row className="menu-option-head">
        <Input
          autoFocus={autoFocus}
          maxLength={100}
          aria-label={t('products.modifiers.option.label')}
          placeholder={t('products.modifiers.option.placeholder')}
          value={row.name}
          onChange={(event) => onChange({ name: event.target.value })}
        />
        <div className="menu-option-price">
          <MoneyInput
            aria-label={t('products.modifiers.option.price')}
            placeholder={moneyInput(0)}
            value={row.price}
            onChange={(price) => onChange({ price })}
          />
        </div>
        <Row gap="xs">
          <IconButton icon={ArrowUp} label={moveLabel('up')} disabled={first} onClick={() => onMove(-1)} />
          <IconButton icon={ArrowDown} label={moveLabel('down')} disabled={last} onClick={() => onMove(1)} />
          <IconButton
            icon={Trash2}
            label={
              name
                ? t('products.modifiers.option.remove', { name })
                : t('products.modifiers.option.remove_unnamed')
            }
            disabled={first && last}
            onClick={onRemove}
          />
        </Row>
      </Row>
      <Ingredient row={row} onChange={onChange} />
      <Columns least={200} gap="xs">
        <Toggle
          label={t('products.modifiers.option.default')}
          checked={row.is_default}
          onChange={(is_default) => onChange({ is_default })}
        />
        <Toggle
          label={t('products.modifiers.option.available')}
          hint={!row.is_active && t('products.modifiers.option.hidden_hint')}
          checked={row.is_active}
          onChange={(is_active) => onChange({ is_active })}
        />
      </Columns>
    </div>
  );
}

function Ingredient({ row, onChange }: Pick<Props, 'row' | 'onChange'>) {
  const { t } = useT();
  // A pick patches the ingredient alone and relies on the quantity and unit being empty already.
  // That is why the button further down clears all three.
  if (!row.ingredient) {
    return (
      <ProductPicker
        wholeProduct
        limit={20}
        refuse={componentProblem}
        placeholder={t('products.modifiers.ingredient.search')}
        onPick={({ product: { id, name } }) => onChange({ ingredient: { id, name } })}
      />
    );
  }
  const { id, name: ingredient } = row.ingredient;
  const option = row.name.trim();
  // Quantity and unit travel in one patch, as the number means little without its unit. Dropping
  // the ingredient resets them along with it; otherwise the next product picked would inherit the
  // old amount, say 0.05, and a unit chosen for another product.
  return (
    <Row>
      <Tag>{t('products.modifiers.ingredient.uses', { name: ingredient })}</Tag>
      <UnitQuantity
        productId={id}
        quantity={row.ingredient_quantity}
        unitId={row.ingredient_unit_id}
        placeholder="0.05"
        aria-label={
          option
            ? t('products.modifiers.ingredient.quantity_label', { ingredient, option })
            : t('products.modifiers.ingredient.quantity_label_unnamed', { ingredient })
        }
        onChange={(ingredient_quantity, ingredient_unit_id) =>
          onChange({ ingredient_quantity, ingredient_unit_id })
        }
      />
      <span className="muted">{t('products.modifiers.ingredient.per_dish')}</span>
      <Button type="button" size="sm" variant="subtle" onClick={() => onChange(NO_INGREDIENT)}>
        {t('products.modifiers.ingredient.none')}
      </Button>
    </Row>
  );
}
