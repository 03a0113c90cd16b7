/*
 * Shows the print jobs page by page, with a status filter and a retry for those that did not get
 * through. The filter values are part of the page query. A retry sends the job's id to the main
 * process, and the record that comes back, not the listed row, decides which toast appears. The
 * rule for a missed target is shared by the row styling and the choice of error message, so both
 * treat a printer without items alike.
 */
import { Printer, RotateCw } from 'lucide-react';
import { useState } from 'react';
import type { PrintJobRecord, PrintJobTarget } from '../../../main/services/printing/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { useOnce } from '../../core/calls.ts';
import { dateTime, dotted, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { filter, List, StatusBadge, useAttempt, useFilters, usePages, useToast } from '../../kit/index.ts';

/**
 * Each value is also the last part of a translation key, so a new one needs its own label under
 * settings.printing.log.filter.
 */
const FILTERS = ['all', 'sent', 'partial', 'failed'] as const;

/** A printer that had no items in the printout missed nothing. */
const isMissed = ({ status, error_code }: PrintJobTarget) => status !== 'sent' && error_code !== 'no_items';

export function PrintLog() {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const callOnce = useOnce();
  const { attempt } = useAttempt();
  // Id of the job whose retry button shows as loading, or null. It holds one id, so the latest
  // retry takes over the indicator.
  const [retried, setRetried] = useState<number | null>(null);
  const filters = useFilters(
    {
      status: filter.chips({
        label: t('settings.printers.status'),
        options: FILTERS.map((value) => ({ value, label: t(`settings.printing.log.filter.${value}`) })),
      }),
    },
    { local: true },
  );
  const jobs = usePages('print-jobs', 'printing.jobs', filters.values, { local: true });

  // A retry that runs but fails to print still comes back as a record and gets its toast from
  // retryOutcome. The failed text is for a call that itself goes wrong.
  async function retry(id: number) {
    setRetried(id);
    await attempt(async () => toast.push(retryOutcome(await callOnce('printing.retryJob', { id }))), {
      failed: t('settings.printing.log.toast.could_not_retry'),
    });
    // Clears the indicator only if it still belongs to this job. If job 7 is retried and then job
    // 9, the end of 7 finds 9 here and leaves it loading.
    setRetried((current) => (current === id ? null : current));
  }

  function retryOutcome({ job, targets }: PrintJobRecord) {
    if (job.status === 'sent')
      return { title: t('settings.printing.log.toast.printed'), level: 'success' } as const;
    if (job.status === 'pending') {
      return { title: t('settings.printing.log.toast.still_printing'), level: 'info' } as const;
    }
    // Takes the message of the first target that really missed something; targets without items
    // are passed over. Without a message the toast has only its title.
    const problem = targets.find(isMissed)?.error_message;
    const body = problem ? sayAgain(translator, problem) : undefined;
    return { title: t('settings.printing.log.toast.still_failed'), body, level: 'error' } as const;
  }

  return (
    <SettingsCard
      title={t('settings.printing.log.title')}
      description={t('settings.printing.log.description')}
    >
      <List
        {...jobs}
        label={t('settings.printing.log.title')}
        filters={filters}
        rowKey={({ job }) => job.id}
        rowName={({ job }) => sayAgain(translator, job.title)}
        empty={{ icon: Printer, title: t('settings.printing.log.empty') }}
        columns={[
          {
            title: t('settings.printing.field.printout'),
            cell: ({ job }) => sayAgain(translator, job.title),
            sub: ({ job }) => dotted(dateTime(job.created_at), job.user_name),
          },
          {
            title: t('settings.printers.title'),
            phone: 'bare',
            cell: ({ targets }) => targets.map((target) => <TargetLine key={target.id} {...target} />),
          },
          {
            title: t('settings.printers.status'),
            phone: 'end',
            cell: ({ job }) => <StatusBadge status={job.status} />,
          },
        ]}
        rowActions={({ job, printed_since }) => [
          job.status !== 'sent' &&
            !printed_since && {
              label: t('settings.printing.log.retry'),
              icon: RotateCw,
              loading: retried === job.id,
              // Offered only for a job that is not sent and has no printed_since. In other rows
              // the entry is false instead of an action.
              onClick: () => retry(job.id),
            },
        ]}
      />
    </SettingsCard>
  );
}

function TargetLine(target: PrintJobTarget) {
  const translator = useT();
  const { t, tk } = translator;
  const { printer_name, copies, status, sent_at, error_message } = target;
  // A sent target shows its time. Otherwise the stored error message comes first, and the name of
  // the status is used only when there is none.
  const detail =
    status === 'sent'
      ? time(sent_at)
      : error_message
        ? sayAgain(translator, error_message)
        : tk(`business.status.${status}`, undefined, status);
  return (
    <div className={isMissed(target) ? 'print-target printer-bad' : 'print-target'}>
      {t('settings.printing.log.target', {
        printer: sayAgain(translator, printer_name),
        copies,
        detail,
      })}
    </div>
  );
}
