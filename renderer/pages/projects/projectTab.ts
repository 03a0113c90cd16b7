import type { ProjectDetail } from '../../../main/services/projects/records.ts';
import { dateLocale } from '../../core/formatting.ts';

/** What the drawer gives each of its tabs. */
export type ProjectTabProps = {
  project: ProjectDetail;
  /** Shows the project as a change answered it. */
  show: (project: ProjectDetail) => void;
  /** Sends a change and shows its answer; a refusal becomes a toast. */
  act: (change: () => Promise<ProjectDetail>) => Promise<unknown>;
};

/** "2h 5m", "3h", "0h 45m". */
export function hours(minutes: number): string {
  const format = new Intl.DurationFormat(dateLocale(), { style: 'narrow', hoursDisplay: 'always' });
  return format.format({ hours: Math.floor(minutes / 60), minutes: minutes % 60 });
}
