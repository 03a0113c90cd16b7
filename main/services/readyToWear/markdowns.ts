import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import type { MarkdownStep } from './records.ts';

/** The till knows nothing of markdowns: each step is an ordinary promotion, recognised by the start of its name. */
const PREFIX = 'Markdown ·';

/** The steps as they are stored: earliest first, without the empty ones. */
export function checkedMarkdowns(given: readonly MarkdownStep[], launchDate: string | null): MarkdownStep[] {
  const steps = given
    .filter(({ starts_on, percent }) => starts_on && percent > 0)
    .toSorted((a, b) => a.starts_on.localeCompare(b.starts_on));
  if (steps.some(({ percent }) => percent >= 100)) throw invalid(msg('errors.rtw.markdown_less_than_100'));
  if (new Set(steps.map(({ starts_on }) => starts_on)).size < steps.length) {
    throw invalid(msg('errors.rtw.two_markdowns_start_same_day'));
  }
  if (launchDate && steps.some(({ starts_on }) => starts_on < launchDate)) {
    throw invalid(msg('errors.rtw.markdown_cannot_start_before_collection'));
  }
  return steps;
}

/** Replaces the collection's markdown promotions. Its other promotions stay. */
export function applyMarkdowns(
  ctx: ServiceContext,
  collection_id: number,
  name: string,
  steps: readonly MarkdownStep[],
  active: boolean,
): void {
  for (const { id } of markdownPromotions(ctx, collection_id)) endPromotion(ctx, id);
  if (!active) return;
  for (const period of periodsOf(steps)) {
    insertRow(ctx, 'promotions', {
      ...period,
      name: `${PREFIX} ${name} ${period.value}%`,
      kind: 'percentage',
      collection_id,
      is_active: true,
      min_spend: 0,
      max_uses: 0,
      max_uses_per_customer: 0,
    });
  }
}

/**
 * Two computers that worked apart may both have saved a collection, each with promotions of its own. Those that the later
 * save does not name are over.
 */
export function endReplacedMarkdowns(ctx: ServiceContext, collectionIds: Iterable<number>): void {
  for (const collectionId of collectionIds) {
    const collection = findRow(ctx, 'collections', collectionId);
    if (!collection) continue;
    const steps = collection.is_active ? parseJson(collection.markdowns) : [];
    const named = new Set(periodsOf(Array.isArray(steps) ? steps : []).map(periodKey));
    for (const promotion of markdownPromotions(ctx, collectionId)) {
      const isNamed = named.delete(periodKey(promotion));
      // One that is newer belongs to a save of which the collection itself is still to arrive.
      if (!isNamed && promotion.created_at < collection.updated_at) endPromotion(ctx, promotion.id);
    }
  }
}

export function collectionsOfPromotions(ctx: ServiceContext, promotionIds: Iterable<number>): number[] {
  return ctx.db
    .prepare<{ collection_id: number }>(
      `SELECT DISTINCT collection_id FROM promotions
       WHERE id IN (SELECT value FROM json_each(?)) AND collection_id IS NOT NULL`,
    )
    .all(JSON.stringify([...promotionIds]))
    .map(({ collection_id }) => collection_id);
}

/** Newest first. */
function markdownPromotions(ctx: ServiceContext, collectionId: number): Tables['promotions'][] {
  return ctx.db
    .prepare<Tables['promotions']>(
      `SELECT * FROM promotions WHERE collection_id = ? AND deleted_at IS NULL AND instr(name, ?) = 1
       ORDER BY created_at DESC, uuid DESC`,
    )
    .all(collectionId, PREFIX);
}

function endPromotion(ctx: ServiceContext, id: number): void {
  updateRow(ctx, 'promotions', id, { deleted_at: now(), is_active: false });
}

type Period = Pick<Tables['promotions'], 'value' | 'starts_at' | 'ends_at'>;

/** Each step lasts until the next. */
function periodsOf(steps: readonly MarkdownStep[]): Period[] {
  return steps.map(({ starts_on, percent }, index) => {
    const next = steps[index + 1];
    return { value: percent, starts_at: starts_on, ends_at: next ? addDays(next.starts_on, -1) : null };
  });
}

const periodKey = ({ value, starts_at, ends_at }: Period) => JSON.stringify([value, starts_at, ends_at]);

/** The percent of the step that has been reached, also for a collection that is switched off. */
export function currentMarkdown({ markdowns }: { markdowns: readonly MarkdownStep[] }, day: string): number {
  return markdowns.findLast(({ starts_on }) => starts_on <= day)?.percent ?? 0;
}
