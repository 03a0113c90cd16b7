/*
 * Draws an approval request as a list of its levels, under a badge for the status of the whole.
 * Each level is matched with the step that decided it, if there is one. That step supplies the
 * icon and the sentence; without it, both follow from the request's status and its current level.
 */
import { Check, Circle, Clock, X } from 'lucide-react';
import type { ApprovalRequest, ApprovalStep } from '../../../main/services/approvals/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge, Icon, Row, Tag } from '../../kit/index.ts';
import { approvalAmount } from './approvalAmount.ts';
import './approvals.css';

/**
 * The badge's colours go by the status of the request, while the icons below go by the state of a
 * single level.
 */
const TONES = { pending: 'info', approved: 'ok', rejected: 'bad', cancelled: 'neutral' } as const;
const ICONS = { approved: Check, rejected: X, waiting: Clock, open: Circle };

/** One approval request, level by level. */
export function ApprovalSteps({ request }: { request: ApprovalRequest }) {
  const translator = useT();
  const { t } = translator;
  const { levels, steps, status, current_level } = request;

  // The name can be missing from a step, and a general word then stands in for it.
  function decided({ decision, user_name, created_at, note }: ApprovalStep): string {
    const told = { decision, name: user_name ?? t('staff.trail.someone'), when: dateTime(created_at) };
    return note ? t('staff.trail.step_note', { ...told, note }) : t('staff.trail.step', told);
  }

  // The order of these checks matters: a closed request needs no further level, whatever its
  // number, and only the current level of a pending one can be waiting for somebody.
  function undecided(level: number): string {
    if (status !== 'pending') return t('staff.trail.not_needed');
    if (level !== current_level) return t('staff.trail.not_reached');
    // The reason why this user can't decide is put into the current language; without one, the
    // level is simply waiting.
    if (!request.can_decide)
      return request.blocked_reason ? sayAgain(translator, request.blocked_reason) : t('staff.trail.waiting');
    return t(level === levels.length ? 'staff.trail.waiting_you_final' : 'staff.trail.waiting_you');
  }

  return (
    <section className="approval-steps" aria-label={t('staff.trail.approval')}>
      <Row>
        <Badge tone={TONES[status]}>{t(`staff.trail.status.${status}`)}</Badge>
        {request.amount !== undefined && (
          <span className="muted">
            {t('staff.trail.levels_for', {
              count: levels.length,
              amount: approvalAmount(request.area, request.amount),
            })}
          </span>
        )}
      </Row>
      <ol>
        {levels.map(({ name }, index) => {
          // Levels count from 1, the array from 0.
          const level = index + 1;
          const step = steps.find(({ level_no }) => level_no === level);
          // With three levels, the first approved and the second current, the states are approved,
          // waiting and open. Once a request is no longer pending, its undecided levels are all
          // open.
          const state =
            step?.decision ?? (status === 'pending' && level === current_level ? 'waiting' : 'open');
          return (
            <li key={level} data-state={state}>
              <Icon icon={ICONS[state]} size={18} />
              <div>
                <strong>{t('staff.trail.level_name', { level, name })}</strong>{' '}
                {level === levels.length && <Tag>{t('staff.approvals.final')}</Tag>}
                <p>{step ? decided(step) : undecided(level)}</p>
              </div>
            </li>
          );
        })}
      </ol>
    </section>
  );
}
