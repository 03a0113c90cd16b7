/*
 * Shows one job opening as a board with a column per pipeline stage, and lets applicants be moved
 * along, rejected, hired, edited or added. A plain stage change is saved straight from the card,
 * while adding, editing and hiring go through dialogs that this component opens from its own
 * state. The board itself holds no copy of the applicants: the columns are filtered from the
 * query's data at each render.
 */
import { Pencil, UserPlus } from 'lucide-react';
import { useState } from 'react';
import type { Applicant, JobOpening } from '../../../../main/services/hr/recruitment/records.ts';
import { type ApplicantStage, PIPELINE, type SettableStage } from '../../../../shared/hr/recruitment.ts';
import { call } from '../../../core/calls.ts';
import { date, dotted, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Actions,
  Board,
  BoardCard,
  Button,
  Loaded,
  TitledCard,
  useAttempt,
  useEditedRow,
} from '../../../kit/index.ts';
import { Stars } from '../Stars.tsx';
import { ApplicantDialog } from './ApplicantDialog.tsx';
import { HireDialog } from './HireDialog.tsx';

/** After an offer comes the hire, which has a dialog of its own. */
const NEXT_STAGE: Partial<Record<ApplicantStage, SettableStage>> = {
  applied: 'screening',
  screening: 'interview',
  interview: 'offer',
};

/** One job's applicants, by stage. */
export function Pipeline({ opening, onEdit }: { opening: JobOpening; onEdit: () => void }) {
  const { t } = useT();
  const query = useQuery('recruitment.applicants', { opening_id: opening.id });
  const { attempt, busy } = useAttempt();
  // Three cases share this state: null for no dialog, 'new' for adding an applicant, and a row for
  // editing that applicant. The dialog below gets null in place of 'new'.
  const [edited, setEdited] = useEditedRow<Applicant, 'new'>(query.data);
  const [hiring, setHiring] = useState<Applicant | null>(null);
  // Sends the whole applicant with just the stage replaced. The stage must follow the spread, or
  // the applicant's present stage would win and nothing would move.
  const move = (applicant: Applicant, stage: SettableStage) =>
    attempt(() => call('recruitment.saveApplicant', { ...applicant, stage }), {
      failed: t('common.state.did_not_work'),
    });

  function card(applicant: Applicant) {
    const { full_name, stage, rating } = applicant;
    // Undefined for an applicant at 'offer', since NEXT_STAGE has no entry there. That is what
    // swaps the "move on" button for "hire", which opens the dialog instead of saving a stage. An
    // applicant at 'screening' gets 'interview' and can be moved on directly.
    const next = NEXT_STAGE[stage];
    // Many cards show the same button text, so the accessible label adds the applicant's name to
    // tell them apart. One busy flag disables the buttons on all cards while a move is running.
    const button = (action: 'move_on' | 'hire' | 'reject', onClick: () => void) => {
      const label = t(`hr.recruitment.${action}`);
      return (
        <Button
          size="sm"
          variant={action === 'hire' ? 'primary' : 'subtle'}
          aria-label={`${label}: ${full_name}`}
          disabled={busy}
          onClick={onClick}
        >
          {label}
        </Button>
      );
    };
    return (
      <BoardCard
        title={full_name}
        onOpen={() => setEdited(applicant)}
        actions={
          stage !== 'hired' && (
            <>
              {next
                ? button('move_on', () => move(applicant, next))
                : button('hire', () => setHiring(applicant))}
              {button('reject', () => move(applicant, 'rejected'))}
            </>
          )
        }
      >
        {rating && <Stars rating={rating} />}
      </BoardCard>
    );
  }

  return (
    <TitledCard
      title={opening.title}
      sub={dotted(
        salaryRange(opening),
        opening.closes_on && t('hr.recruitment.closes', { date: date(opening.closes_on) }),
      )}
      action={
        <Actions
          size="sm"
          items={[
            { label: t('common.actions.edit'), icon: Pencil, onClick: onEdit },
            {
              label: t('hr.recruitment.add_applicant'),
              icon: UserPlus,
              primary: true,
              onClick: () => setEdited('new'),
            },
          ]}
        />
      }
    >
      <Loaded query={query}>
        {(applicants) => (
          <Board
            label={t('hr.recruitment.applicants')}
            columns={PIPELINE.map((stage) => ({
              key: stage,
              title: t(`hr.recruitment.stage.${stage}`),
              items: applicants.filter((applicant) => applicant.stage === stage),
            }))}
            itemKey={({ id }) => id}
            card={card}
          />
        )}
      </Loaded>
      {edited && (
        <ApplicantDialog
          openingId={opening.id}
          applicant={edited === 'new' ? null : edited}
          onClose={() => setEdited(null)}
        />
      )}
      {hiring && <HireDialog applicant={hiring} onClose={() => setHiring(null)} />}
    </TitledCard>
  );
}

/**
 * Builds the pay part of the subtitle, which is an empty string when neither end is set or both
 * are 0. With one end null, just the other amount is printed, without a dash; with both present
 * they are joined as "from – to".
 */
function salaryRange({ salary_from, salary_to }: JobOpening): string {
  if (!salary_from && !salary_to) return '';
  return [salary_from, salary_to].flatMap((amount) => (amount === null ? [] : money(amount))).join(' – ');
}
