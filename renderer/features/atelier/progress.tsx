/*
 * Shows how an order stands: a badge for its delivery risk, and an ordered list of stages with the
 * reached one marked. Both work from their props alone, and the words come from the reader's
 * language.
 */
import type { DeliveryRisk } from '../../../shared/fashion/orders.ts';
import type { FashionStage } from '../../../shared/fashion/stages.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';
import { stageWord } from './words.ts';
import './stageTrack.css';

/** Nothing for an order that is on time. */
export function RiskTag({ risk }: { risk: DeliveryRisk }) {
  const { t } = useT();
  if (risk === 'on_time') return null;
  return <Badge tone={risk === 'late' ? 'bad' : 'warn'}>{t(`fashion.risk.${risk}`)}</Badge>;
}

export function StageTrack({ stages, current }: { stages: readonly FashionStage[]; current: string }) {
  const translator = useT();
  // The stages before this index count as done. A code that is not in the list gives -1, so no
  // stage is marked as done or current.
  const reached = stages.findIndex(({ code }) => code === current);
  return (
    <ol className="stage-track" aria-label={translator.t('fashion.stages')}>
      {stages.map(({ code, label }, index) => (
        <li
          key={code}
          data-done={index < reached ? '' : undefined}
          aria-current={index === reached ? 'step' : undefined}
        >
          {stageWord(translator, code, label)}
        </li>
      ))}
    </ol>
  );
}
