/*
 * Loads the technicians and their active repair jobs and lays them out as one card per technician.
 * Three queries feed it: the technicians, one page of active jobs shared out among the cards by
 * technician_id, and the active jobs that have no technician. Loaded waits for the first query
 * only, so the cards can appear before their jobs do. Jobs without a technician get a card of
 * their own in front of the others.
 */
import { HardHat } from 'lucide-react';
import type { RepairJob } from '../../../main/services/repair/records.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { RecordLink, useRecordLinks } from '../../core/recordLinks.tsx';
import { Page } from '../../features/page/index.ts';
import { Badge, Columns, EmptyState, Loaded, RecordLines, TitledCard } from '../../kit/index.ts';
import { JobStage } from './labels.tsx';

/**
 * The limit itself still counts as fine: 5 open jobs give the ok tone, 6 give warn.
 */
const BUSY_ABOVE = 5;

export default function TechniciansPage() {
  const { t } = useT();
  const query = useQuery('repair.technicians');
  // One query serves all the cards, and the empty list stands in until it arrives. The badge takes
  // its number from open_jobs, not from the length of this list.
  const jobs = useQuery('repair.jobs', { active: true, pageSize: 200 }).data?.rows ?? [];
  // Kept whole, not reduced to its rows, because the card needs the total as well. While it is
  // undefined or the total is 0, the card is left out.
  const unassigned = useQuery('repair.jobs', { active: true, unassigned: true, pageSize: 200 }).data;
  return (
    <Page title={t('trades.technicians.title')} description={t('trades.technicians.description')}>
      <Loaded query={query}>
        {(technicians) =>
          technicians.length === 0 ? (
            <EmptyState
              icon={HardHat}
              title={t('trades.technicians.empty_title')}
              message={t('trades.technicians.empty_message')}
            />
          ) : (
            <Columns least={300}>
              {unassigned && unassigned.total > 0 && (
                <WorkCard
                  name={t('trades.repair.unassigned')}
                  count={unassigned.total}
                  jobs={unassigned.rows}
                />
              )}
              {technicians.map(({ id, full_name, open_jobs, has_left }) => (
                <WorkCard
                  key={id}
                  name={full_name}
                  note={has_left ? t('trades.technicians.has_left') : undefined}
                  count={open_jobs}
                  jobs={jobs.filter((job) => job.technician_id === id)}
                />
              ))}
            </Columns>
          )
        }
      </Loaded>
    </Page>
  );
}

type WorkCardProps = { name: string; note?: string; count: number; jobs: readonly RepairJob[] };

function WorkCard({ name, note, count, jobs }: WorkCardProps) {
  const { t } = useT();
  // One hook call covers all the card's jobs, since a hook can't be called inside the loop that
  // draws the lines.
  const jobLink = useRecordLinks(
    'repair',
    jobs.map((job) => job.id),
  );
  return (
    <TitledCard
      title={name}
      sub={note}
      action={
        <Badge tone={count > BUSY_ABOVE ? 'warn' : 'ok'}>{t('trades.technicians.open', { count })}</Badge>
      }
    >
      <RecordLines items={jobs} empty={t('trades.technicians.no_jobs')}>
        {(job) => (
          <>
            <div>
              <RecordLink to={jobLink(job.id)}>{job.job_no}</RecordLink>
              <small>{[job.device_type, job.brand].filter(Boolean).join(' ')}</small>
            </div>
            <JobStage status={job.status} />
          </>
        )}
      </RecordLines>
    </TitledCard>
  );
}
