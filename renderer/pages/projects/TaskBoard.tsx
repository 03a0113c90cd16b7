/*
 * Shows a project's tasks as a board with one column for each status, and lets people add, move,
 * edit and delete them. Each change goes to a call that answers with the whole project. The answer
 * is handed to the drawer through show, or the call is wrapped in act, and the board is then drawn
 * from the new project. No copy of the tasks is kept here, so the columns follow from the props
 * alone.
 */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ProjectDetail, ProjectTask } from '../../../main/services/projects/records.ts';
import { PROJECT_TASK_STATUSES } from '../../../shared/projects/projects.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { PersonField } from '../../features/pickers/index.ts';
import {
  Board,
  BoardArrows,
  BoardCard,
  Button,
  DateField,
  Form,
  FormDialog,
  FormGrid,
  IconButton,
  Row,
  SaveButton,
  TextareaField,
  TextField,
  useForm,
} from '../../kit/index.ts';
import type { ProjectTabProps } from './projectTab.ts';

/**
 * Columns stand in the order of PROJECT_TASK_STATUSES, the same list the arrows on the cards step
 * through, so a move goes to the neighbouring column. Within a column the tasks keep the order
 * they have in the project.
 */
export function TaskBoard(props: ProjectTabProps) {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('project.manage'));
  const columns = PROJECT_TASK_STATUSES.map((status) => ({
    key: status,
    title: t(`trades.projects.column.${status}`),
    items: props.project.tasks.filter((task) => task.status === status),
  }));
  return (
    <>
      {mayManage && <AddTask {...props} />}
      <Board
        label={t('trades.projects.tab.board')}
        columns={columns}
        itemKey={(task) => task.id}
        card={(task) => <TaskCard task={task} {...props} />}
      />
    </>
  );
}

/** Cancel keeps what was typed for the next time the form is opened. */
function AddTask({ project, show }: ProjectTabProps) {
  // These hooks run before the early return below, so the form's values outlive the time in which
  // only the button is shown.
  const { t } = useT();
  const [open, setOpen] = useState(false);
  const form = useForm({
    initial: () => ({ title: '', assignee_id: null as number | null }),
    untracked: ['title', 'assignee_id'],
    // Because show takes the answer here, the save itself resolves to nothing useful, and onSaved
    // works without an argument.
    save: (task) => call('projects.saveTask', { ...task, project_id: project.id }).then(show),
    failed: t('common.state.did_not_work'),
    // The written return type is needed: form is used inside its own initializer, and TypeScript
    // could not infer its type without it.
    onSaved: (): void => form.reset(),
    onClose: () => setOpen(false),
  });
  // A title of blanks alone cannot be saved. The trimming is for this check only; the title is
  // sent as it was typed.
  const canSave = form.values.title.trim() !== '';

  if (!open) {
    return (
      <Row>
        <Button icon={Plus} onClick={() => setOpen(true)}>
          {t('trades.projects.add_task')}
        </Button>
      </Row>
    );
  }
  return (
    <Form form={form} canSave={canSave}>
      <div className="field-bar">
        <TextField
          {...form.field('title')}
          className="wide"
          label={t('trades.projects.task_title')}
          maxLength={200}
          autoFocus
        />
        <PersonField
          {...form.field('assignee_id')}
          label={t('trades.projects.assignee')}
          none={t('trades.projects.unassigned')}
        />
        <SaveButton form={form} disabled={!canSave}>
          {t('trades.projects.add_task')}
        </SaveButton>
        <Button type="button" onClick={form.close}>
          {t('common.actions.cancel')}
        </Button>
      </div>
    </Form>
  );
}

/**
 * Moving a task takes the right to log time, while editing and deleting take the right to manage
 * projects. Somebody may therefore see the arrows without the pencil and the bin. The editor is
 * mounted only while it is open, so each opening starts from the task as it is then.
 */
function TaskCard({ task, act, show }: ProjectTabProps & { task: ProjectTask }) {
  const { t } = useT();
  const mayMove = useApp((app) => app.can('project.log_time'));
  const mayManage = useApp((app) => app.can('project.manage'));
  const [editing, setEditing] = useState(false);
  const { id } = task;
  const arrows = mayMove && (
    <BoardArrows
      card={`task ${id}`}
      stages={PROJECT_TASK_STATUSES}
      stage={task.status}
      labels={{ back: t('trades.projects.move_back'), on: t('trades.projects.move_on') }}
      onMove={(status) => act(() => call('projects.setTaskStatus', { id, status }))}
    />
  );
  const corrections = mayManage && (
    <>
      <IconButton
        icon={Pencil}
        variant="subtle"
        size="sm"
        label={t('trades.projects.edit_task')}
        onClick={() => setEditing(true)}
      />
      <IconButton
        icon={Trash2}
        variant="subtle"
        size="sm"
        label={t('trades.projects.delete_task')}
        onClick={() => act(() => call('projects.deleteTask', { id }))}
      />
    </>
  );
  return (
    <BoardCard title={task.title} aside={corrections} actions={arrows}>
      <span>
        {dotted(task.assignee_name ?? t('trades.projects.unassigned'), task.due_on && date(task.due_on))}
      </span>
      {task.description && <span className="project-description">{task.description}</span>}
      {editing && <TaskEditor task={task} onSaved={show} onClose={() => setEditing(false)} />}
    </BoardCard>
  );
}

/**
 * What onSaved receives is the whole project, not the saved task, which is why the card can pass
 * show straight in.
 */
type EditorProps = { task: ProjectTask; onSaved: (project: ProjectDetail) => void; onClose: () => void };

function TaskEditor({ task, onSaved, onClose }: EditorProps) {
  const { t } = useT();
  // Fields of the task that the dialog does not offer for editing.
  const { id, project_id, status, milestone_ref, estimate_minutes, sort_order } = task;
  const form = useForm({
    initial: {
      title: task.title,
      assignee_id: task.assignee_id,
      due_on: task.due_on ?? '',
      description: task.description ?? '',
    },
    // The unedited fields travel with the edited ones, so a task estimated at 90 minutes is sent
    // with 90 again after a change of title. A field added to the form should leave the list
    // above; the form's value would win anyway, as it is spread last.
    save: (changes) =>
      call('projects.saveTask', {
        ...{ id, project_id, status, milestone_ref, estimate_minutes, sort_order },
        ...changes,
      }),
    onSaved,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      title={t('trades.projects.edit_task')}
      saveLabel={t('common.actions.save_changes')}
    >
      <TextField
        {...form.field('title')}
        label={t('trades.projects.task_title')}
        maxLength={200}
        required
        autoFocus
      />
      <FormGrid>
        <PersonField
          {...form.field('assignee_id')}
          label={t('trades.projects.assignee')}
          none={t('trades.projects.unassigned')}
          stored={{ id: task.assignee_id, name: task.assignee_name }}
        />
        <DateField {...form.field('due_on')} label={t('trades.projects.due_on')} />
      </FormGrid>
      <TextareaField
        {...form.field('description')}
        label={t('trades.projects.description_label')}
        rows={3}
        maxLength={5000}
      />
    </FormDialog>
  );
}
