import { Circle, CircleCheck } from 'lucide-react';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { DateField, Form, IconButton, RecordLines, SaveButton, TextField, useForm } from '../../kit/index.ts';
import type { ProjectTabProps } from './projectTab.ts';

export function Milestones(props: ProjectTabProps) {
  const { project, act } = props;
  const { t } = useT();
  const mayManage = useApp((app) => app.can('project.manage'));
  return (
    <>
      {mayManage && <AddMilestone {...props} />}
      <RecordLines items={project.milestones} empty={t('trades.projects.no_milestones')}>
        {({ id, name, due_on, completed_at }) => (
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
          </>
        )}
      </RecordLines>
    </>
  );
}

function AddMilestone({ project, show }: ProjectTabProps) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({ name: '', due_on: '' }),
    untracked: ['name', 'due_on'],
    save: (milestone) => call('projects.saveMilestone', { ...milestone, project_id: project.id }).then(show),
    failed: t('common.state.did_not_work'),
    onSaved: (): void => form.reset(),
  });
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
