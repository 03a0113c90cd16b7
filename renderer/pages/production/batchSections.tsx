/*
 * Renders the parts of a batch's detail: its sizes, its materials and its quality checks with
 * rework. The sections take everything from the detail object they are given and keep no copy of
 * it. Dialogs are opened through callbacks to the parent; only a rework line makes a call of its
 * own, to close the entry. The two naming helpers are shared with the dialogs for completing a
 * batch and moving material, so that a size or material reads the same everywhere.
 */
import { ClipboardCheck, Wrench } from 'lucide-react';
import type {
  BatchDetail,
  BatchMaterial,
  BatchOutput,
  ReworkEntry,
} from '../../../main/services/production/records.ts';
import { isOpenBatch, TOLERATED_VARIANCE } from '../../../shared/fashion/production.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money, number } from '../../core/formatting.ts';
import { qcWord } from '../../features/atelier/index.ts';
import { SignedPercent, useMakingT } from '../../features/making/index.ts';
import { unitLabel, useProductUnits } from '../../features/stock/index.ts';
import {
  Badge,
  Button,
  LineItems,
  RecordLines,
  Row,
  Section,
  singlePress,
  Tag,
  useAttempt,
} from '../../kit/index.ts';

type Props = { detail: BatchDetail };

export function materialName({ product_name, variant_name }: BatchMaterial): string {
  // A fabric with a variant reads like "Linen · Blue"; without one the product name stands alone.
  return variant_name ? `${product_name} · ${variant_name}` : product_name;
}

/** A style that comes in colours has each size several times. */
export function sizeName({ size, variant_name }: Pick<BatchOutput, 'size' | 'variant_name'>): string {
  // The variant is added only if it says more than the size. Size "M" with variant "M" stays "M",
  // while size "M" with variant "Black" becomes "M · Black".
  return variant_name && variant_name !== size ? `${size} · ${variant_name}` : size;
}

/**
 * A completed batch states what was made for every size, even if that is 0. Before that the figure
 * appears only once some pieces of the size were made or rejected, so untouched sizes show just
 * their plan. Rejected pieces are mentioned only above zero.
 */
export function BatchSizes({ detail: { batch, outputs } }: Props) {
  const { t } = useMakingT();
  return (
    <Section title={t('fashion.production.sizes')}>
      <RecordLines items={outputs}>
        {({ planned, produced: made, rejected, ...output }) => (
          <>
            <div>{sizeName(output)}</div>
            <span className="muted">{t('fashion.production.planned', { count: planned })}</span>
            {(batch.status === 'completed' || made + rejected > 0) && (
              <strong>
                {rejected > 0
                  ? t('fashion.production.made_rejected', { made, rejected })
                  : t('fashion.production.made', { made })}
              </strong>
            )}
          </>
        )}
      </RecordLines>
    </Section>
  );
}

/**
 * Without onMove the section is read-only and has no button. The parent decides by passing the
 * callback or leaving it out.
 */
export function BatchMaterials({ detail: { batch, materials }, onMove }: Props & { onMove?: () => void }) {
  const { t, tk } = useMakingT();
  const title = t('fashion.atelier.materials');
  // Units are fetched once for all lines instead of once per cell.
  const units = useProductUnits(materials.map(({ product_id }) => product_id));
  // Quantities are labelled with the first unit of the product. The lookup goes by product alone,
  // so variants of one product share a unit.
  const inUnit = (quantity: number, { product_id }: BatchMaterial) =>
    `${number(quantity)} ${unitLabel(units.get(product_id)?.[0])}`;
  return (
    <Section
      title={title}
      action={
        onMove && (
          <Button size="sm" onClick={onMove}>
            {t('fashion.production.issue_return_waste')}
          </Button>
        )
      }
    >
      <LineItems
        label={title}
        lines={materials}
        lineKey={({ id }) => id}
        empty={t('fashion.production.no_materials')}
        columns={[
          {
            header: t('fashion.production.col.material'),
            // A name follows the material when its line carries a worker, which tells apart lines
            // of the same material cut by different people.
            cell: (material) => (
              <>
                {materialName(material)}
                {material.worker_name && (
                  <span className="muted">
                    {' '}
                    · {t('fashion.production.cut_by_name', { name: material.worker_name })}
                  </span>
                )}
              </>
            ),
          },
          {
            header: tk('fashion.batch_status.planned'),
            numeric: true,
            cell: (material) => inUnit(material.planned_qty, material),
          },
          {
            header: t('fashion.production.col.used'),
            numeric: true,
            cell: (material) => inUnit(material.used, material),
          },
          {
            header: t('fashion.production.col.wasted'),
            numeric: true,
            cell: (material) => inUnit(material.wasted_qty, material),
          },
          {
            header: t('fashion.production.col.variance'),
            numeric: true,
            // A planned batch shows a dash, since a variance would say nothing before work has
            // begun. After that, only values strictly above the tolerance are bad and values below
            // zero are ok. Anything from zero up to and including the tolerance gets no tone.
            cell: ({ variance_percent: value }) =>
              batch.status === 'planned' ? (
                '—'
              ) : (
                <span
                  className="batch-variance"
                  data-tone={value > TOLERATED_VARIANCE ? 'bad' : value < 0 ? 'ok' : undefined}
                >
                  <SignedPercent value={value} />
                </span>
              ),
          },
        ]}
      />
    </Section>
  );
}

