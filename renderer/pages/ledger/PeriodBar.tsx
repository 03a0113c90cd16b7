import type { ReactNode } from 'react';
import { FIRST_DAY, LAST_DAY } from '../../../shared/days.ts';
import { useT } from '../../core/language.ts';
import { DateInput, Field, Row } from '../../kit/index.ts';

/** A day is "" while its field is empty. */
export type Period = { from: string; to: string };

/** An emptied date field leaves that end of the period open, on every tab and in every file. */
export function openEnds({ from, to }: Period): Period {
  return { from: from || FIRST_DAY, to: to || LAST_DAY };
}

export type PeriodProps = { period: Period; onPeriod: (period: Period) => void };

type Props = PeriodProps & {
  /** For a statement at one date. */
  endOnly?: boolean;
  /** In place of the page's own words. */
  labels?: { from: string; to: string };
  children?: ReactNode;
};

export function PeriodBar({ period, onPeriod, endOnly, labels, children }: Props) {
  const { t } = useT();
  return (
    <Row className="period-bar">
      {!endOnly && (
        <Field className="filter-date" label={labels?.from ?? t('common.date_range.from')}>
          <DateInput value={period.from} since="" onChange={(from) => onPeriod({ ...period, from })} />
        </Field>
      )}
      <Field className="filter-date" label={labels?.to ?? t('common.date_range.to')}>
        <DateInput
          value={period.to}
          since={endOnly ? '' : period.from}
          onChange={(to) => onPeriod({ ...period, to })}
        />
      </Field>
      {children}
    </Row>
  );
}
