/*
 * Draws the item table of a stock issue, either as plain figures or, while a step is being filled
 * in, with a column of inputs and with batch and serial choices below the lines. Figures pass
 * through amount, which prints the line's own unit and adds the stock equivalent where the two
 * differ. Entries are not kept here: each change goes up through onChange as a new list of step
 * lines and comes back in the step prop. The same shortage calculation serves the received column
 * and the facts shown above the table.
 */
import type { ReactNode } from 'react';
import type { IssueLine, StockIssue } from '../../../../main/services/inventory/issues/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { Trans } from '../../../core/Trans.tsx';
import { BatchChoice, SerialPick } from '../../../features/stock/index.ts';
import { classes, type LineColumn, LineItems, NumberInput, Row } from '../../../kit/index.ts';
import { inUnit, isConverted, withUnit } from './labels.tsx';
import { asksSerials, type Step, type StepLine, typedQuantity } from './steps.ts';

/**
 * A null step means display only, and onChange is then never called.
 */
type Props = { issue: StockIssue; step: Step | null; onChange: (lines: StepLine[]) => void };

/** The lines of an issue. During a step they get a column of inputs. */
export function IssueLines({ issue, step, onChange }: Props) {
  const { t } = useT();
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  const { status } = issue;
  const figure = (header: string, cell: (line: IssueLine) => ReactNode) => ({ header, numeric: true, cell });
  // Columns that do not apply become false instead of a column. Stock on hand matters only until
  // the goods have left, and a receipt exists only where the destination is a warehouse. A dash
  // stands for a step that has not happened, so that it cannot be mistaken for a quantity of 0.
  const columns = [
    {
      header: t('inventory.issues.col.item'),
      cell: (line: IssueLine) => (
        <>
          {line.name}
          {line.batch_no && (
            <small>
              <Trans
                k="inventory.issues.detail.batch"
                params={{ batch: line.batch_no }}
                components={{ bdi: <bdi /> }}
              />
            </small>
          )}
        </>
      ),
    },
    figure(t('inventory.issues.col.asked'), (line) =>
      amount(line, line.requested_in_unit, line.quantity_requested),
    ),
    (status === 'requested' || status === 'approved') &&
      figure(t('inventory.issues.col.in_store'), (line) =>
        amount(line, line.available_in_unit, line.available, line.available < line.quantity_requested),
      ),
    figure(t('inventory.issues.col.issued'), (line) =>
      issue.issued_at ? amount(line, line.issued_in_unit, line.quantity_issued) : '—',
    ),
    issue.to_warehouse_id !== null &&
      figure(t('inventory.issues.col.received'), (line) =>
        status === 'received' ? <Received line={line} /> : '—',
      ),
    figure(t('inventory.issues.col.returned'), (line) =>
      line.quantity_returned ? amount(line, line.returned_in_unit, line.quantity_returned) : '—',
    ),
  ];
  const table = { label: issue.issue_no, lineKey: (line: IssueLine) => line.id };
  // Outside a step the stored lines are shown. During one, step.lines replaces them: copies of the
  // same lines that also carry what is being entered, so the same columns work for both.
  if (!step) return <LineItems {...table} lines={issue.items} columns={columns} />;

  const input: LineColumn<StepLine> = {
    header: t(`inventory.issues.mode.${step.mode}`),
    width: 130,
    // The text is kept as typed, and the hint below converts it: 2 typed at a unit factor of 12
    // shows 24 in the stock unit. Text that cannot be read counts as 0 there, which hides the
    // hint.
    cell: (line, change) => (
      <>
        <Row gap="xs" className="issue-quantity">
          <NumberInput
            autoFocus={line === step.lines[0]}
            aria-label={t(`inventory.issues.mode_of.${step.mode}`, { name: line.name })}
            min={0}
            max={line.limit}
            value={line.typed}
            onChange={(typed) => change({ typed })}
          />
          {isConverted(line) && line.unit}
        </Row>
        {stockHint(line, tidyQuantity(typedQuantity(line) * line.unit_factor))}
      </>
    ),
  };
  // Batches are chosen only when goods are handed out. Serial numbers are picked from where the
  // pieces lie at that moment: the source warehouse for an issue, the destination for a return.
  // asksSerials declines returns from a department, so the destination is not null when it is
  // used. The step covers exactly the lines of the issue, hence none can be removed.
  return (
    <LineItems
      {...table}
      lines={step.lines}
      onChange={onChange}
      removable={false}
      columns={[...columns, input]}
      below={(line, change) => (
        <>
          {step.mode === 'issue' && line.track_batches === 1 && (
            <BatchChoice
              goods={line}
              warehouseId={issue.from_warehouse_id}
              label={t('inventory.issues.detail.batch_of', { name: line.name })}
              value={line.chosenBatch}
              onChange={(chosenBatch) => change({ chosenBatch })}
            />
          )}
          {hasSerials && asksSerials(step.mode, line, issue) && (
            <SerialPick
              goods={line}
              warehouseId={step.mode === 'issue' ? issue.from_warehouse_id : issue.to_warehouse_id}
              value={line.serials}
              onChange={(serials) => change({ serials })}
            />
          )}
        </>
      )}
    />
  );
}

/**
 * Gives nothing for a line kept in its stock unit, where it would repeat the same number, nor for
 * a quantity of 0.
 */
function stockHint(line: IssueLine, inStock: number) {
  return isConverted(line) && inStock > 0 && <small>= {withUnit(inStock, line.stock_unit)}</small>;
}

/**
 * Both numbers must describe the same amount, quantity in the line's unit and inStock in the stock
 * unit, for example 2 and 24 for boxes of 12.
 */
function amount(line: IssueLine, quantity: number, inStock: number, warn = false) {
  return (
    <>
      <span className={classes('quantity', warn && 'warn')}>{inUnit(line, quantity)}</span>
      {stockHint(line, inStock)}
    </>
  );
}

/**
 * In the line's unit: 5 issued and 3 received gives 2. Decimal subtraction leaves residue, as 0.3
 * - 0.1 gives 0.19999999999999998, so the difference is tidied before callers compare it with 0.
 */
export const missingOf = (line: IssueLine) => tidyQuantity(line.issued_in_unit - line.received_in_unit);

/**
 * Rendered only once the issue is received. Earlier, goods still on their way would look like a
 * shortage.
 */
function Received({ line }: { line: IssueLine }) {
  const { t } = useT();
  return (
    <>
      {amount(line, line.received_in_unit, line.quantity_received)}
      {missingOf(line) > 0 && (
        <small>
          <span className="quantity warn">
            {t('inventory.issues.detail.line_short', { quantity: inUnit(line, missingOf(line)) })}
          </span>
        </small>
      )}
    </>
  );
}
