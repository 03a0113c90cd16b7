/*
 * Draws the panel beside the wizard: the numbered steps, with a tick on those already passed, and
 * a sign that shows the business as answered so far. It keeps no state and follows the page's
 * `place` and `answers`.
 */
import { Check } from 'lucide-react';
import type { CSSProperties } from 'react';

import { businessTypeName } from '../../../shared/business/labels.ts';
import { useT } from '../../core/language.ts';
import { Icon, ZorvalineLogo } from '../../kit/index.ts';
import { BRAND } from '../../kit/pictures/brand.ts';
import { Motif } from '../../theme/Motif.tsx';
import type { Answers, Step } from './answers.ts';

/**
 * The cast is needed because React's style type does not know custom properties.
 */
const COLOURS = { '--brand-ink': BRAND.ink, '--brand-mint': BRAND.mint } as CSSProperties;

/** How far the set-up is, beside the business as it takes shape. */
export function ProgressPanel({ steps, place, answers }: { steps: Step[]; place: number; answers: Answers }) {
  const translator = useT();
  const { t } = translator;
  // The answers start with a type already filled in. Until the type step is reached, at index 2,
  // the sign leaves it out, so that it does not pass for the person's choice.
  const typeKnown = place >= steps.indexOf('type');
  return (
    <aside className="setup-panel" style={COLOURS}>
      <ZorvalineLogo size={32} reverse />
      <ol>
        {steps.map((step, at) => (
          <li key={step} aria-current={at === place ? 'step' : undefined} data-done={at < place || undefined}>
            <span className="setup-number">{at < place ? <Icon icon={Check} size={14} /> : at + 1}</span>
            {t(`onboarding.step.${step}`)}
          </li>
        ))}
      </ol>
      <div className="setup-sign">
        <Motif type={typeKnown ? answers.business_type : null} />
        <strong>{answers.business_name}</strong>
        {typeKnown && <small>{businessTypeName(translator, answers.business_type)}</small>}
      </div>
    </aside>
  );
}
