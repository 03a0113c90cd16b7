/*
 * Opens one project in a drawer, with a header for its status, editing and archiving above a set
 * of tabs. The `projects.get` query is the single copy of the project: the header and tabs read
 * from it and write back to it. They do so through `show`, which replaces the query's data, or
 * `act`, which runs a change and shows its answer. Permissions decide which tabs are offered and
 * whether the header can be edited.
 */
import { Archive, Pencil } from 'lucide-react';
import { useState } from 'react';
import { PROJECT_STATUSES } from '../../../shared/projects/projects.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Drawer,
  Loaded,
  Row,
  Segmented,
  Select,
  Stack,
  useAttempt,
  useConfirm,
} from '../../kit/index.ts';
import { Milestones } from './Milestones.tsx';
import { Money } from './Money.tsx';
import { ProjectEditor } from './ProjectEditor.tsx';
import { ProjectStatusBadge } from './ProjectStatusBadge.tsx';
import type { ProjectTabProps } from './projectTab.ts';
import { TaskBoard } from './TaskBoard.tsx';
import { Time } from './Time.tsx';

/**
 * The keys serve as tab names, as the last part of their translation keys and, through `TabKey`,
 * as the type of the selected tab. Each component must accept `ProjectTabProps`, because the
 * drawer renders whichever is chosen with the same props.
 */
const TABS = { board: TaskBoard, milestones: Milestones, time: Time, money: Money };
type TabKey = keyof typeof TABS;

export function ProjectDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  // Either permission is enough for the time tab, whereas money asks for the budget permission
  // alone.
  const seesTime = useApp((app) => app.can('project.log_time') || app.can('project.manage'));
  const seesMoney = useApp((app) => app.can('project.manage_budget'));
  const detail = useQuery('projects.get', { id });
  // The board is offered without a permission check, so the starting tab is in the list for
  // everyone.
  const [tab, setTab] = useState<TabKey>('board');
  // A missing permission leaves `false` in the array, which the filter removes. `as const` keeps
  // the names as literals, so they still fit `TabKey`.
  const tabs = (['board', 'milestones', seesTime && 'time', seesMoney && 'money'] as const).filter(
    (key) => key !== false,
  );
  // The capital letter matters: JSX treats a lowercase tag as an HTML element, not as a component
  // held in a variable.
  const Tab = TABS[tab];
  const show = detail.setData;
  // A change must resolve to the whole project, since its answer takes the place of the query's
  // data. `show` runs only on success, so after a refused call the drawer keeps what it had.
  const act: ProjectTabProps['act'] = (change) =>
    attempt(() => change().then(show), { failed: t('common.state.did_not_work') });

  return (
    <Drawer title={detail.data?.name ?? ''} width="min(1100px, 96vw)" onClose={onClose}>
      <Loaded query={detail}>
        {(project) => (
          <Stack>
            <Header {...{ project, show, act }} onArchived={onClose} />
            <Row>
              <Segmented
                aria-label={project.name}
                value={tab}
                onChange={setTab}
                options={tabs.map((value) => ({ value, label: t(`trades.projects.tab.${value}`) }))}
              />
            </Row>
            <Tab {...{ project, show, act }} />
            <RecordStamp record={project} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

/**
 * Without the manage permission the status is a plain badge and the edit and archive buttons are
 * absent.
 */
function Header({ project, show, act, onArchived }: ProjectTabProps & { onArchived: () => void }) {
  const { t } = useT();
  const confirm = useConfirm();
  // A separate attempt from the one behind `act`, so that `busy` puts only the archive button into
  // its loading state and not for a status change.
  const { attempt, busy } = useAttempt();
  const mayManage = useApp((app) => app.can('project.manage'));
  const [editing, setEditing] = useState(false);
  const { id, name, starts_on, due_on, description } = project;

  async function archive() {
    const sure = await confirm({
      title: t('trades.projects.archive_title', { name }),
      message: t('trades.projects.archive_message'),
      confirmLabel: t('trades.projects.archive'),
    });
    // Declining the question ends here, before anything is sent.
    if (!sure) return;
    // Archiving does not go through `act`, because its answer is not shown: the drawer closes
    // instead. `onArchived` comes after the awaited call, so a failure leaves the drawer open.
    const archived = async () => {
      await call('projects.archive', { id });
      onArchived();
    };
    await attempt(archived, { failed: t('common.state.did_not_work') });
  }

  return (
    <>
      <Row className="project-header">
        <p className="muted">{dotted(project.project_no, project.customer_name, project.manager_name)}</p>
        {mayManage ? (
          <>
            <div>
              <Select
                aria-label={t('trades.projects.status_label')}
                value={project.status}
                onChange={({ target }) =>
                  act(() => call('projects.setStatus', { id: project.id, status: target.value }))
                }
              >
                {PROJECT_STATUSES.map((status) => (
                  <option key={status} value={status}>
                    {t(`trades.projects.status.${status}`)}
                  </option>
                ))}
              </Select>
            </div>
            <Button icon={Pencil} onClick={() => setEditing(true)}>
              {t('trades.projects.edit')}
            </Button>
            <Button icon={Archive} loading={busy} onClick={archive}>
              {t('trades.projects.archive')}
            </Button>
          </>
        ) : (
          <ProjectStatusBadge status={project.status} />
        )}
        {editing && <ProjectEditor project={project} onSaved={show} onClose={() => setEditing(false)} />}
      </Row>
      {(starts_on || due_on) && (
        <p className="muted">
          {dotted(
            starts_on && t('trades.projects.starts', { date: date(starts_on) }),
            due_on && t('trades.projects.due', { date: date(due_on) }),
          )}
        </p>
      )}
      {description && <p className="project-description">{description}</p>}
    </>
  );
}
