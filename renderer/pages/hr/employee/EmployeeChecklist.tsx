/*
 * Shows a person's checklist by phase, with the number of finished tasks in each heading. The
 * ticks come from the query's rows and no copy is kept here, so a box follows the stored state.
 * Holders of hr.manage can tick tasks and add new ones to the onboarding phase, while others see
 * the boxes disabled.
 */
import { CHECKLIST_PHASES } from '../../../../shared/hr/people.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { useStartingLists } from '../../../features/settings/index.ts';
import { Checkbox, Loaded, Section, Stack, TextField, useAttempt, useForm } from '../../../kit/index.ts';
import { AddRow } from '../AddRow.tsx';

export function EmployeeChecklist({ userId }: { userId: number }) {
  const { t } = useT();
  const { said } = useStartingLists();
  const mayManage = useApp((app) => app.can('hr.manage'));
  const query = useQuery('hr.checklist', { user_id: userId });
  const { attempt } = useAttempt();
  // Sends the wanted state and not a toggle, so repeating the call with the same value asks for
  // the same result.
  const tick = (id: number, done: boolean) =>
    attempt(() => call('hr.tickChecklist', { id, done }), { failed: t('common.state.did_not_work') });

  return (
    <Loaded query={query}>
      {(all) => (
        <div>
          {CHECKLIST_PHASES.map((phase) => {
            const items = all.filter((item) => item.phase === phase);
            // An empty offboarding list is left out, as it concerns nobody who is staying. An
            // empty onboarding section remains, because the row for adding a task stands in it.
            if (phase === 'offboarding' && items.length === 0) return null;
            // With five tasks of which three have a done_at, the heading ends in 3/5. An empty
            // phase shows 0/0, which is harmless as nothing is divided.
            const progress = `${number(items.filter((item) => item.done_at).length)}/${number(items.length)}`;
            return (
              <Section key={phase} title={dotted(t(`hr.checklist.${phase}`), progress)}>
                <Stack gap="xs">
                  {items.map(({ id, task, done_at, done_by_name }) => (
                    <Checkbox
                      key={id}
                      label={<span className={done_at ? 'hr-task-done' : undefined}>{said(task)}</span>}
                      hint={done_by_name}
                      checked={done_at !== null}
                      disabled={!mayManage}
                      onChange={(done) => tick(id, done)}
                    />
                  ))}
                </Stack>
                {mayManage && phase === 'onboarding' && <AddTask userId={userId} />}
              </Section>
            );
          })}
        </div>
      )}
    </Loaded>
  );
}

/**
 * Keeps its own small form, so a half-typed task is independent of the ticks above it.
 */
function AddTask({ userId }: { userId: number }) {
  const { t } = useT();
  const form = useForm({
    initial: { task: '' },
    save: ({ task }) => call('hr.addChecklistItem', { user_id: userId, phase: 'onboarding', task }),
    failed: t('common.state.did_not_work'),
    // Empties the field after a successful save, ready for the next task. After a failure the text
    // stays, so it can be sent again.
    onSaved: (): void => form.reset(),
  });
  // Spaces alone don't count as a task, so the row can't be saved with them.
  const typed = form.values.task.trim() !== '';
  return (
    <AddRow form={form} canSave={typed}>
      <TextField
        {...form.field('task')}
        aria-label={t('hr.checklist.add_task')}
        placeholder={t('hr.checklist.add_task')}
        maxLength={200}
      />
    </AddRow>
  );
}
