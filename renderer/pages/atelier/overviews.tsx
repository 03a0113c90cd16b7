/*
 * Draws two summaries of the atelier: the money owed by age, and a board of the stages with their
 * orders. Each fetches its own data and they share no state. The first draws nothing until it has
 * data, while the second leaves the waiting to `Loaded`.
 */
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { RiskTag, stageWord } from '../../features/atelier/index.ts';
import { Board, BoardCard, Loaded, Stat } from '../../kit/index.ts';
import { dueWords } from './dueDates.ts';

/** The money owed on orders, by their age. */
export function Ageing() {
  const { t } = useT();
  // Without this permission the query stays disabled, so no data arrives and the section is left
  // out.
  const maySee = useApp((app) => app.can('atelier.payment'));
  const { data } = useQuery('atelier.debtors', {}, { enabled: maySee });
  if (!data) return null;
  return (
    <section className="atelier-ageing" aria-label={t('fashion.atelier.ageing')}>
      {Object.entries(data.buckets).map(([range, owed]) => (
        <Stat
          key={range}
          label={t('fashion.atelier.ageing_days', { range })}
          value={money(owed)}
          tone={range === '90+' && owed > 0 ? 'bad' : undefined}
        />
      ))}
      <Stat label={t('fashion.atelier.owed_in_all')} value={money(data.total)} />
    </section>
  );
}

/**
 * Columns list orders, but their counts are of garments, so a count can differ from the number of
 * cards.
 */
export function StageBoard({ onOpen }: { onOpen: (orderId: number) => void }) {
  const words = useT();
  const { t } = words;
  return (
    <Loaded query={useQuery('atelier.board')}>
      {(stages) => {
        // The floor of 1 keeps an empty board from marking every stage as busiest: counts of 0, 0,
        // 0 give 1, which none equals. Counts of 0, 4, 4 give 4, and both stages are highlighted.
        const most = Math.max(1, ...stages.map(({ garments }) => garments));
        return (
          <Board
            label={t('fashion.atelier.board_label')}
            columns={stages.map(({ code, label, garments, orders }) => ({
              key: code,
              title: stageWord(words, code, label),
              items: orders,
              summary:
                garments === most
                  ? t('fashion.atelier.busiest', { count: garments })
                  : words.number(garments),
              highlighted: garments === most,
            }))}
            itemKey={({ id }) => id}
            card={({ id, order_no, risk, customer_name, expected_at }) => (
              <BoardCard
                title={<code>{order_no}</code>}
                aside={<RiskTag risk={risk} />}
                tone={risk === 'late' ? 'bad' : undefined}
                onOpen={() => onOpen(id)}
              >
                <span className="atelier-one-line">{customer_name}</span>
                <small className="muted">
                  {expected_at ? dueWords(expected_at) : t('fashion.atelier.no_due_date')}
                </small>
              </BoardCard>
            )}
          />
        );
      }}
    </Loaded>
  );
}
