/*
 * Presents one loaded stock issue: its status and the people and times behind each step, a notice
 * about products that the destination does not sell, and the returns booked against it. The
 * components take the same issue record and derive what they show from it, keeping no copy of
 * their own. Permissions narrow the view further, for the value of the goods and for the offer to
 * change what an outlet sells. The only write is that offer, which goes out through
 * outlets.change.
 */
import type { StockIssue } from '../../../../main/services/inventory/issues/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { date, dateTime, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Facts, Notice, Row, Section, Tag, useAttempt } from '../../../kit/index.ts';
import { missingOf } from './IssueLines.tsx';
import { IssueStatus, inUnit, isConverted, withUnit } from './labels.tsx';

type Props = { issue: StockIssue };

/**
 * Null and empty parts are dropped first, so a missing reason or note leaves no dangling
 * separator: joined(' — ', 'Ann', null) gives "Ann".
 */
const joined = (separator: string, ...parts: (string | null)[]) => parts.filter(Boolean).join(separator);

/** Where an issue stands, and who did what. */
export function IssueFacts({ issue }: Props) {
  const { t } = useT();
  const seesCost = useApp((app) => app.can('reports.profit'));
  const { status, issued_at, decided_by_name, destination } = issue;
  // Passes an empty name straight through, so a step that nobody has taken yields no content. A
  // name without a time stands alone. The bdi elements keep a name written in the other direction
  // from reordering the dot and the time beside it.
  const act = (who: string | null, when: string | null) =>
    who && (
      <>
        <bdi>{who}</bdi>
        {when && (
          <>
            {' '}
            · <bdi>{dateTime(when)}</bdi>
          </>
        )}
      </>
    );
  const shortLines = issue.items.filter((line) => missingOf(line) > 0);
  // Quantities in different units cannot share one figure. As soon as one short line is in a
  // converted unit, each short line is listed in its own unit, so 2 missing boxes and 3 missing
  // pieces stay two entries. Otherwise the single shortfall figure of the issue is used.
  const quantity = shortLines.some(isConverted)
    ? shortLines.map((line) => inUnit(line, missingOf(line))).join(', ')
    : number(issue.shortfall, 6);
  // The time of issue doubles as the time of collection, and it also switches the label from who
  // is to collect to who collected. A rejection and a cancellation share decided_by_name, so the
  // status has to pick which of the two facts gets it.
  return (
    <>
      <Row>
        <IssueStatus status={status} />
        <Tag>{t(`inventory.issues.purpose.${issue.purpose}`)}</Tag>
        {issue.shortfall > 0 && (
          <Tag tone="warn">{t('inventory.issues.detail.short_on_arrival', { quantity })}</Tag>
        )}
        {status === 'issued' && (
          <span className="muted">
            {t('inventory.issues.detail.waiting', { from: issue.from_warehouse_name, destination })}
          </span>
        )}
      </Row>
      <Facts
        items={[
          {
            label: t('inventory.issues.fact.asked_by'),
            value: act(issue.requested_by_name ?? '—', issue.created_at),
          },
          { label: t('inventory.issues.needed_by'), value: issue.needed_by && date(issue.needed_by) },
          {
            label: t('inventory.issues.fact.approved_by'),
            value: act(issue.approved_by_name, issue.approved_at),
          },
          { label: t('inventory.issues.fact.issued_by'), value: act(issue.issued_by_name, issued_at) },
          {
            label: t(`inventory.issues.fact.${issued_at ? 'collected_by' : 'to_collect'}`),
            value: act(issue.collector, issued_at),
          },
          {
            label: t('inventory.issues.fact.received_by'),
            value: act(issue.received_by_name, issue.received_at),
          },
          {
            label: t('inventory.issues.fact.turned_down'),
            value: status === 'rejected' && joined(' — ', decided_by_name, issue.reject_reason),
          },
          {
            label: t('inventory.issues.fact.cancelled'),
            value: status === 'cancelled' && joined(' — ', decided_by_name, issue.cancel_reason),
          },
          { label: t('inventory.issues.fact.value'), value: seesCost && money(issue.value) },
        ]}
      />
    </>
  );
}

/** Offers to sell at the destination what its till would not show. */
export function NotSoldNotice({ issue }: Props) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const mayEdit = useApp((app) => app.can('product.edit'));
  const { not_sold_at_destination: notSold, to_warehouse_id: outletId, destination: outlet } = issue;
  // An issue without a destination warehouse has no outlet to sell at. The hooks above must stay
  // ahead of this return, because React needs them to run in the same order on each render.
  if (!mayEdit || !outletId || notSold.length === 0) return null;
  // One call adds the destination to all the listed products together. The issue itself is not
  // touched here, so the notice depends on the next issue record that is passed in.
  const sellThere = () =>
    attempt(
      () => call('outlets.change', { product_ids: notSold.map((one) => one.product_id), add: [outletId] }),
      {
        done: t('inventory.issues.toast.now_sold', { outlet }),
        failed: t('inventory.issues.toast.failed'),
      },
    );
  return (
    <Notice
      tone="warn"
      action={
        <Button size="sm" loading={busy} onClick={sellThere}>
          {t('inventory.issues.detail.sell_there')}
        </Button>
      }
    >
      {t('inventory.issues.detail.not_sold', { outlet, products: notSold.map((one) => one.name).join(', ') })}
    </Notice>
  );
}

export function IssueReturns({ issue }: Props) {
  const { t } = useT();
  if (issue.returns.length === 0) return null;
  return (
    <Section title={t('inventory.issues.returns.title')}>
      <ul>
        {issue.returns.map(({ id, quantity, unit, name, created_at, user_name, note }) => {
          // Without a unit, withUnit fills in an empty text; trim removes the space that this can
          // leave at the end.
          const what = `${withUnit(quantity, unit).trim()} × ${name}`;
          return (
            <li key={id}>{joined(' — ', joined(' · ', what, dateTime(created_at), user_name), note)}</li>
          );
        })}
      </ul>
    </Section>
  );
}
