/*
 * Shows a customer's points, tier, progress to the next tier and latest point entries, and lets
 * staff with the right add or take points. The card works from the balance on the customer row it
 * is given and reads the history by a query of its own. The adjust dialog is mounted only while it
 * is open, so each opening starts with empty fields. The tier tag is also used by the customer
 * list.
 */
import { useState } from 'react';
import type { CustomerRow } from '../../../main/services/customers/records.ts';
import { nextTier, tierFor } from '../../../shared/customers/loyalty.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { dateTime, titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import {
  Button,
  FormDialog,
  NumberField,
  ProgressBar,
  Row,
  Section,
  Stack,
  Tag,
  TextField,
  useForm,
} from '../../kit/index.ts';

/**
 * Needs a tone for each tier that tierFor can return, since the tag looks its tone up here without
 * a fallback.
 */
const TIER_TONE = { standard: 'neutral', silver: 'info', gold: 'warn', platinum: 'accent' } as const;
/**
 * Limits what is drawn, not what is fetched: the query returns its history and the card cuts it to
 * the first six entries in the order received.
 */
const ENTRIES_SHOWN = 6;

/** The screens show the tier of the current points. Promotions use the stored tier, which follows lifetime points. */
export function TierTag({ points }: { points: number }) {
  const { t } = useT();
  const tier = tierFor(points);
  return <Tag tone={TIER_TONE[tier]}>{t(`customers.loyalty.tier.${tier}`)}</Tag>;
}

export function LoyaltyCard({ customer }: { customer: CustomerRow }) {
  const { t, tk, number } = useT();
  // The walk-in customer's points can't be adjusted here, whatever rights the user has.
  const mayAdjust = useApp((app) => app.can('loyalty.manage')) && !customer.is_walk_in;
  const history = useQuery('customers.loyalty', { id: customer.id }).data ?? [];
  const [adjusting, setAdjusting] = useState(false);
  const points = customer.loyalty_points;
  // Empty once there is no higher tier. The goal is then empty as well, and the card shows the top
  // tier text in place of the progress bar.
  const next = nextTier(points);
  const goal =
    next &&
    t('customers.loyalty.more_for_tier', {
      points: number(next.missing),
      tier: t(`customers.loyalty.tier.${next.tier}`),
    });

  return (
    <Section
      title={
        <>
          {t('customers.loyalty.points_total', { count: points, points: number(points) })}{' '}
          <TierTag points={points} />
        </>
      }
      action={
        mayAdjust && (
          <Button size="sm" onClick={() => setAdjusting(true)}>
            {t('customers.loyalty.adjust')}
          </Button>
        )
      }
    >
      {next && goal ? (
        <Stack gap="xs">
          <Row className="muted">
            {goal}
            <span className="push num">{number(Math.round(next.percent))}%</span>
          </Row>
          <ProgressBar value={next.percent} label={goal} />
        </Stack>
      ) : (
        <p className="muted">{t('customers.loyalty.top_tier')}</p>
      )}
      {history.length > 0 && (
        <ul className="record-lines">
          {history.slice(0, ENTRIES_SHOWN).map((entry) => (
            <li key={entry.id}>
              <div>
                {tk(`customers.loyalty.kind.${entry.kind}`, undefined, titleCase(entry.kind))}
                <small>
                  {[dateTime(entry.created_at), entry.note && storedText(entry.note)]
                    .filter(Boolean)
                    .join(' · ')}
                </small>
              </div>
              <bdi dir="ltr" className="num" data-tone={entry.points < 0 ? 'bad' : 'ok'}>
                {entry.points > 0 && '+'}
                {number(entry.points)}
              </bdi>
            </li>
          ))}
        </ul>
      )}
      {adjusting && <AdjustPointsDialog customer={customer} onClose={() => setAdjusting(false)} />}
    </Section>
  );
}

/**
 * Turns typed text into whole points, cutting towards zero: 12.9 gives 12 and -3.7 gives -3. Text
 * that can't be read counts as 0, which keeps the save button off.
 */
const wholePoints = (text: string) => Math.trunc(readNumber(text) ?? 0);

function AdjustPointsDialog({ customer, onClose }: { customer: CustomerRow; onClose: () => void }) {
  const { t, number } = useT();
  const once = useOnce();
  const form = useForm({
    initial: { points: '', note: '' },
    bookedSoFar: customer.loyalty_points,
    // Sends the change, not the new balance, together with the balance the dialog was showing. The
    // points go through the same rounding as the preview, so what is booked is what the user saw.
    save: ({ points, note }) =>
      once('customers.adjustPoints', {
        customer_id: customer.id,
        points: wholePoints(points),
        note: note.trim(),
        booked_so_far: customer.loyalty_points,
      }),
    done: t('customers.loyalty.adjusted'),
    failed: t('customers.loyalty.adjust_failed'),
    onClose,
  });
  const change = wholePoints(form.values.points);
  // With 40 points, a change of -50 gives -10: saving is off, the text switches to its negative
  // wording and the figure passed to it is held at 0. A change of -40 gives 0 and is allowed.
  // Saving also needs a change other than 0 and a note of at least three characters after
  // trimming.
  const after = customer.loyalty_points + change;

  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('customers.loyalty.adjust_title')}
      description={customer.name}
      canSave={change !== 0 && after >= 0 && form.values.note.trim().length >= 3}
    >
      <NumberField
        {...form.field('points')}
        required
        autoFocus
        label={t('customers.loyalty.points')}
        hint={t('customers.loyalty.points_hint')}
        placeholder={t('customers.loyalty.points_placeholder')}
      />
      <TextField
        {...form.field('note')}
        required
        maxLength={500}
        label={t('customers.loyalty.reason')}
        placeholder={t('customers.loyalty.reason_placeholder')}
      />
      <p className="muted" role="status">
        {t(after < 0 ? 'customers.loyalty.balance_change_negative' : 'customers.loyalty.balance_change', {
          now: number(customer.loyalty_points),
          after: number(Math.max(after, 0)),
        })}
      </p>
    </FormDialog>
  );
}
