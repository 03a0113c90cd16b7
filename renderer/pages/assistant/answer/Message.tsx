/*
 * Draws one message of the thread. A question is plain text; an answer is put together from its
 * steps, prose, charts and proposals, followed by whatever its status calls for: a waiting line,
 * an error with a retry button, a note that it was stopped, or a copy button. The parts appear as
 * they arrive, so an answer that is still streaming uses the same layout as a finished one.
 */
import { Check, LoaderCircle, Lock, TriangleAlert } from 'lucide-react';

import type { AiMessage, AnswerStep } from '../../../../main/services/assistant/records.ts';
import { useT } from '../../../core/language.ts';
import { Button, CopyButton, Icon, Notice, Row } from '../../../kit/index.ts';
import { ProposalCard } from '../ProposalCard.tsx';
import { AiChart } from './AiChart.tsx';
import { Prose } from './Prose.tsx';
import './answer.css';

export function Message({ message, onRetry }: { message: AiMessage; onRetry: () => void }) {
  const { t, has, tk } = useT();
  // `proposals` can be absent from a message, and the default spares the checks below from testing
  // for that.
  const { role, content, status, steps, charts, proposals = [] } = message;
  if (role === 'user') {
    return (
      <p className="ai-asked" dir="auto">
        {content}
      </p>
    );
  }

  const streaming = status === 'streaming';
  // A finished answer with no text, chart or proposal would leave an empty space, so it is treated
  // like an error and offers a retry. Steps alone do not count as an answer.
  const blank = status === 'done' && !content && charts.length === 0 && proposals.length === 0;
  // Without a code this is the key of the general failure. A code that has no translation falls
  // back to the message's own text, and to the general one if that is empty.
  const errorKey = `ai.error.${message.error_code ?? 'failed'}`;
  return (
    <article className="ai-answer" aria-busy={streaming}>
      {steps.length > 0 && (
        <ul className="ai-steps" aria-label={t('ai.steps')}>
          {steps.map((step, place) => (
            <Step key={place} {...step} />
          ))}
        </ul>
      )}
      {content && <Prose text={content} streaming={streaming} />}
      {!content && streaming && (
        <p className="ai-note">
          <Icon icon={LoaderCircle} className="spin" />
          {t('ai.thinking')}
        </p>
      )}
      {charts.map((chart, place) => (
        <AiChart key={place} chart={chart} />
      ))}
      {proposals.map((card) => (
        <ProposalCard key={card.id} card={card} />
      ))}
      {(status === 'error' || blank) && (
        <Notice
          tone="bad"
          icon={TriangleAlert}
          action={
            <Button size="sm" onClick={onRetry}>
              {t('ai.retry')}
            </Button>
          }
        >
          <strong>{has(errorKey) ? tk(errorKey) : message.error_message || t('ai.error.failed')}</strong>
        </Notice>
      )}
      {status === 'stopped' && <p className="ai-note">{t('ai.stopped')}</p>}
      {status === 'done' && content && (
        <Row>
          <CopyButton variant="subtle" text={content} label={t('ai.copy')} />
          <span className="ai-note">{t('ai.check_figures')}</span>
        </Row>
      )}
    </article>
  );
}

/**
 * Needs an entry for every status of a step, since it is read without a fallback.
 */
const STEP_SIGNS = { running: LoaderCircle, done: Check, refused: Lock, error: TriangleAlert };
/**
 * `done` is missing because a finished step shows its own label instead.
 */
const STEP_TEXTS = {
  running: 'ai.step.running',
  refused: 'ai.step.refused',
  error: 'ai.step.failed',
} as const;

/**
 * Until a step is done, and also when it is refused or fails, a general text stands in place of
 * its label.
 */
function Step({ status, label }: AnswerStep) {
  const { t } = useT();
  return (
    <li className="ai-note" data-status={status}>
      <Icon icon={STEP_SIGNS[status]} size={14} className={status === 'running' ? 'spin' : undefined} />
      <bdi>{status === 'done' ? label : t(STEP_TEXTS[status])}</bdi>
    </li>
  );
}
