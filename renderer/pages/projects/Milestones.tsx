/*
 * Lists a project's milestones and lets people who may manage the project add, tick off, rename,
 * redate and delete them. The list is drawn from the `project` prop and holds no copy of its own.
 * Toggling and deleting go through `act`, while the two forms hand the answer of
 * `projects.saveMilestone` to `show`; either way the parent gets the updated project and passes it
 * down again.
 */
import { Circle, CircleCheck, Pencil, Trash2 } from 'lucide-react';
import type { ProjectMilestone } from '../../../main/services/projects/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  DateField,
  Form,
  FormDialog,
  IconButton,
  RecordLines,
  SaveButton,
  TextField,
  useEditedRow,
  useForm,
} from '../../kit/index.ts';
import type { ProjectTabProps } from './projectTab.ts';

export function Milestones(props: ProjectTabProps) {
  const { project, act, show } = props;
  const { t } = useT();
  // Null means no row is being edited; a milestone here opens `MilestoneEditor` at the bottom.
  const [editing, setEditing] = useEditedRow<ProjectMilestone>(project.milestones);
  // Without this permission the list stays readable: the add form and the edit and delete buttons
  // are left out, and the done toggle remains as a disabled sign of the state.
  const mayManage = useApp((app) => app.can('project.manage'));
  return (
    <>
      {mayManage && <AddMilestone {...props} />}
      <RecordLines items={project.milestones} empty={t('trades.projects.no_milestones')}>
        {(milestone) => {
          // `completed_at` doubles as the done flag. A click sends its opposite, so a milestone
          // with a completion time is reopened and one with null is completed.
          const { id, name, due_on, completed_at } = milestone;
          return (
            <>
              <IconButton
                className="milestone-toggle"
                variant="subtle"
                icon={completed_at ? CircleCheck : Circle}
                label={t('trades.projects.milestone_done', { name })}
                aria-pressed={completed_at !== null}
                disabled={!mayManage}
                onClick={() => act(() => call('projects.setMilestoneDone', { id, done: !completed_at }))}
              />
              <div>{completed_at ? <s className="muted">{name}</s> : name}</div>
              {due_on && <span className="muted">{date(due_on)}</span>}
              {mayManage && (
                <>
                  <IconButton
                    icon={Pencil}
                    variant="subtle"
                    label={t('trades.projects.edit_milestone', { name })}
                    onClick={() => setEditing(milestone)}
                  />
                  <IconButton
                    icon={Trash2}
                    variant="subtle"
                    label={t('trades.projects.delete_milestone', { name })}
                    onClick={() => act(() => call('projects.deleteMilestone', { id }))}
                  />
                </>
              )}
            </>
          );
        }}
      </RecordLines>
      {editing && <MilestoneEditor milestone={editing} show={show} onClose={() => setEditing(null)} />}
    </>
  );
}

/**
 * The editor needs only `show` from the tab's props, since it saves through its own form and not
 * through `act`.
 */
type EditorProps = Pick<ProjectTabProps, 'show'> & { milestone: ProjectMilestone; onClose: () => void };

function MilestoneEditor({ milestone, show, onClose }: EditorProps) {
  const { t } = useT();
  // `project_id` and `sort_order` are not editable here but are sent back with the save, so the
  // request carries the row's present place along with the changed fields.
  const { id, project_id, name, due_on, sort_order } = milestone;
  // The date field works with text, so a milestone without a due date starts as an empty string,
  // and that is also what gets saved if it is left alone.
  const form = useForm({
    initial: { name, due_on: due_on ?? '' },
    save: (changes) => call('projects.saveMilestone', { id, project_id, sort_order, ...changes }),
    onSaved: show,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('trades.projects.edit_milestone', { name })}
      saveLabel={t('common.actions.save_changes')}
    >
      <TextField
        {...form.field('name')}
        label={t('trades.projects.milestone_name')}
        maxLength={200}
        required
        autoFocus
      />
      <DateField {...form.field('due_on')} label={t('trades.projects.due_on')} />
    </FormDialog>
  );
}

/**
 * The form stays on the page after a save, ready for the next milestone, whereas the editor is a
 * dialog that closes.
 */
function AddMilestone({ project, show }: ProjectTabProps) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({ name: '', due_on: '' }),
    untracked: ['name', 'due_on'],
    // No `id` is sent, which sets a new milestone apart from an edited one. `show` is chained here
    // because `onSaved` is taken up by the reset.
    save: (milestone) => call('projects.saveMilestone', { ...milestone, project_id: project.id }).then(show),
    failed: t('common.state.did_not_work'),
    // The written return type lets TypeScript infer the type of `form` without looking into a
    // function that itself mentions `form`.
    onSaved: (): void => form.reset(),
  });
  // A name of spaces alone does not count. The same flag guards both the form and its button.
  const canSave = form.values.name.trim() !== '';
  return (
    <Form form={form} canSave={canSave}>
      <div className="field-bar">
        <TextField
          {...form.field('name')}
          className="wide"
          label={t('trades.projects.milestone_name')}
          maxLength={200}
        />
        <DateField {...form.field('due_on')} label={t('trades.projects.due_on')} />
        <SaveButton form={form} disabled={!canSave}>
          {t('trades.projects.add_milestone')}
        </SaveButton>
      </div>
    </Form>
  );
}
