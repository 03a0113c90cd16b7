import type { StatusTone } from '../../../shared/statuses.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';
import './stages.css';

const TONES = new Map<string, StatusTone>([
  ['pickup_scheduled', 'warn'],
  ['awaiting_approval', 'warn'],
  ['ready', 'ok'],
  ['collected', 'neutral'],
  ['delivered', 'neutral'],
  ['cancelled', 'bad'],
]);

/** Unlike in `StatusBadge`, "received" is only the beginning here, and nothing but work that is ready is green. */
export function StageBadge({ status, children }: { status: string; children: string }) {
  return <Badge tone={TONES.get(status) ?? 'info'}>{children}</Badge>;
}

type RouteProps<Status> = { route: readonly Status[]; status: Status; stageName: (status: Status) => string };

/** Every stage that the work goes through, and how far it has come. */
export function StageRoute<Status extends string>({ route, status, stageName }: RouteProps<Status>) {
  const { t } = useT();
  const here = route.indexOf(status);
  return (
    <ol className="stage-route" aria-label={t('trades.stages')}>
      {route.map((stage, place) => (
        <li
          key={stage}
          aria-current={place === here ? 'step' : undefined}
          data-passed={place < here ? '' : undefined}
        >
          <span>{stageName(stage)}</span>
        </li>
      ))}
    </ol>
  );
}
