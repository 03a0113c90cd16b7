/*
 * Edits the list of a product's other units, each with a factor that says how much of the stock
 * unit it holds. The rows belong to the parent: adding, changing and removing each pass a new
 * array to onChange. A row editor keeps only the direction in which its equation reads and the
 * text being typed. It sends patches up, which changeRow merges into the list by the row's key.
 */
import { ArrowLeftRight, Plus, X } from 'lucide-react';
import { useState } from 'react';
import type { UnitRow as Unit } from '../../../main/services/catalogue/records.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { unitLabel } from './productUnits.ts';
import './stock.css';
import { Button, Checkbox, IconButton, NumberInput, Row, Section, Select } from '../../kit/index.ts';
import { blankRow, changeRow, factorText, readFactor, type UnitRow } from './unitRows.ts';

export type ProductUnitsEditorProps = {
  /** The other units are counted in it; nothing shows without one. */
  stockUnit: Pick<Unit, 'id' | 'name' | 'abbreviation'> | null;
  /**
   * Never changed in place. Each row's key has to stay the same while it is edited, since the row
   * editor keeps its typed text and direction under it.
   */
  value: readonly UnitRow[];
  onChange: (rows: UnitRow[]) => void;
  disabled?: boolean;
};

/** The units that a product is handled in beside its stock unit: a box of 12, a gram of a kilogram. */
export function ProductUnitsEditor({ stockUnit, value, onChange, disabled }: ProductUnitsEditorProps) {
  const { t } = useT();
  const units = useQuery('units.list').data ?? [];
  // Stands after the hooks, which must run on every render, also while there is no stock unit.
  if (!stockUnit) return null;
  const stock = unitLabel(stockUnit);
  // A unit may be used once per product, and the stock unit not at all. Each row still gets its
  // own unit back in the filter below: with rows for box and gram, the box row offers box but not
  // gram. Rows without a unit add null here, which matches no unit.
  const taken = new Set([stockUnit.id, ...value.map((row) => row.unit_id)]);
  return (
    <Section
      title={t('products.units.title')}
      hint={t('products.units.hint', { stock })}
      action={
        <Button
          type="button"
          size="sm"
          icon={Plus}
          disabled={disabled}
          onClick={() => onChange([...value, blankRow()])}
        >
          {t('products.units.add')}
        </Button>
      }
    >
      {value.map((row) => (
        <UnitRowEditor
          key={row.key}
          row={row}
          units={units.filter((unit) => unit.id === row.unit_id || !taken.has(unit.id))}
          stock={stock}
          disabled={disabled}
          onChange={(patch) => onChange(changeRow(value, row.key, patch))}
          onRemove={() => onChange(value.filter((other) => other !== row))}
        />
      ))}
    </Section>
  );
}

type UnitRowEditorProps = {
  row: UnitRow;
  units: readonly Unit[];
  /** The label of the stock unit. */
  stock: string;
  disabled?: boolean;
  /**
   * Holds only the fields that changed; the others keep their values in the row.
   */
  onChange: (patch: Partial<UnitRow>) => void;
  onRemove: () => void;
};

/** "1 box = 12 pc", or for units smaller than the stock unit "1000 g = 1 kg". */
function UnitRowEditor({ row, units, stock, disabled, onChange, onRemove }: UnitRowEditorProps) {
  const { t } = useT();
  // Units smaller than the stock unit open reversed: a gram in kilograms has factor 0.001 and
  // reads "1000 g = 1 kg", while a box of 12 reads forwards. A factor of 0 or 1 also reads
  // forwards. This is decided only when the row first appears, so typing 0.5 later doesn't turn
  // the equation round under the person's hands.
  const [reversed, setReversed] = useState(row.factor > 0 && row.factor < 1);
  // The text is kept apart from the factor so that a half-typed number isn't rewritten on each
  // key. A factor changed from outside therefore doesn't show here while the row stays mounted.
  const [text, setText] = useState(() => factorText(row.factor, reversed));
  const chosen = units.find((unit) => unit.id === row.unit_id);
  // A row without a chosen unit has no label, so the texts below then speak of "this unit" in
  // general.
  const unit = unitLabel(chosen) || t('products.units.this_unit');

  const choice = (
    <Select
      aria-label={t('products.units.unit')}
      disabled={disabled}
      value={row.unit_id ?? ''}
      onChange={(event) => onChange({ unit_id: Number(event.target.value) || null })}
    >
      <option value="">{t('products.units.choose')}</option>
      {units.map(({ id, name, abbreviation }) => (
        <option key={id} value={id}>
          {abbreviation ? `${name} (${abbreviation})` : name}
        </option>
      ))}
    </Select>
  );
  // One input serves both directions: it stands before the unit when reversed, and otherwise after
  // the equals sign.
  const amount = (
    <NumberInput
      min={0}
      aria-label={t(reversed ? 'products.units.how_many_in' : 'products.units.how_many_of', { unit, stock })}
      disabled={disabled}
      value={text}
      onChange={(typed) => {
        setText(typed);
        // The same text means different factors by direction: 1000 typed in a reversed row is a
        // factor of 0.001, and in a forward row 1000.
        onChange({ factor: readFactor(typed, reversed) });
      }}
    />
  );
  return (
    <div className="unit-row">
      <Row>
        {reversed ? amount : <span>1</span>}
        {choice}
        <span>=</span>
        {reversed ? <span>1</span> : amount}
        <span>{stock}</span>
        <span className="push" />
        <IconButton
          icon={ArrowLeftRight}
          disabled={disabled}
          aria-pressed={reversed}
          label={t('products.units.reverse')}
          onClick={() => {
            // Turning the equation round changes only how it reads. The factor stays as it is and
            // the parent isn't told.
            setReversed(!reversed);
            // `reversed` still has its old value in this handler, so the new direction is passed
            // as `!reversed`. The text is made anew from the factor, since the old text would mean
            // something else in the new direction.
            setText(factorText(row.factor, !reversed));
          }}
        />
        <IconButton
          icon={X}
          disabled={disabled}
          label={t('products.units.remove', { unit })}
          onClick={onRemove}
        />
      </Row>
      {reversed && row.factor > 0 && (
        <p className="field-hint">
          {t('products.units.one_is', {
            unit,
            factor: number(row.factor, 6),
            stock,
          })}
        </p>
      )}
      <Row gap="m">
        <Checkbox
          label={t('products.units.buy_in')}
          disabled={disabled}
          checked={row.is_purchase_default}
          onChange={(is_purchase_default) => onChange({ is_purchase_default })}
        />
        <Checkbox
          label={t('products.units.issue_in')}
          disabled={disabled}
          checked={row.is_issue_default}
          onChange={(is_issue_default) => onChange({ is_issue_default })}
        />
      </Row>
    </div>
  );
}
