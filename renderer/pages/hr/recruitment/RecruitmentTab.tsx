/*
 * Lists the job openings as tiles and shows the applicant pipeline of the chosen one beside them.
 * The tab holds the chosen id and the opening being edited, and passes callbacks down to the
 * tiles, the pipeline and the dialog. Saving in the dialog feeds the saved id back as the choice,
 * so a newly posted job is selected as soon as the list contains it.
 */
import { Briefcase, Plus } from 'lucide-react';
import { useState } from 'react';
import type { JobOpening } from '../../../../main/services/hr/recruitment/records.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { PageActions } from '../../../features/page/index.ts';
import {
  Badge,
  Button,
  Card,
  ChoiceTile,
  EmptyState,
  Loaded,
  Stack,
  useEditedRow,
} from '../../../kit/index.ts';
import { OpeningDialog } from './OpeningDialog.tsx';
import { Pipeline } from './Pipeline.tsx';
import './recruitment.css';

/**
 * Needs an entry for each opening status, because OpeningTile looks the tone up without a
 * fallback.
 */
const OPENING_TONE = { open: 'ok', filled: 'info', draft: 'neutral', closed: 'neutral' } as const;

export function RecruitmentTab() {
  const { t } = useT();
  const query = useQuery('recruitment.openings', {});
  // The id is kept rather than the row, so the choice survives a reload that brings new row
  // objects.
  const [chosenId, setChosenId] = useState<number | null>(null);
  const [edited, setEdited] = useEditedRow<JobOpening, 'new'>(query.data);
  // Looked up again at each render, so the pipeline gets the current row. It is undefined before
  // anything is chosen, or when the id is not in the list, and the "pick a job" card is shown
  // then. The pipeline is keyed by this id, so switching jobs remounts it and a dialog left open
  // for one job cannot carry over to another.
  const chosen = query.data?.find(({ id }) => id === chosenId);

  return (
    <>
      <PageActions>
        <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
          {t('hr.recruitment.post_job')}
        </Button>
      </PageActions>
      <Loaded query={query}>
        {(openings) =>
          openings.length === 0 ? (
            <Card>
              <EmptyState
                icon={Briefcase}
                title={t('hr.recruitment.no_jobs')}
                message={t('hr.recruitment.no_jobs_message')}
              />
            </Card>
          ) : (
            <div className="recruitment">
              <Stack gap="s">
                {openings.map((opening) => (
                  <OpeningTile
                    key={opening.id}
                    opening={opening}
                    chosen={opening === chosen}
                    onChoose={() => setChosenId(opening.id)}
                  />
                ))}
              </Stack>
              {chosen ? (
                <Pipeline key={chosen.id} opening={chosen} onEdit={() => setEdited(chosen)} />
              ) : (
                <Card>
                  <EmptyState icon={Briefcase} title={t('hr.recruitment.pick_job')} />
                </Card>
              )}
            </div>
          )
        }
      </Loaded>
      {edited && (
        <OpeningDialog
          opening={edited === 'new' ? null : edited}
          onSaved={setChosenId}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}

function OpeningTile({
  opening,
  chosen,
  onChoose,
}: {
  opening: JobOpening;
  chosen: boolean;
  onChoose: () => void;
}) {
  const { t } = useT();
  // The last part of the line is hired over positions: 2 people hired for 5 places reads "2/5".
  const { status, department_name, employment_type, applicants, hired, positions } = opening;
  return (
    <ChoiceTile label={opening.title} pressed={chosen} onClick={onChoose}>
      <small>
        <Badge tone={OPENING_TONE[status]}>{t(`hr.recruitment.status.${status}`)}</Badge>
      </small>
      <small>
        {dotted(
          department_name,
          t(`hr.employment.${employment_type}`),
          t('hr.recruitment.applicants_count', { count: applicants }),
          `${hired}/${positions}`,
        )}
      </small>
    </ChoiceTile>
  );
}
