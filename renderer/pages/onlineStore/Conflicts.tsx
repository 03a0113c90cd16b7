/*
 * Shows what was changed both in the till and on the website, and lets a permitted person decide
 * which side is kept. `Conflicts` fetches the list and `Conflict` draws one entry and sends the
 * decision. A conflict about a variation uses the same call and the same two answers, but asks a
 * different question and has no table of values.
 */
import type { FieldValue, KeptSide, WooConflict } from '../../../main/services/onlineStore/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { moneyInput, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Row, Table, useAttempt } from '../../kit/index.ts';
import { useSyncRefresh } from './useSyncRefresh.ts';

export function Conflicts({ id }: { id: number }) {
  const { t } = useT();
  const { data, revalidate } = useQuery('woo.conflicts', { id });
  useSyncRefresh(revalidate, 15_000);
  // Has to stay below the hooks, since React needs them to run in the same order on each render.
  if (!data?.length) return <p className="settings-note">{t('settings.online_store.conflicts.empty')}</p>;
  return (
    <ul className="settings-entries">
      {data.map((conflict) => (
        <Conflict key={conflict.id} conflict={conflict} />
      ))}
    </ul>
  );
}

/**
 * Each entry has its own `useAttempt`, so settling one conflict disables its two buttons and
 * leaves the others usable.
 */
function Conflict({ conflict }: { conflict: WooConflict }) {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const { busy, attempt } = useAttempt();
  // Here the question is not whose values win but how the product is sold: 'core' means by
  // variant, 'woocommerce' means leaving it whole.
  const lacksVariants = conflict.entity === 'variation';
  // The message on success speaks of the till's or the website's version being kept. That would
  // make no sense for a variation, so `done` is left out there.
  const settle = (keep: KeptSide) =>
    attempt(() => call('woo.resolveConflict', { conflict_id: conflict.id, keep }), {
      ...(!lacksVariants && {
        done: t(`settings.online_store.conflicts.toast.${keep === 'core' ? 'till' : 'website'}_kept`),
      }),
      failed: t('settings.online_store.conflicts.toast.could_not_settle'),
    });
  // The only numbers among the fields are prices.
  const show = (value: FieldValue) => {
    // Numbers and booleans are dealt with before the fallback below. Otherwise a price of 0 or a
    // plain "no" would be shown as a dash, as if there were no value.
    if (typeof value === 'number') return moneyInput(value);
    if (typeof value === 'boolean') return t(value ? 'common.yes' : 'common.no');
    // What is left is text or nothing; both an empty text and a missing value become a dash.
    return value || '—';
  };
  return (
    <li>
      <div className="store-line">
        <div>
          <p className="settings-entry-name">{conflict.label}</p>
          <p className="settings-note">
            {lacksVariants
              ? t('settings.online_store.conflicts.lacks_variants')
              : t('settings.online_store.conflicts.changed_both', { when: relative(conflict.created_at) })}
          </p>
        </div>
        {can('ecommerce.sync') && (
          <Row>
            <Button type="button" size="sm" disabled={busy} onClick={() => settle('core')}>
              {t(`settings.online_store.conflicts.${lacksVariants ? 'sell_by_variant' : 'keep_till'}`)}
            </Button>
            <Button type="button" size="sm" disabled={busy} onClick={() => settle('woocommerce')}>
              {t(`settings.online_store.conflicts.${lacksVariants ? 'leave_whole' : 'keep_website'}`)}
            </Button>
          </Row>
        )}
      </div>
      {!lacksVariants && (
        <Table className="store-conflict">
          <thead>
            <tr>
              <th>{t('settings.online_store.conflicts.column.field')}</th>
              <th>{t('settings.online_store.conflicts.column.till')}</th>
              <th>{t('settings.online_store.conflicts.column.website')}</th>
            </tr>
          </thead>
          <tbody>
            {conflict.fields.map(({ field, local, remote }) => (
              <tr key={field}>
                <td>{t(`settings.online_store.field.${field}`)}</td>
                <td>{show(local)}</td>
                <td>{show(remote)}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </li>
  );
}
