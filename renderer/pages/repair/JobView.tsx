/*
 * Lays out a repair job from top to bottom: stage, facts, parts, money, deposits, custom fields
 * and history. It loads no job itself but draws the record it is given, and passes `editable` on
 * to the parts and the custom fields, the two areas that can be changed from here. The money rows
 * are partly derived in this component, and rows or notices that don't apply are left out instead
 * of showing zero.
 */
import type { JobDetail } from '../../../main/services/repair/records.ts';
import { depositStillAsked, hasPrice, isOpenJob, REPAIR_STATUSES } from '../../../shared/repair/jobs.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';
import { SaleLink, StageRoute, WorkDeposits, WorkHistory } from '../../features/tradeWork/index.ts';
import { Badge, Facts, Notice, Row, Stack, Totals } from '../../kit/index.ts';
import { JobParts } from './JobParts.tsx';
import { deviceName, JobStage, useStageName } from './labels.tsx';

/**
 * Cancelling is a way out of the route, not a step on it, so it isn't drawn among the stages.
 */
const ROUTE = REPAIR_STATUSES.filter((status) => status !== 'cancelled');

/** Everything that is known of a job. */
export function JobView({ job, editable }: { job: JobDetail; editable: boolean }) {
  const { t } = useT();
  const stageName = useStageName();
  // Limits the notice about a deposit larger than the bill to users who may see sales. The other
  // conditions are the ready stage and a negative balance: -2000 is shown as 2000 too much.
  const seesDeposits = useApp((app) => app.can('sale.view'));
  // `updated_at` serves as the refresh key for the deposits and the custom fields, so both follow
  // when the job has been changed.
  const { id, status, updated_at, balance_due } = job;
  // What is missing between total and charge once returns are set aside is shown as the discount.
  // With a total of 10000, 1000 returned and 8500 charged, 500 remain; the rows then read -500 and
  // -1000 above a total of 8500.
  const takenOff = job.total - job.returned - job.charged;
  // A job that is no longer open asks for no deposit, and the 0 also hides the row.
  const stillAsked = isOpenJob(job) ? depositStillAsked(job) : 0;
  // An estimate of 0 gives false instead of a formatted zero. The balance row depends on
  // `hasPrice`, so a job without a price doesn't look settled. Custom fields are identified by the
  // job's uuid but saved by its id, through an update that carries no other field.
  return (
    <Stack>
      <Row>
        <JobStage status={status} />
        <span className="push" />
        <strong>{job.customer_name}</strong>
        {job.customer_phone && <bdi dir="ltr">{job.customer_phone}</bdi>}
      </Row>
      <StageRoute route={ROUTE} status={status} stageName={stageName} />
      <Facts
        items={[
          { label: t('trades.repair.col.device'), value: deviceName(job) },
          { label: t('trades.repair.serial_number'), value: job.serial_no },
          { label: 'IMEI', value: job.imei },
          { label: t('trades.repair.accessories_received'), value: job.accessories },
          { label: t('trades.repair.reported_fault'), value: job.complaint },
          { label: t('trades.repair.diagnosis'), value: job.diagnosis },
          {
            label: t('trades.repair.technician'),
            value: job.technician_name ?? <Badge tone="warn">{t('trades.repair.unassigned')}</Badge>,
          },
          { label: t('trades.repair.estimate'), value: job.estimate > 0 && money(job.estimate) },
          { label: t('trades.col.received'), value: dateTime(job.received_at) },
          {
            label: t('trades.repair.promised_by'),
            value: job.promised_at && date(job.promised_at),
          },
          { label: t('trades.repair.approved'), value: job.approved_at && dateTime(job.approved_at) },
          { label: t('trades.repair.collected'), value: job.collected_at && dateTime(job.collected_at) },
        ]}
      />
      <JobParts job={job} editable={editable} />
      <Totals
        rows={[
          { label: t('trades.repair.parts'), amount: job.parts_total },
          { label: t('trades.repair.labour'), amount: job.labour_charge },
          takenOff > 0 && { label: t('trades.discount'), amount: -takenOff },
          job.returned > 0 && {
            label: t('sales.list.refund.col_already_returned'),
            amount: -job.returned,
          },
          { label: t('trades.total'), amount: job.charged, strong: true },
          { label: t('trades.repair.deposit_paid'), amount: job.deposit },
          stillAsked > 0 && { label: t('trades.deposit_still_asked'), amount: stillAsked },
          hasPrice(job) && { label: t('trades.col.balance'), amount: balance_due, strong: true },
        ]}
      />
      <SaleLink saleId={job.sale_id} />
      {status === 'ready' && balance_due < 0 && seesDeposits && (
        <Notice tone="warn">{t('trades.repair.deposit_too_large', { amount: money(-balance_due) })}</Notice>
      )}
      {job.given_back > 0 && (
        <Notice>{t('trades.deposit_given_back', { amount: money(job.given_back) })}</Notice>
      )}
      <WorkDeposits kind="repair_job" id={id} refreshKey={updated_at} closed={!isOpenJob(job)} />
      <CustomFieldsPanel
        module="repair_jobs"
        recordKey={job.uuid}
        refreshKey={updated_at}
        editable={editable}
        save={(custom_fields) => call('repair.update', { id, custom_fields })}
      />
      <WorkHistory history={job.history} stageName={stageName} />
      <RecordStamp record={job} />
    </Stack>
  );
}
