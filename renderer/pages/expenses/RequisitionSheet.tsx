/*
 * Shows a requisition without letting it be changed, and provides the status badge that the list
 * of requisitions uses too. The sheet draws its heading, lines and reason from the row it is
 * given, while the approval trail and the custom fields are looked up by that row's keys.
 */
import type { RequisitionRow } from '../../../main/services/expenses/records.ts';
import type { RequisitionStatus } from '../../../shared/expenses/statuses.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { ApprovalTrail } from '../../features/approvals/index.ts';
import { CustomFieldsView } from '../../features/customFields/index.ts';
import { Badge, Drawer, LineItems, Row, Stack } from '../../kit/index.ts';

/**
 * Typed as a full record, so a status added to the shared type does not compile until it has a
 * tone here. Draft and cancelled share the neutral one.
 */
const STATUS_TONE: Record<RequisitionStatus, StatusTone> = {
  draft: 'neutral',
  submitted: 'warn',
  approved: 'ok',
  spent: 'info',
  rejected: 'bad',
  cancelled: 'neutral',
};

/**
 * The wording is looked up by a key built from the status, so each status needs a translation
 * under purchasing.requisitions.status as well as a tone.
 */
export function RequisitionBadge({ status }: { status: RequisitionStatus }) {
  const { t } = useT();
  return <Badge tone={STATUS_TONE[status]}>{t(`purchasing.requisitions.status.${status}`)}</Badge>;
}

/** A requisition that the person can only read. */
export function RequisitionSheet({
  requisition,
  onClose,
}: {
  /**
   * The row already carries its lines. Two different keys are taken from it further down: the
   * approval trail goes by id, the custom fields by uuid.
   */
  requisition: RequisitionRow;
  onClose: () => void;
}) {
  const { t } = useT();
  // The requester's name can be missing, in which case a dash is shown, and the reason can be
  // empty, in which case its paragraph is left out.
  const { reference_no, title, amount, requester_name, reason } = requisition;
  return (
    <Drawer
      size="lg"
      title={`${reference_no} · ${title}`}
      description={t('purchasing.requisitions.requested_by', {
        amount: money(amount),
        name: requester_name ?? '—',
      })}
      onClose={onClose}
    >
      <Stack>
        <Row>
          <RequisitionBadge status={requisition.status} />
          <span className="muted">{requisition.decider_name}</span>
        </Row>
        <ApprovalTrail area="requisition" entityId={requisition.id} />
        {reason && <p className="requisition-reason">{reason}</p>}
        <LineItems
          label={t('purchasing.requisitions.lines_heading')}
          lines={requisition.items}
          lineKey={({ id }) => id}
          columns={[
            { header: t('purchasing.requisitions.col.category'), cell: (line) => line.category_name },
            { header: t('purchasing.requisitions.col.what_is_it'), cell: (line) => line.description ?? '—' },
            {
              header: t('purchasing.requisitions.col.qty'),
              numeric: true,
              // Formatted as a plain number; the line shows no unit price, so quantity and amount
              // are the two figures a reader gets.
              cell: (line) => number(line.quantity),
            },
            {
              header: t('purchasing.requisitions.col.amount'),
              numeric: true,
              // This is the amount stored with the line. The editor instead computes it with
              // pricedLine, because there the quantity and price may still be changing.
              cell: (line) => money(line.amount),
            },
          ]}
        />
        <CustomFieldsView module="expense_requisitions" recordKey={requisition.uuid} />
        <RecordStamp record={requisition} />
      </Stack>
    </Drawer>
  );
}
