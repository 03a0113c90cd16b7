/*
 * Lists the inferences of the insights in one card, whose header tells how many days they were
 * read from and when they were last updated. Each row takes its tone and icon from its level, and
 * its words from said, which falls back on the text the service sent. A row becomes a link only
 * when it has a path that may be opened.
 */
import { ArrowRight, CircleCheck, Eye, Info, OctagonAlert } from 'lucide-react';
import { Link } from 'react-router';
import type { DashboardInsights, Inference } from '../../../../main/services/insights/records.ts';
import { time } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { mayOpen } from '../../../core/pages.ts';
import { Card, CardHeader, classes, Icon, Tag } from '../../../kit/index.ts';
import { Empty } from '../parts.tsx';
import { said } from '../words.ts';

/**
 * FindingRow destructures the entry it looks up here, so a level without an entry would break the
 * row. `as const` keeps the tones as literal types instead of plain strings.
 */
const LEVEL = {
  act: { tone: 'bad', icon: OctagonAlert },
  watch: { tone: 'warn', icon: Eye },
  good: { tone: 'ok', icon: CircleCheck },
  info: { tone: 'info', icon: Info },
} as const;

export function Findings({ insights, at, live }: { insights: DashboardInsights; at: Date; live: boolean }) {
  const { t } = useT();
  const { inferences, period } = insights;
  return (
    <Card padded={false}>
      <CardHeader
        title={t('dashboard.findings.title')}
        sub={t('dashboard.findings.read_from', { count: period.days })}
        action={
          <span className={classes('dashboard-updated', live && 'live')}>
            {t(live ? 'dashboard.findings.live_updated' : 'dashboard.findings.updated', { time: time(at) })}
          </span>
        }
      />
      {inferences.length === 0 ? (
        <Empty>{t('dashboard.findings.empty')}</Empty>
      ) : (
        <ul className="dashboard-findings">
          {inferences.map((finding) => (
            <li key={finding.key}>
              <FindingRow finding={finding} />
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}

function FindingRow({ finding }: { finding: Inference }) {
  // The whole translator is kept, not just its t function, because said needs it. That is why the
  // level name below is read with t.t.
  const t = useT();
  const { tone, icon } = LEVEL[finding.level];
  const content = (
    <>
      <span className="muted" data-tone={tone}>
        <Icon icon={icon} size={20} />
      </span>
      <div>
        <strong>{said(t, finding.title_msg, finding.title)}</strong>{' '}
        <Tag tone={tone}>{t.t(`dashboard.level.${finding.level}`)}</Tag>
        <p>{said(t, finding.detail_msg, finding.detail)}</p>
      </div>
    </>
  );
  // The same content is drawn without link and arrow when there is nowhere to go, so the row
  // doesn't promise a screen it can't open.
  if (!finding.path || !mayOpen(finding.path)) return <div className="dashboard-finding">{content}</div>;
  return (
    <Link className="dashboard-finding" to={finding.path}>
      {content}
      <Icon icon={ArrowRight} size={16} className="muted" />
    </Link>
  );
}
