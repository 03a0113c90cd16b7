/*
 * Lists the projects as cards, with filters, paging, a way to add one and a drawer for the one
 * that is open. The filter values go to the query, so filtering is left to the call, while paging
 * cuts the answered list here. Editor and drawer are driven by two pieces of state, and saving in
 * the editor sets the id that opens the drawer.
 */
import { FolderKanban, Plus } from 'lucide-react';
import { useState } from 'react';
import type { ProjectListRow } from '../../../main/services/projects/records.ts';
import { PROJECT_STATUSES } from '../../../shared/projects/projects.ts';
import { useApp } from '../../core/app.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  EmptyState,
  FilterBar,
  filter,
  Loaded,
  Pagination,
  ProgressBar,
  Stack,
  useFilters,
  useResetOnChange,
} from '../../kit/index.ts';
import { ProjectDrawer } from './ProjectDrawer.tsx';
import { ProjectEditor } from './ProjectEditor.tsx';
import { ProjectStatusBadge } from './ProjectStatusBadge.tsx';
import './projects.css';

/**
 * The slice, the page count and the pagination all use this one number. They have to agree, or
 * cards would be skipped or shown twice.
 */
const PAGE_SIZE = 60;

export default function ProjectsPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('project.manage'));
  const filters = useFilters({
    search: filter.search({ placeholder: t('trades.projects.search') }),
    status: filter.select({
      label: t('trades.projects.status_label'),
      all: t('trades.projects.all_statuses'),
      options: PROJECT_STATUSES.map((value) => ({ value, label: t(`trades.projects.status.${value}`) })),
    }),
  });
  // The answer is the whole filtered list, not one page of it.
  const projects = useQuery('projects.list', filters.values, { keepPrevious: true });
  const [wantedPage, setPage] = useState(1);
  // The values are compared as text, so an equal object built anew does not count as a change and
  // throw the reader back to page 1.
  useResetOnChange(JSON.stringify(filters.values), () => setPage(1));
  // 150 projects give 2.5, so 3 pages. An empty or still loading list gives 1, which keeps the
  // page number from falling to 0.
  const pages = Math.max(1, Math.ceil((projects.data?.length ?? 0) / PAGE_SIZE));
  // The list can shrink under the wanted page. With page 3 wanted and 50 projects left, page 1 is
  // shown instead of an empty slice.
  const page = Math.min(wantedPage, pages);
  const [adding, setAdding] = useState(false);
  const [openId, setOpenId] = useState<number | null>(null);
  const add = { label: t('trades.projects.new'), icon: Plus, primary: true, onClick: () => setAdding(true) };

  return (
    <Page
      title={t('trades.projects.title')}
      description={t('trades.projects.description')}
      actions={<Actions items={[mayManage && add]} />}
    >
      <Stack>
        <FilterBar filters={filters} />
        <Loaded query={projects}>
          {(all) =>
            all.length === 0 ? (
              <EmptyState
                icon={FolderKanban}
                title={t('trades.projects.empty_title')}
                message={t('trades.projects.empty_message')}
              />
            ) : (
              <>
                <ul className="project-cards">
                  {all.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map((project) => (
                    <li key={project.id}>
                      <ProjectCard project={project} onOpen={() => setOpenId(project.id)} />
                    </li>
                  ))}
                </ul>
                {all.length > PAGE_SIZE && (
                  <Pagination page={page} pageSize={PAGE_SIZE} total={all.length} onPage={setPage} />
                )}
              </>
            )
          }
        </Loaded>
      </Stack>
      {adding && <ProjectEditor onSaved={({ id }) => setOpenId(id)} onClose={() => setAdding(false)} />}
      {openId && <ProjectDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Page>
  );
}

/**
 * The whole card is one button. The progress text is used twice, as the label of the bar and in
 * the last line, where the due date joins it if there is one.
 */
function ProjectCard({ project, onOpen }: { project: ProjectListRow; onOpen: () => void }) {
  const { t } = useT();
  const { tasks_done: done, tasks_total: total, due_on } = project;
  const progress = t('trades.projects.progress', { done, total });
  return (
    <button type="button" className="card padded project-card" onClick={onOpen}>
      <strong>{project.name}</strong>
      <ProjectStatusBadge status={project.status} />
      <small>{dotted(project.project_no, project.customer_name)}</small>
      <ProgressBar value={done} max={total} label={progress} />
      <small>{dotted(progress, due_on && t('trades.projects.due', { date: date(due_on) }))}</small>
    </button>
  );
}
