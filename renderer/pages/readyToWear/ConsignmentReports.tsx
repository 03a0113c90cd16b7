/*
 * Shows the partner's reports of a consignment as a list of records and lets somebody with the
 * inventory.adjust permission take one back. The parent owns the consignment: after a successful
 * call its new state goes up through onTakenBack, and nothing is kept here. A negative
 * with_partner on some line means more was reported than went out, and brings up the warning.
 */
import type { ConsignmentDetail } from '../../../main/services/readyToWear/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge, Button, Notice, RecordLines, Section, useAttempt } from '../../kit/index.ts';
import { pieceName } from './tabs.ts';

/**
 * A report is told apart by its reported_at. The list also wants an id, so the report borrows that
 * of its first line, which means a report needs at least one line.
 */
type Report = ConsignmentDetail['reports'][number];
type Props = { detail: ConsignmentDetail; onTakenBack: (detail: ConsignmentDetail) => void };

/** What the partner reported so far. A report that was recorded twice, or by mistake, can be taken back. */
export function ConsignmentReports({ detail: { consignment, lines, reports }, onTakenBack }: Props) {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const { busy, attempt } = useAttempt();
  // This return has to stay below the hooks, so that their number is the same before and after the
  // first report.
  if (reports.length === 0) return null;

  // onTakenBack gets what the call answers, so a refused question or a failed call leaves the
  // parent's detail as it was.
  const takeBack = ({ reported_at }: Report) =>
    attempt(async () => onTakenBack(await call('rtw.takeReportBack', { id: consignment.id, reported_at })), {
      ask: {
        title: t('fashion.rtw.take_back_question'),
        message: t('fashion.rtw.take_back_message'),
        confirmLabel: t('fashion.rtw.take_back'),
      },
      done: t('fashion.rtw.taken_back'),
      failed: t('fashion.atelier.record_failed'),
    });
  // The assertion relies on every reported line_id being among the consignment's lines.
  const nameOf = (lineId: number) => pieceName(lines.find(({ id }) => id === lineId)!);

  return (
    <Section title={t('fashion.rtw.reports')}>
      {lines.some(({ with_partner }) => with_partner < 0) && (
        <Notice tone="warn">{t('fashion.rtw.over_reported_message')}</Notice>
      )}
      <RecordLines items={reports.map((report) => ({ ...report, id: report.lines[0]!.id }))}>
        {(report) => (
          <>
            <div>
              {dateTime(report.reported_at)}
              {report.lines.map(({ id, line_id, sold, returned }) => (
                <small key={id}>
                  {t('fashion.rtw.report_line', {
                    name: nameOf(line_id),
                    sold: number(sold),
                    returned: number(returned),
                  })}
                </small>
              ))}
            </div>
            {report.taken_back_at ? (
              <Badge>{t('fashion.rtw.taken_back')}</Badge>
            ) : (
              can('inventory.adjust') && (
                <Button type="button" size="sm" disabled={busy} onClick={() => takeBack(report)}>
                  {t('fashion.rtw.take_back')}
                </Button>
              )
            )}
          </>
        )}
      </RecordLines>
    </Section>
  );
}
