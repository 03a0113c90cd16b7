/*
 * Shows a project's status as a coloured badge, with the tone looked up by status and the text
 * taken from the translations.
 */
import type { ProjectStatus } from '../../../shared/projects/projects.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

const TONES = {
  planning: 'neutral',
  active: 'info',
  on_hold: 'warn',
  completed: 'ok',
  cancelled: 'bad',
} as const;

export function ProjectStatusBadge({ status }: { status: ProjectStatus }) {
  const { t } = useT();
  return <Badge tone={TONES[status]}>{t(`trades.projects.status.${status}`)}</Badge>;
}
