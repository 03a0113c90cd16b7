/*
 * Lists the findings of the detectors and lets staff rate them, open the report behind one or ask
 * the assistant about it. Because the list isn't read again, ratings given here are kept in local
 * state and laid over the fetched rows. A rating goes to the main process first and changes the
 * list only once that succeeds. The card disappears altogether when it is off for this user or has
 * nothing left to show.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { Insight } from '../../../main/services/insights/records.ts';
import { findingParams } from '../../../shared/insights/findingParams.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useQuery } from '../../core/queries.ts';
import { failureNotice } from '../../core/refusals.ts';
import { Button, Card, CardHeader, classes, Row, Tag, useToast } from '../../kit/index.ts';

const TONE = { high: 'bad', medium: 'warn', low: 'info' } as const;

/**
 * The status sent to the main process, with the key of its button label. The order is that of the
 * buttons, and the first one gets the 'push' class, so moving an entry also moves that class.
 */
const FEEDBACK = [
  ['useful', 'ai.findings.useful'],
  ['not_useful', 'ai.findings.not_useful'],
  ['snoozed', 'ai.findings.snooze'],
  ['dismissed', 'ai.findings.dismiss'],
] as const;

/**
 * Derived from the table above, so a status added there is accepted by rate and also needs a
 * feedback text for its toast.
 */
type Feedback = (typeof FEEDBACK)[number][0];

/** What the anomaly detectors found. The list is read once, so that it doesn't move while somebody works through it. */
export function AiFindings() {
  const { t } = useT();
  const { push } = useToast();
  const enabled = useApp((app) => app.moduleOn('ai_intelligence') && app.can('ai.insights.view'));
  const { data } = useQuery('ai.insights.list', undefined, { enabled, live: false });
  // Ratings given since the list was read, by finding id. They are needed because the fetched rows
  // keep their old status.
  const [rated, setRated] = useState<Record<number, Feedback>>({});
  const [busyId, setBusyId] = useState<number | null>(null);

  async function rate(id: number, status: Feedback) {
    setBusyId(id);
    try {
      await call('ai.insights.feedback', { id, status });
      // Reached only after the call has succeeded, so a failed rating leaves the finding where it
      // was. Building on the previous state keeps ratings that were stored in the meantime.
      setRated((before) => ({ ...before, [id]: status }));
      push({ title: t(`ai.findings.feedback.${status}`), level: 'success' });
    } catch (failure) {
      push(failureNotice(t('ai.findings.feedback_failed'), failure));
    } finally {
      // Runs after success and failure alike; otherwise the buttons of that finding would stay
      // disabled after an error.
      setBusyId(null);
    }
  }

  // Findings not rated here, or rated useful, stay; any other rating takes them off the list. With
  // 7 rated useful and 9 snoozed, 7 remains with its Useful button disabled and 9 goes. The new
  // status is copied onto the row because that button reads it from there.
  const findings = (data ?? [])
    .filter(({ id }) => (rated[id] ?? 'useful') === 'useful')
    .map((finding) => ({ ...finding, status: rated[finding.id] ?? finding.status }));
  if (!enabled || findings.length === 0) return null;
  return (
    <Card padded={false}>
      <CardHeader title={t('ai.findings.title')} sub={t('ai.findings.lead')} />
      <ul className="dashboard-anomalies">
        {findings.map((finding) => (
          <Anomaly
            key={finding.id}
            finding={finding}
            busy={busyId === finding.id}
            onRate={(status) => rate(finding.id, status)}
          />
        ))}
      </ul>
    </Card>
  );
}

function Anomaly({
  finding,
  busy,
  onRate,
}: {
  finding: Insight;
  busy: boolean;
  onRate(status: Feedback): void;
}) {
  const { t, tk } = useT();
  const navigate = useNavigate();
  const mayAsk = useApp((app) => app.can('ai.use'));
  const { id, code, severity, evidenceReport: report } = finding;
  // Values for the finding's title and detail texts, with amounts written as money. The stored
  // title and detail are passed along as the fallback wording.
  const params = findingParams(finding, (minor) => money(minor));
  // Tells the assistant which finding is meant and which report backs it. It travels in the
  // address as JSON and must be encoded there, since its quotes and braces, or an ampersand in a
  // value, would break the query string.
  const context = JSON.stringify({ screen: '/', recordType: 'finding', recordId: id, report });
  return (
    <li>
      <Row>
        <strong>{tk(`ai.finding.${code}.title`, params, finding.title)}</strong>
        <Tag tone={TONE[severity]}>{t(`ai.findings.severity.${severity}`)}</Tag>
        {finding.about_staff && <Tag>{t('ai.findings.staff')}</Tag>}
      </Row>
      <p>{tk(`ai.finding.${code}.detail`, params, finding.detail)}</p>
      <Row gap="xs">
        {mayOpen('/reports') && (
          <Button size="sm" onClick={() => navigate(`/reports?report=${report.key}`)}>
            {t('ai.findings.evidence')}
          </Button>
        )}
        {mayAsk && (
          <Button size="sm" onClick={() => navigate(`/assistant?context=${encodeURIComponent(context)}`)}>
            {t('ai.findings.ask')}
          </Button>
        )}
        {FEEDBACK.map(([status, label], place) => (
          <Button
            key={status}
            size="sm"
            variant="subtle"
            className={classes(place === 0 && 'push')}
            disabled={busy || (status === 'useful' && finding.status === 'useful')}
            onClick={() => onRate(status)}
          >
            {t(label)}
          </Button>
        ))}
      </Row>
    </li>
  );
}
