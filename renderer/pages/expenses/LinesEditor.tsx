/*
 * Edits a list of priced lines in a table, and is shared by the expense and the requisition forms.
 * It keeps no state: every change goes to the parent through onChange, and the new list comes back
 * as a prop. Line amounts and the total are worked out from the lines on each render, so they
 * cannot drift from the quantities and unit prices. The parent also supplies the column texts and
 * decides what a new line contains.
 */
import { Plus } from 'lucide-react';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Input, LineItems, MoneyInput, NumberInput, Section, Select } from '../../kit/index.ts';
import { type CategoryChoice, linesTotal, pricedLine, type TypedLine } from './typedLines.ts';

/**
 * Each name is a required key of texts, so adding one here makes the compiler ask both forms for
 * its wording.
 */
type Text =
  | 'title'
  | 'hint'
  | 'category'
  | 'what'
  | 'placeholder'
  | 'quantity'
  | 'unit'
  | 'amount'
  | 'add'
  | 'remove'
  | 'total';

type Props = {
  lines: readonly TypedLine[];
  /**
   * Receives the whole new list, not just the line that changed, and the parent has to store it
   * for the edit to show.
   */
  onChange: (lines: TypedLine[]) => void;
  /**
   * Left to the parent because the starting values differ: the expense form may pass on an amount
   * that was already typed. The button is disabled while there are no categories, so a line is not
   * started without one to choose.
   */
  onAdd: () => void;
  categories: readonly CategoryChoice[];
  texts: Readonly<Record<Text, string>>;
};

/** The priced lines of an expense or a requisition, with their total. */
export function LinesEditor({ lines, onChange, onAdd, categories, texts }: Props) {
  const { t } = useT();
  const labelOf = (column: string, line: TypedLine) =>
    t('finance.expenses.split.cell', { column, line: lines.indexOf(line) + 1 });
  return (
    <Section title={texts.title} hint={texts.hint}>
      <LineItems
        label={texts.title}
        lines={lines}
        onChange={onChange}
        lineKey={({ key }) => key}
        removeLabel={() => texts.remove}
        totals={[{ label: texts.total, amount: linesTotal(lines), strong: true }]}
        columns={[
          {
            header: texts.category,
            width: 190,
            // A select hands back text, so the value is turned into a number again to match the
            // ids in categories. A line without a category is given '' because null is not a valid
            // value for a controlled select.
            cell: (line, change) => (
              <Select
                aria-label={labelOf(texts.category, line)}
                value={line.category_id ?? ''}
                onChange={(event) => change({ category_id: Number(event.target.value) })}
              >
                {categories.map(({ id, name }) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </Select>
            ),
          },
          {
            header: texts.what,
            cell: (line, change) => (
              <Input
                aria-label={labelOf(texts.what, line)}
                placeholder={texts.placeholder}
                maxLength={500}
                value={line.description}
                onChange={(event) => change({ description: event.target.value })}
              />
            ),
          },
          {
            header: texts.quantity,
            width: 90,
            // Changing the quantity or the unit price is enough to update the amount cell and the
            // total, as pricedLine and linesTotal read the line again on the next render. The
            // amount column itself has no input.
            cell: (line, change) => (
              <NumberInput
                aria-label={labelOf(texts.quantity, line)}
                value={line.quantity}
                onChange={(quantity) => change({ quantity })}
              />
            ),
          },
          {
            header: texts.unit,
            width: 160,
            cell: (line, change) => (
              <MoneyInput
                aria-label={labelOf(texts.unit, line)}
                value={line.unit_amount}
                onChange={(unit_amount) => change({ unit_amount })}
              />
            ),
          },
          { header: texts.amount, numeric: true, width: 110, cell: (line) => money(pricedLine(line).amount) },
        ]}
      >
        <Button type="button" icon={Plus} disabled={categories.length === 0} onClick={onAdd}>
          {texts.add}
        </Button>
      </LineItems>
    </Section>
  );
}
