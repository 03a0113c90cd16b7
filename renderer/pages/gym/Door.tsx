/*
 * Runs the check-in desk: picking a member sends a check-in, and the answer is shown beside the
 * list of today's visits. `Door` keeps the last answer in `last`, which decides what appears below
 * the search field. After a refusal, a user who may manage memberships gets a form to let the
 * member in with a reason, and others get a notice to ask a manager. An override replaces the last
 * answer, and undoing a visit clears it.
 */
import { DoorOpen, UserX } from 'lucide-react';
import { useRef, useState } from 'react';
import type { DoorResult } from '../../../main/services/gym/records.ts';
import { useApp } from '../../core/app.ts';
import { call, useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, number, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import {
  Card,
  Columns,
  Form,
  Icon,
  Notice,
  Row,
  SaveButton,
  Stack,
  TextField,
  TitledCard,
  useAttempt,
  useForm,
} from '../../kit/index.ts';
import { StandingTag } from './labels.tsx';
import { MemberPicker } from './MemberPicker.tsx';
import { VisitOutcome } from './VisitOutcome.tsx';
import { WaitingForPayment } from './WaitingForPayment.tsx';

export function Door() {
  const { t } = useT();
  const strict = useApp((app) => app.moduleOn('gym_pro'));
  const mayOverride = useApp((app) => app.can('gym.manage_memberships'));
  const { attempt } = useAttempt();
  const once = useOnce();
  const [last, setLast] = useState<DoorResult | null>(null);

  // Points at the search field, so that `answered` can bring the cursor back for the next member.
  const picker = useRef<HTMLInputElement>(null);

  // Called after an override and after an undo, when the focus has moved away from the search
  // field. Null removes the result, so that an undone visit doesn't stay on screen.
  function answered(result: DoorResult | null) {
    setLast(result);
    picker.current?.focus();
  }

  // A refusal is an ordinary answer with `admitted` false and doesn't raise the failure message.
  // If the call itself fails, `setLast` isn't reached and the former result stays.
  const checkIn = (customer_id: number) =>
    attempt(async () => setLast(await once('gym.checkIn', { customer_id })), {
      failed: t('trades.gym.check_in_failed'),
    });

  return (
    <Columns least={380} className="gym-top">
      <Card>
        <Stack>
          <Stack gap="xs">
            <MemberPicker
              ref={picker}
              placeholder={t('trades.gym.door_search')}
              onPick={({ customer_id }) => checkIn(customer_id)}
            />
            <p className="gym-note">{t(strict ? 'trades.gym.door_strict' : 'trades.gym.door_lenient')}</p>
          </Stack>
          <div role="status">{last && <Result {...last} />}</div>
          {last?.admitted === false && mayOverride && last.member.pending && (
            <WaitingForPayment membership={last.member.pending} />
          )}
          {last?.admitted === false &&
            (mayOverride ? (
              <Override key={last.checkin.id} customerId={last.member.customer_id} onAnswer={answered} />
            ) : (
              <Notice tone="warn">{t('trades.gym.ask_manager')}</Notice>
            ))}
        </Stack>
      </Card>
      <Today onUndone={() => answered(null)} />
    </Columns>
  );
}

/**
 * Visits left never go below zero: a limit of 10 with 12 used shows 0.
 */
function Result({ checkin: { outcome }, member: { name, current, standing }, admitted }: DoorResult) {
  const { t } = useT();
  // True when the membership starts after today; one that starts today has begun. In that case the
  // standing tag is hidden, the start date replaces the end date, and the outcome 'warned' reads
  // as being let in early.
  const notBegun = current !== null && current.starts_on > today();
  return (
    <div className="gym-result" data-outcome={outcome}>
      <Icon icon={admitted ? DoorOpen : UserX} size={40} />
      <Stack gap="xs">
        <Row>
          <h2>{name}</h2>
          {!notBegun && <StandingTag standing={standing} />}
        </Row>
        <strong>
          {t(notBegun && outcome === 'warned' ? 'trades.gym.let_in_early' : `trades.gym.outcome.${outcome}`)}
        </strong>
        <span>
          {current
            ? t(notBegun ? 'trades.gym.from' : 'trades.gym.until', {
                plan: current.plan_name,
                date: date(notBegun ? current.starts_on : current.ends_on),
              })
            : t('trades.gym.no_membership')}
        </span>
        {current?.visit_limit && (
          <span>
            {t('trades.gym.visits_left', { left: Math.max(0, current.visit_limit - current.visits_used) })}
          </span>
        )}
      </Stack>
    </div>
  );
}

/**
 * Lets a refused member in with a written reason. `Door` keys it by the check-in's id, so each
 * refusal mounts a fresh form and a reason typed for one member can't carry over to the next.
 */
function Override({ customerId, onAnswer }: { customerId: number; onAnswer: (result: DoorResult) => void }) {
  const { t } = useT();
  const form = useForm({
    initial: { reason: '' },
    untracked: ['reason'],
    // Uses the same channel as an ordinary check-in; the added reason is what makes it an
    // override. The answer goes to `onAnswer` and takes the place of the refusal.
    save: ({ reason }) => call('gym.checkIn', { customer_id: customerId, override_reason: reason }),
    failed: t('trades.gym.check_in_failed'),
    onSaved: onAnswer,
  });
  // A reason of nothing but spaces doesn't count. Both the form and its button check this, so
  // neither way of submitting gets past it.
  const hasReason = form.values.reason.trim() !== '';
  return (
    <Form form={form} canSave={hasReason}>
      <TextField
        {...form.field('reason')}
        data-scan-input="false"
        maxLength={500}
        label={t('trades.gym.override_reason')}
      />
      <Row>
        <SaveButton form={form} variant="danger" disabled={!hasReason}>
          {t('trades.gym.let_in')}
        </SaveButton>
      </Row>
    </Form>
  );
}

/** A busy day has more visits than are worth drawing, but the heading counts them all. */
const VISITS_COUNTED = 5000;
const VISITS_SHOWN = 200;

function Today({ onUndone }: { onUndone: () => void }) {
  const { t } = useT();
  const [day] = useDatedState(today);
  const visits = useQuery('gym.checkins', { date: day, limit: VISITS_COUNTED }).data ?? [];
  // Counts over the whole answer and not just the rows drawn, and leaves out refusals, which the
  // list does show. With 250 visits of which 10 were refused, the heading says 240 and the list
  // draws the first 200.
  const count = number(visits.filter(({ outcome }) => outcome !== 'refused').length);
  return (
    <TitledCard title={t('trades.gym.today', { count })}>
      {visits.length === 0 ? (
        <p className="gym-note">{t('trades.gym.nobody_yet')}</p>
      ) : (
        <ul className="gym-lines">
          {visits.slice(0, VISITS_SHOWN).map((visit) => (
            <li key={visit.id}>
              <span className="gym-note num">{time(visit.checked_in_at)}</span>
              <span className="gym-main">{visit.customer_name}</span>
              <VisitOutcome visit={visit} onUndone={onUndone} />
            </li>
          ))}
        </ul>
      )}
    </TitledCard>
  );
}
