/*
 * Shows a card for each person with the open tasks they hold and the buttons that move a task
 * along. The outer component loads the workload and works out, from the permission and the user's
 * own id, what each card may offer. Giving a new task and handing over an existing one share a
 * single dialog. Starting, finishing and calling off each run from a button with its own busy
 * state, so one slow call does not hold up the other tasks.
 */
import { Play, Plus, Square, UserRoundPen, X } from 'lucide-react';
import { useState } from 'react';
import type { WorkerTask, WorkloadEntry } from '../../../main/services/workforce/records.ts';
import { roleName } from '../../../shared/permissions/labels.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useStages } from '../../features/atelier/index.ts';
import { PageActions } from '../../features/page/index.ts';
import {
  Button,
  Loaded,
  RecordLines,
  singlePress,
  Tag,
  TitledCard,
  useAttempt,
  useConfirm,
} from '../../kit/index.ts';
import { AssignModal } from './AssignModal.tsx';
import './workers.css';

/** Who holds which open tasks. Workers start and finish their own here, and a manager anybody's. */
export function Workload({ mayManage }: { mayManage: boolean }) {
  const { t } = useT();
  // Undefined without a session, in which case no card counts as the user's own.
  const myId = useApp((app) => app.session?.id);
  // People who have left can still be in the answer. They get a card, so that a manager can hand
  // their tasks on, but they are kept out of the dialog's list of people who can receive one.
  const workload = useQuery('workforce.workload');
  // Set for a new task only, when there is no task to pass to the dialog.
  const [giving, setGiving] = useState(false);
  // Holds the task that is being handed over. The dialog is open when either this or giving is
  // set, and it receives a task only in this case.
  const [moving, setMoving] = useState<WorkerTask | null>(null);
  return (
    <Loaded query={workload}>
      {(people) => (
        <>
          {mayManage && (
            <PageActions>
              <Button variant="primary" icon={Plus} onClick={() => setGiving(true)}>
                {t('fashion.workers.give_task')}
              </Button>
            </PageActions>
          )}
          <div className="workload">
            {people.map((person) => (
              <WorkerCard
                key={person.user_id}
                person={person}
                mayAct={mayManage || person.user_id === myId}
                onHandOver={mayManage ? setMoving : undefined}
              />
            ))}
          </div>
          {(giving || moving) && (
            <AssignModal
              people={people.filter(({ has_left }) => !has_left)}
              task={moving ?? undefined}
              onClose={() => {
                // Both are cleared, because the dialog closes the same way whichever of them
                // opened it, and one left set would keep it open.
                setGiving(false);
                setMoving(null);
              }}
            />
          )}
        </>
      )}
    </Loaded>
  );
}

type CardProps = {
  person: WorkloadEntry;
  /**
   * Covers starting and finishing only: true on every card for a manager, and on the user's own
   * card for anybody else.
   */
  mayAct: boolean;
  /** For a manager, who may give a task to somebody else or call it off. */
  onHandOver?: (task: WorkerTask) => void;
};

/**
 * The presence of onHandOver doubles as the check for a manager, and brings both the hand-over and
 * the call-off button. Somebody who has left gets a note in place of the role, and no count.
 * Otherwise the tag reads open tasks against the limit, such as 3/5, and its warning tone follows
 * the full flag that comes with the data. A task of one piece does not mention its count; a task
 * of four does.
 */
function WorkerCard({ person, mayAct, onHandOver }: CardProps) {
  const translator = useT();
  const { t } = translator;
  const { wordFor } = useStages();
  return (
    <TitledCard
      className={person.full ? 'workload-full' : undefined}
      title={person.full_name}
      sub={
        person.has_left
          ? t('trades.technicians.has_left')
          : person.role_name && roleName(translator, { name: person.role_name })
      }
      action={
        !person.has_left && (
          <Tag
            dir="ltr"
            tone={person.full ? 'warn' : 'neutral'}
          >{`${number(person.open)}/${number(person.limit)}`}</Tag>
        )
      }
    >
      <RecordLines
        items={person.tasks}
        empty={t(person.clocked_in ? 'fashion.workers.free_and_in' : 'fashion.workers.free')}
      >
        {(task) => (
          <>
            <div>
              <span>
                <strong>{wordFor(task.stage)}</strong> · <code>{task.reference}</code>{' '}
                {task.work_cancelled === 1 && <Tag tone="warn">{t('fashion.workers.work_cancelled')}</Tag>}
              </span>
              <small>
                {dotted(
                  task.garment,
                  task.pieces !== 1 && t('fashion.production.pcs', { count: task.pieces }),
                  task.due_at && t('fashion.workers.due', { time: dateTime(task.due_at) }),
                )}
              </small>
            </div>
            {onHandOver && (
              <>
                <Button
                  size="sm"
                  iconOnly
                  icon={UserRoundPen}
                  aria-label={t('fashion.workers.hand_over_ref', { ref: task.reference ?? '' })}
                  title={t('fashion.workers.hand_over_ref', { ref: task.reference ?? '' })}
                  onClick={() => onHandOver(task)}
                />
                <CallOffButton task={task} />
              </>
            )}
            {mayAct && <TaskButton task={task} />}
          </>
        )}
      </RecordLines>
    </TitledCard>
  );
}

/** For a task that was given by mistake, or whose work was cancelled: finishing it would pay for it. */
function CallOffButton({ task: { id, reference } }: { task: WorkerTask }) {
  // The reference may be missing, and the label then goes without it. The same label names the
  // button and heads the question.
  const { t } = useT();
  const confirm = useConfirm();
  const { busy, attempt } = useAttempt();
  const label = t('fashion.workers.call_off_ref', { ref: reference ?? '' });
  // Nothing is sent unless the question is confirmed. The button shows as busy during the call
  // only, not while the question is open.
  async function callOff() {
    if (
      await confirm({
        title: label,
        message: t('fashion.workers.call_off_note'),
        confirmLabel: t('fashion.workers.call_off'),
      })
    )
      await attempt(() => call('workforce.cancelTask', { id }), { failed: t('common.state.did_not_work') });
  }
  return (
    <Button size="sm" iconOnly icon={X} aria-label={label} title={label} loading={busy} onClick={callOff} />
  );
}

/**
 * One button for both steps of a task's life, so a row offers only the step that comes next.
 */
function TaskButton({ task: { id, status, reference } }: { task: WorkerTask }) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  // Any status other than assigned counts as ready to finish, so this relies on the cards holding
  // open tasks only. The word also builds the names used below: an assigned task gives start,
  // hence the label key fashion.workers.start_ref and the call workforce.start. Renaming a step
  // means changing the translation keys and the calls with it.
  const step = status === 'assigned' ? 'start' : 'finish';
  const label = t(`fashion.workers.${step}_ref`, { ref: reference ?? '' });
  return (
    <Button
      size="sm"
      iconOnly
      variant={step === 'finish' ? 'primary' : 'ghost'}
      icon={step === 'start' ? Play : Square}
      aria-label={label}
      title={label}
      loading={busy}
      onClick={singlePress(() =>
        attempt(() => call(`workforce.${step}`, { id }), { failed: t('common.state.did_not_work') }),
      )}
    />
  );
}
