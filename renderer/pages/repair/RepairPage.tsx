/*
 * Shows the list of repair jobs with its filters, and opens the booking form or a single job on
 * top of it. What is open comes from `useWorkAddress` and not from local state: buttons and rows
 * call `show`, and `creating` and `openId` decide what is rendered. The filter values feed the
 * paged query, whose result is spread into the list.
 */
import { Plus, Wrench } from 'lucide-react';
import { hasPrice, REPAIR_STATUSES } from '../../../shared/repair/jobs.ts';
import { useApp } from '../../core/app.ts';
import { money, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import { useWorkAddress } from '../../features/tradeWork/index.ts';
import { Actions, Badge, filter, List, useFilters, usePages } from '../../kit/index.ts';
import { JobDrawer } from './JobDrawer.tsx';
import { NewJobEditor } from './JobEditor.tsx';
import { deviceName, JobStage, useStageName } from './labels.tsx';

export default function RepairPage() {
  const translator = useT();
  const { t } = translator;
  const stageName = useStageName();
  // The heading can differ by the terms set in the app, which is why the whole translator is kept
  // and not just `t`. The same title also labels the list.
  const title = useApp((app) => app.termT(translator, 'job', 'Job cards'));
  // `show` is used in three ways: with 'new' to book, with an id to open that job, and with
  // nothing to close. Passing it directly as the booking form's `onClose` therefore opens the job
  // just created, or simply closes if there is no id.
  const { creating, openId, show } = useWorkAddress('/repair');
  // The open-only toggle starts switched on, so finished jobs are not listed until it is turned
  // off.
  const filters = useFilters({
    search: filter.search({ placeholder: t('trades.repair.search') }),
    status: filter.select({
      label: t('trades.col.stage'),
      all: t('trades.all_stages'),
      options: REPAIR_STATUSES.map((value) => ({ value, label: stageName(value) })),
    }),
    active: filter.toggle({ label: t('trades.repair.open_only'), initial: true }),
  });
  const jobs = usePages('repairs', 'repair.jobs', filters.values);
  // Worked out from the rows now loaded and placed before the last column, the time of the update.
  const customColumns = useCustomColumns('repair_jobs', jobs.rows);
  // Built once and used twice, in the page header and in the empty list.
  const newJob = (
    <Actions
      items={[{ label: t('trades.repair.new'), icon: Plus, primary: true, onClick: () => show('new') }]}
    />
  );

  // The key on the drawer makes a change of job mount a new one, so a dialog left open for one job
  // can't carry over to another.
  return (
    <Page title={title} description={t('trades.repair.description')} actions={newJob}>
      <List
        {...jobs}
        label={title}
        filters={filters}
        onOpen={({ id }) => show(id)}
        empty={{
          icon: Wrench,
          title: t('trades.repair.empty_title'),
          message: t('trades.repair.empty_message'),
          action: newJob,
        }}
        columns={[
          { title: t('trades.repair.col.job'), field: 'job_no', as: 'code' },
          {
            title: t('trades.col.customer'),
            field: 'customer_name',
            // The fixed direction keeps the digits and the plus sign of a phone number in order
            // when the interface runs from right to left.
            sub: ({ customer_phone }) => customer_phone && <bdi dir="ltr">{customer_phone}</bdi>,
            phone: 'bare',
          },
          {
            title: t('trades.repair.col.device'),
            cell: deviceName,
            // Only one number fits under the device: the IMEI, or the serial number if the IMEI is
            // null or empty.
            sub: (job) => job.imei || job.serial_no,
            phone: 'bare',
          },
          {
            title: t('trades.repair.technician'),
            field: 'technician_name',
            cell: (job) => job.technician_name ?? <Badge tone="warn">{t('trades.repair.unassigned')}</Badge>,
          },
          { title: t('trades.col.received'), field: 'received_at', cell: (job) => relative(job.received_at) },
          {
            title: t('trades.col.balance'),
            field: 'balance_due',
            as: 'money',
            // A dash tells a job that has no price yet from one whose balance really is zero.
            cell: (job) => (hasPrice(job) ? money(job.balance_due) : '—'),
            phone: 'end',
          },
          {
            title: t('trades.col.stage'),
            field: 'status',
            cell: ({ status }) => <JobStage status={status} />,
            phone: 'bare',
          },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
      />
      {creating && <NewJobEditor onClose={show} />}
      {openId && <JobDrawer key={openId} id={openId} onClose={() => show()} />}
    </Page>
  );
}
