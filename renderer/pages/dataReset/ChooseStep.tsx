/*
 * Lets the user choose what a data reset covers, everything or selected groups, and asks for a
 * plan of it. The choice belongs to the parent: each click reports a complete new one through
 * onChange. Review fetches a preview for the chosen groups and hands its plan to onReview; nothing
 * is erased in this step. If an earlier reset is on record, it is mentioned at the top.
 */
import { ArrowRight, Cloud, ShieldCheck, TriangleAlert } from 'lucide-react';

import type { ResetOverview, ResetPlan } from '../../../main/services/dataReset/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Checkbox, Icon, Notice, Row, Tag, useAttempt } from '../../kit/index.ts';
import type { ResetOutcome } from './DoneStep.tsx';

const SCOPES = ['all', 'some'] as const;
/**
 * Only names the lines of the list of what is kept. It isn't sent with the preview, so editing it
 * changes the text and not the reset.
 */
const KEPT = ['business', 'people', 'money', 'equipment', 'walk_in'] as const;

/**
 * chosen is kept while the scope is 'all', so going back to 'some' brings the earlier ticks back.
 */
export type Choice = { scope: (typeof SCOPES)[number]; chosen: string[] };

type ChooseStepProps = {
  overview: ResetOverview;
  groupName: (key: string) => string;
  choice: Choice;
  onChange: (choice: Choice) => void;
  onReview: (plan: ResetPlan) => void;
  /** Shows how far the other devices are with the last reset. */
  onFollow: (outcome: ResetOutcome) => void;
};

export function ChooseStep({ overview, groupName, choice, onChange, onReview, onFollow }: ChooseStepProps) {
  const { t, tk } = useT();
  const { busy, error, attempt } = useAttempt();
  const { last } = overview;
  const { scope, chosen } = choice;
  // 'all' is spelled out as the key of each group in the overview, so the preview gets an explicit
  // list either way. With groups a, b and c and only b ticked, 'all' gives a, b, c and 'some'
  // gives b. The checkboxes read this list too, which is why they all appear ticked under 'all'.
  const groups = scope === 'all' ? overview.groups.map(({ key }) => key) : chosen;

  // Builds a new array and leaves the parent's untouched. The fieldset is disabled under 'all', so
  // the boxes shown ticked there can't alter chosen.
  const tick = (key: string, on: boolean) =>
    onChange({ scope, chosen: on ? [...chosen, key] : chosen.filter((other) => other !== key) });
  async function review() {
    const { plan } = await call('dataReset.preview', { groups });
    // The step moves on only when a plan came back. The button runs this through attempt, whose
    // busy and error drive the loading state and the notice above the button.
    if (plan) onReview(plan);
  }

  // The button for following other devices appears only when the last reset has cloud set, and it
  // passes a null status because it starts from the record alone. Review stays disabled while no
  // group is selected, which can happen under 'some'.
  return (
    <>
      <Notice tone="warn" icon={TriangleAlert}>
        {t('settings.data_reset.warning')}
      </Notice>
      {last && (
        <Row>
          <p className="settings-note">
            {t('settings.data_reset.last', { when: dateTime(last.at), count: last.rows })}
          </p>
          {last.cloud && (
            <Button type="button" size="sm" icon={Cloud} onClick={() => onFollow({ ...last, status: null })}>
              {t('settings.data_reset.last_devices')}
            </Button>
          )}
        </Row>
      )}
      <fieldset className="reset-choices">
        <legend>{t('settings.data_reset.scope_legend')}</legend>
        {SCOPES.map((option) => (
          <Checkbox
            key={option}
            type="radio"
            name="scope"
            label={t(`settings.data_reset.scope.${option}`)}
            hint={t(`settings.data_reset.scope.${option}_hint`)}
            checked={scope === option}
            onChange={() => onChange({ scope: option, chosen })}
          />
        ))}
      </fieldset>
      <fieldset className="reset-choices" disabled={scope === 'all'}>
        <legend>{t('settings.data_reset.groups_legend')}</legend>
        <ul className="reset-rows">
          {overview.groups.map(({ key, rows }) => (
            <li key={key}>
              <Checkbox
                label={groupName(key)}
                hint={tk(`settings.data_reset.hint.${key}`, undefined, '') || undefined}
                checked={groups.includes(key)}
                onChange={(on) => tick(key, on)}
              />
              <Tag tone={rows > 0 ? 'warn' : 'neutral'}>
                {t('settings.data_reset.records', { count: rows })}
              </Tag>
            </li>
          ))}
        </ul>
      </fieldset>
      <section className="reset-kept">
        <h3 className="reset-line">
          <Icon icon={ShieldCheck} size={18} />
          {t('settings.data_reset.kept_title')}
        </h3>
        <ul>
          {KEPT.map((item) => (
            <li key={item}>{t(`settings.data_reset.kept.${item}`)}</li>
          ))}
        </ul>
      </section>
      {error && <Notice tone="bad">{error}</Notice>}
      <Row className="reset-actions">
        <Button
          type="button"
          variant="primary"
          icon={ArrowRight}
          loading={busy}
          disabled={groups.length === 0}
          onClick={() => attempt(review)}
        >
          {t('settings.data_reset.review')}
        </Button>
      </Row>
    </>
  );
}