/**
 * A failed check lists the labels of the items that were not ok, and a passed one shows only its
 * tag. Both buttons go through the one onOpen callback, which is told by name which dialog is
 * wanted.
 */
export function BatchQuality({ detail, onOpen }: Props & { onOpen: (modal: 'qc' | 'rework') => void }) {
  const words = useMakingT();
  const { t } = words;
  // The right covers two things. The buttons for a checklist and for rework also need an open
  // batch, whereas closing a rework entry depends on this right and the entry's own status, not on
  // the batch.
  const mayCheck = useApp((app) => app.can('production.qc'));
  return (
    <Section title={t('fashion.production.quality')}>
      {mayCheck && isOpenBatch(detail.batch.status) && (
        <Row>
          <Button size="sm" icon={ClipboardCheck} onClick={() => onOpen('qc')}>
            {t('fashion.production.run_checklist')}
          </Button>
          <Button size="sm" icon={Wrench} onClick={() => onOpen('rework')}>
            {t('fashion.production.send_rework')}
          </Button>
        </Row>
      )}
      <RecordLines items={detail.qc} empty={t('fashion.production.no_checks')}>
        {({ passed, user_name, created_at, items }) => (
          <>
            <div>
              {user_name ?? '—'} · {date(created_at)}
              {!passed && (
                <small>{items.flatMap(({ ok, label }) => (ok ? [] : qcWord(words, label))).join(', ')}</small>
              )}
            </div>
            <Tag tone={passed ? 'ok' : 'bad'}>
              {t(passed ? 'fashion.production.passed' : 'fashion.production.failed')}
            </Tag>
          </>
        )}
      </RecordLines>
      <RecordLines items={detail.rework}>
        {(entry) => <ReworkLine entry={entry} mayClose={mayCheck} />}
      </RecordLines>
    </Section>
  );
}

/**
 * A component of its own because every line needs its own useAttempt state: while one entry is
 * being closed, the buttons of the others stay usable. Hooks could not be called inside the list's
 * render callback.
 */
function ReworkLine({ entry, mayClose }: { entry: ReworkEntry; mayClose: boolean }) {
  const { t, tk } = useMakingT();
  const { busy, attempt } = useAttempt();
  const { id, status } = entry;
  const facts = [
    t('fashion.production.pcs', { count: entry.quantity }),
    money(entry.cost),
    entry.responsible_name,
  ];
  // The outcome is both the value sent and the end of the message key, so a further outcome would
  // also need its own marked_ text and button label. The choice matters later: CompleteModal
  // counts entries with the status 'scrapped' towards the rejected pieces.
  const close = (outcome: 'fixed' | 'scrapped') =>
    attempt(() => call('production.resolveRework', { id, outcome }), {
      done: t(`fashion.production.marked_${outcome}`),
      failed: t('common.state.did_not_work'),
    });
  // The two buttons show only while the entry is open and the user may close it. Otherwise a badge
  // names the status, with the raw status handed over as the last argument of its lookup.
  return (
    <>
      <div>
        <span>
          <strong>{t('fashion.production.rework')}</strong> {entry.reason}
        </span>
        <small>{dotted(...facts)}</small>
      </div>
      {status === 'open' && mayClose ? (
        (['fixed', 'scrapped'] as const).map((outcome) => (
          <Button key={outcome} size="sm" disabled={busy} onClick={singlePress(() => close(outcome))}>
            {t(`fashion.production.${outcome}`)}
          </Button>
        ))
      ) : (
        <Badge>{tk(`fashion.rework_status.${status}`, undefined, status)}</Badge>
      )}
    </>
  );
}
