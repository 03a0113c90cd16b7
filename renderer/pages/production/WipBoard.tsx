/*
 * Shows the open batches as a board of status columns, with two cards above it that suggest what
 * to make next. The board, the pre-orders and the styles running low are three separate queries,
 * and each suggestion card leaves itself out when it has nothing to show. A suggestion's button
 * builds a seed and passes it to onPlan, while a batch card passes its id to onOpen. Nothing is
 * planned or changed here; the caller decides what opens.
 */
import { TriangleAlert } from 'lucide-react';
import { date, dotted, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { batchStatusLabel, RiskTag } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Board, BoardCard, Button, Icon, Loaded, RecordLines, TitledCard } from '../../kit/index.ts';
import type { BatchSeed } from './NewBatch.tsx';
import './production.css';

/** Without `onPlan` nobody is offered to plan a batch. */
type Props = { onOpen: (batchId: number) => void; onPlan: ((seed: BatchSeed) => void) | undefined };

/** The open batches by status, under the styles that are running low. */
export function WipBoard({ onOpen, onPlan }: Props) {
  // Kept whole as well as unpacked, because batchStatusLabel needs the complete object to name a
  // column.
  const words = useMakingT();
  const { t } = words;
  // Besides the columns, the answer names one status as the bottleneck. The column with that
  // status is highlighted and gets a warning icon, whose label also says so to screen readers. The
  // cards for suggestions are rendered inside the same Loaded callback, so they appear together
  // with the board and not before it.
  const board = useQuery('production.board');
  return (
    <Loaded query={board}>
      {({ columns, bottleneck }) => (
        <>
          <OrderedAhead onPlan={onPlan} />
          <RunningLow onPlan={onPlan} />
          <Board
            label={t('fashion.production.by_stage')}
            columns={columns.map(({ status, label, batches, pieces }) => ({
              key: status,
              title: batchStatusLabel(words, status, label),
              items: batches,
              highlighted: status === bottleneck,
              summary: (
                <>
                  {status === bottleneck && (
                    <span
                      className="bottleneck-mark"
                      role="img"
                      aria-label={t('fashion.production.bottleneck')}
                      title={t('fashion.production.bottleneck')}
                    >
                      <Icon icon={TriangleAlert} />
                    </span>
                  )}
                  {t('fashion.production.pcs', { count: pieces })}
                </>
              ),
            }))}
            itemKey={({ id }) => id}
            card={({ id, batch_no, product_name, left: count, due_date, late }) => (
              <BoardCard
                title={batch_no}
                aside={late && <RiskTag risk="late" />}
                tone={late ? 'bad' : undefined}
                onOpen={() => onOpen(id)}
              >
                <span>{product_name}</span>
                <small>
                  {due_date
                    ? t('fashion.production.pcs_due', { count, due: date(due_date) })
                    : t('fashion.production.pcs', { count })}
                </small>
              </BoardCard>
            )}
          />
        </>
      )}
    </Loaded>
  );
}

/** What to make for pre-orders, by the day that they are for. */
function OrderedAhead({ onPlan }: Pick<Props, 'onPlan'>) {
  // A button appears only if the caller allows planning, pieces are still missing and the stock of
  // the product is tracked. Fractions are rounded up, both on the button and in the seed: 2.3
  // missing offers 3 pieces. The seed carries the variant name as its size, so the new batch
  // starts with that size alone, along with the day the pre-order is for. Without a variant the
  // whole style is split as usual.
  const { t } = useMakingT();
  // Only the data is read, so a query that is loading or has failed looks the same as one without
  // results.
  const goods = useQuery('production.orderedAhead').data;
  // Covers both absent data and an empty list, so no empty card stands above the board.
  if (!goods?.length) return null;
  return (
    <TitledCard title={t('fashion.production.ordered_ahead')} className="running-low">
      <RecordLines items={goods}>
        {({ product_id, due_date, ordered, missing, track_stock, ...piece }) => (
          <>
            <div>
              <strong>{dotted(due_date && date(due_date), piece.name, piece.variant_name)}</strong>
              <small>
                {t('fashion.production.ordered_line', { ordered: number(ordered), missing: number(missing) })}
              </small>
            </div>
            {onPlan && missing > 0 && track_stock === 1 && (
              <Button
                size="sm"
                onClick={() =>
                  onPlan({
                    style: { id: product_id, name: piece.name },
                    size: piece.variant_name,
                    pieces: Math.ceil(missing),
                    due_date,
                  })
                }
              >
                {t('fashion.production.plan_n', { n: Math.ceil(missing) })}
              </Button>
            )}
          </>
        )}
      </RecordLines>
    </TitledCard>
  );
}

/**
 * Styles whose stock calls for a new batch, with their stock, the pieces in production and the
 * reorder level. Unlike the pre-orders, the seed has neither a size nor a date, so the form
 * divides the pieces over all sizes. The suggested number is used as delivered, and the same value
 * appears on the button. Pieces promised to pre-orders are mentioned only when there are any.
 */
function RunningLow({ onPlan }: Pick<Props, 'onPlan'>) {
  const { t } = useMakingT();
  // Separate from the pre-order query, so either card can show without the other.
  const styles = useQuery('production.suggestions').data;
  if (!styles?.length) return null;
  return (
    <TitledCard title={t('fashion.production.running_low')} className="running-low">
      <RecordLines items={styles}>
        {({ id, name, on_hand, in_production, promised, reorder_level, suggested }) => (
          <>
            <div>
              <strong>{name}</strong>
              <small>
                {dotted(
                  t('fashion.production.stock_line', {
                    on_hand: number(on_hand),
                    in_production: number(in_production),
                    level: number(reorder_level),
                  }),
                  promised > 0 && t('fashion.production.for_preorders', { count: number(promised) }),
                )}
              </small>
            </div>
            {onPlan && (
              <Button size="sm" onClick={() => onPlan({ style: { id, name }, pieces: suggested })}>
                {t('fashion.production.plan_n', { n: suggested })}
              </Button>
            )}
          </>
        )}
      </RecordLines>
    </TitledCard>
  );
}
