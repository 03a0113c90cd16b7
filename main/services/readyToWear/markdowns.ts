import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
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
  const old = ctx.db
    .prepare<{ id: number }>(
      'SELECT id FROM promotions WHERE collection_id = ? AND deleted_at IS NULL AND instr(name, ?) = 1',
    )
    .all(collection_id, PREFIX);
  for (const { id } of old) updateRow(ctx, 'promotions', id, { deleted_at: now(), is_active: false });
  if (!active) return;
  for (const [index, { starts_on, percent }] of steps.entries()) {
    const next = steps[index + 1];
    insertRow(ctx, 'promotions', {
      name: `${PREFIX} ${name} ${percent}%`,
      kind: 'percentage',
      value: percent,
      collection_id,
      starts_at: starts_on,
      ends_at: next ? addDays(next.starts_on, -1) : null,
      is_active: true,
      min_spend: 0,
      max_uses: 0,
      max_uses_per_customer: 0,
    });
  }
}

/** The percent of the step that has been reached, also for a collection that is switched off. */
export function currentMarkdown({ markdowns }: { markdowns: readonly MarkdownStep[] }, day: string): number {
  return markdowns.findLast(({ starts_on }) => starts_on <= day)?.percent ?? 0;
}
