/*
 * Shows tiles for cheques, gym, customer pipeline and projects from a single query without
 * parameters. A tile needs both its widget in the set and its section in the answer; otherwise a
 * falsy value takes its place in the list.
 */
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { DASHBOARD_QUERY, useDashboardLive, type Widgets } from './hooks.ts';
import { Tiles } from './parts.tsx';

export function ModulePanels({ widgets }: { widgets: Widgets }) {
  const { t } = useT();
  const { data, revalidate } = useQuery('dashboard.panels', undefined, DASHBOARD_QUERY);
  // Runs even when none of the widgets below is switched on, as does the query.
  useDashboardLive(revalidate);
  // Holds the section itself when it can be shown, else false or undefined, so one check both
  // hides the tile and narrows the type. This one feeds two tiles.
  const cheques = widgets.has('cheques_open') && data?.cheques;
  const gym = widgets.has('gym_today') && data?.gym;
  const crm = widgets.has('crm_pipeline') && data?.crm;
  const projects = widgets.has('projects_active') && data?.projects;
  // Treats 0 and undefined alike: 3 gives "warn", the other two give no tone. The gym tile still
  // tells them apart, writing its renewals line for 0 but not for undefined.
  const warnAt = (count?: number) => (count ? 'warn' : undefined);
  return (
    <Tiles
      tiles={[
        cheques && {
          label: t('dashboard.panels.cheques_in_hand'),
          value: money(cheques.in_hand),
          foot: t('dashboard.panels.cheques_due', { count: cheques.due_soon }),
          tone: cheques.bounced_30d > 0 ? 'bad' : undefined,
          to: '/cheques',
        },
        cheques && {
          label: t('dashboard.panels.cheques_unpresented'),
          value: money(cheques.unpresented),
          to: '/cheques',
        },
        gym && {
          label: t('dashboard.panels.gym_in_today'),
          value: gym.visits_today,
          foot:
            gym.renewals_due !== undefined && t('dashboard.panels.gym_renewals', { count: gym.renewals_due }),
          tone: warnAt(gym.renewals_due),
          to: '/gym',
        },
        crm && {
          label: t('dashboard.panels.crm_open'),
          value: money(crm.open_value),
          foot: t('dashboard.panels.crm_overdue', { count: crm.overdue_followups }),
          tone: warnAt(crm.overdue_followups),
          to: '/crm',
        },
        projects && {
          label: t('dashboard.panels.projects_active'),
          value: projects.active,
          foot: t('dashboard.panels.projects_overdue', { count: projects.overdue }),
          tone: warnAt(projects.overdue),
          to: '/projects',
        },
      ]}
    />
  );
}
