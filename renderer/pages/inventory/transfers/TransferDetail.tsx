/*
 * Shows one stock transfer in a drawer and carries it through its next step, from draft to
 * dispatched and from dispatched to received. The transfer and its approval trail are loaded
 * separately, and a pending approval blocks the button. Quantities that differ from what was sent
 * are collected in local state and go out with the receipt. Each step writes the answer of its
 * call back into the query data, which redraws the drawer with the new status and so with the next
 * button. Both calls run inside askingCount, whose question is rendered at the end of the drawer.
 */
import { useState } from 'react';
import type { StockTransfer, TransferLine } from '../../../../main/services/inventory/transfers/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { dateTime, dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { RecordStamp } from '../../../core/people.tsx';
import { useQuery } from '../../../core/queries.ts';
import { ApprovalSteps, approvalOutcome } from '../../../features/approvals/index.ts';
import { useBeforeCount } from '../../../features/stock/index.ts';
import {
  Button,
  Drawer,
  Facts,
  LineItems,
  Loaded,
  NumberInput,
  Row,
  Stack,
  StatusBadge,
  TableSkeleton,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { DocumentFields } from '../DocumentFields.tsx';

/** One transfer, and its next step: dispatching or receiving it. */
export function TransferDetail({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  const { askingCount, countQuestion } = useBeforeCount();
  const query = useQuery('inventory.getTransfer', { id });
  const approval = useQuery('approvals.trail', { area: 'stock_transfer', entity_id: id });
  const transfer = query.data;
  const waiting = approval.data?.status === 'pending';
  /** What was typed for lines that arrived otherwise than they were sent, in their units. */
  const [arrived, setArrived] = useState<Record<number, string>>({});
  // Only lines that somebody edited appear here, and object keys are text, so the ids are turned
  // back into numbers. An entry that cannot be read becomes -1, which disables the button below; a
  // typing slip is thus never sent as a quantity.
  const received = Object.entries(arrived).map(([item_id, typed]) => ({
    item_id: Number(item_id),
    quantity: readNumber(typed) ?? -1,
  }));
  // Compares in the line's unit: 5 sent and 3 typed is short. Untouched lines do not take part,
  // and the result is undefined until the transfer has loaded.
  const isShort = transfer?.items.some((line) =>
    received.some(({ item_id, quantity }) => item_id === line.id && quantity < line.quantity_in_unit),
  );

  // The call may end in a request for approval instead of a dispatch. The answer therefore updates
  // both queries, and the message is built from the approval unless answer.dispatched is set. If
  // the call fails, the error leaves this function before any data is changed and is handled by
  // attempt.
  async function dispatch() {
    const answer = await askingCount((before_count) =>
      call('inventory.dispatchTransfer', { id, before_count }),
    );
    query.setData(answer);
    approval.setData(answer.approval);
    push(
      approvalOutcome(
        answer.dispatched ? null : answer.approval,
        answer.transfer_no,
        t('inventory.transfers.toast.dispatched'),
      ),
    );
  }

  // Sends the edited lines only. The answer must be stored for the status to move on, which also
  // turns the inputs back into plain text.
  async function receive() {
    query.setData(
      await askingCount((before_count) => call('inventory.receiveTransfer', { id, received, before_count })),
    );
    push({ title: t('inventory.transfers.toast.received'), level: 'success' });
  }

  // Any other status, or a transfer still loading, gives a falsy step and therefore no button.
  const step = transfer?.status === 'draft' ? 'dispatch' : transfer?.status === 'dispatched' && 'receive';
  // The key gives each step a button of its own instead of relabelling the old one. While an
  // approval is pending, the label says so and the button stays disabled.
  return (
    <Drawer
      size="lg"
      title={transfer?.transfer_no ?? t('inventory.transfers.detail.fallback_title')}
      onClose={onClose}
      footer={
        step && (
          <Button
            key={step}
            variant="primary"
            loading={busy}
            disabled={waiting || received.some(({ quantity }) => quantity < 0)}
            onClick={(event) => {
              // "Receive" takes the place of "Dispatch" before the second half of a double click.
              if (event.detail > 1) return;
              void attempt(step === 'dispatch' ? dispatch : receive, {
                failed: t('inventory.transfers.toast.action_failed'),
              });
            }}
          >
            {t(`inventory.transfers.detail.${waiting ? 'waiting' : step}`)}
          </Button>
        )
      }
    >
      <Loaded query={query} waiting={<TableSkeleton rows={4} cols={2} />}>
        {(transfer) => (
          <Stack>
            <Row>
              <StatusBadge status={transfer.status} />
              <strong>
                {t('inventory.transfers.detail.route', {
                  from: transfer.from_warehouse_name,
                  to: transfer.to_warehouse_name,
                })}
              </strong>
            </Row>
            <Steps transfer={transfer} />
            {approval.data && <ApprovalSteps request={approval.data} />}
            <LineItems
              label={transfer.transfer_no}
              lines={transfer.items}
              lineKey={(line) => line.id}
              columns={[
                { header: t('inventory.transfers.detail.column.item'), cell: (line) => line.name },
                {
                  header: t('inventory.transfers.detail.column.sent'),
                  numeric: true,
                  // Here and in the next column the quantity is passed twice, first in the stock
                  // unit and then in the line's unit. Swapping them would print the wrong number
                  // beside each unit.
                  cell: (line) => quantityText(line, line.quantity, line.quantity_in_unit),
                },
                {
                  header: t('inventory.transfers.detail.column.received'),
                  numeric: true,
                  width: 130,
                  // The input starts from the quantity sent without storing it, so a line counts
                  // as edited only after something was typed. Each change copies the record and
                  // replaces one entry, keeping what was typed for other lines.
                  cell: (line) =>
                    transfer.status === 'dispatched' ? (
                      <NumberInput
                        aria-label={t('inventory.issues.mode_of.receive', { name: line.name })}
                        min={0}
                        value={arrived[line.id] ?? line.quantity_in_unit}
                        onChange={(typed) => setArrived((now) => ({ ...now, [line.id]: typed }))}
                      />
                    ) : (
                      quantityText(line, line.received_quantity, line.received_in_unit)
                    ),
                },
              ]}
            />
            {transfer.status === 'dispatched' && isShort && (
              <p>{t('inventory.issues.field.shortfall_hint')}</p>
            )}
            <DocumentFields kind="stock_transfers" record={transfer} />
            <RecordStamp record={transfer} />
          </Stack>
        )}
      </Loaded>
      {countQuestion}
    </Drawer>
  );
}

function Steps({ transfer }: { transfer: StockTransfer }) {
  const { t } = useT();
  // A dash marks a step that has not been reached, so the facts keep the same rows from draft to
  // receipt.
  const when = (at: string | null) => (at ? dateTime(at) : '—');
  const created = dotted(when(transfer.created_at), transfer.user_name);
  return (
    <Facts
      items={[
        { label: t('inventory.transfers.detail.when.created'), value: created },
        { label: t('inventory.transfers.detail.when.dispatched'), value: when(transfer.dispatched_at) },
        { label: t('inventory.transfers.detail.when.received'), value: when(transfer.received_at) },
        { label: t('inventory.transfers.field.note'), value: transfer.note },
      ]}
    />
  );
}

/** "24", or for a line in another unit "2 box (24 pc)". */
function quantityText(line: TransferLine, inStock: number | null, inUnit: number | null): string {
  // Null means that nothing has been recorded yet, as before a receipt, and differs from 0, which
  // is printed as a number.
  if (inStock === null) return '—';
  // A line without a unit of its own is counted in the stock unit, so one number says it all.
  if (!line.unit_id) return number(inStock, 6);
  // The inner trim drops the space left behind when the stock unit has no name, giving "2 box
  // (24)".
  return `${number(inUnit, 6)} ${line.unit ?? ''} (${`${number(inStock, 6)} ${line.stock_unit ?? ''}`.trim()})`;
}
