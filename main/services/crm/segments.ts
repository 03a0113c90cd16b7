/*
 * Keeps customer segments as named sets of rules and works out from those rules who belongs. The
 * stored JSON goes through readRules to segmentQuery, which yields a WHERE text and its
 * parameters; hydrateSegment counts with them and segmentMembers lists with them. The CSV is built
 * from that same member list, so preview and download share one definition of membership. Saving
 * and deleting first ask for a user, then do their reads and writes in one transaction.
 */
import { writesDecimalComma } from '../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { type CsvFile, csvText, phoneCell } from '../../platform/csv.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import type { CrmSegment, SegmentMember } from './records.ts';
import { LAST_PURCHASE, readRules, rulesJson, SPENT, segmentQuery } from './segmentRules.ts';

type SegmentRow = Tables['crm_segments'];

/**
 * Applies when the caller names no limit; the CSV passes EVERY_MEMBER instead.
 */
const PREVIEW_LIMIT = 200;
/** To SQLite, no limit. */
const EVERY_MEMBER = -1;

/** Members are never stored: every read counts them again. */
export function listSegments(ctx: ServiceContext): CrmSegment[] {
  return ctx.db
    .prepare<SegmentRow>('SELECT * FROM crm_segments WHERE deleted_at IS NULL ORDER BY name, id')
    .all()
    .map((segment) => hydrateSegment(ctx, segment));
}

export function hydrateSegment(ctx: ServiceContext, { id, uuid, name, rules_json }: SegmentRow): CrmSegment {
  const rules = readRules(ctx, rules_json);
  const { where, params } = segmentQuery(ctx, rules);
  // An aggregate without GROUP BY gives one row even when no customer matches, hence the non-null
  // mark. The WHERE text is used with customers under the alias c, here and in segmentMembers, so
  // the alias has to stay.
  const counts = ctx.db
    .prepare<{ members: number; reachable: number }>(
      `SELECT COUNT(*) AS members, COUNT(*) FILTER (WHERE c.marketing_consent = 1) AS reachable
       FROM customers c WHERE ${where}`,
    )
    .get(...params)!;
  return { id, uuid, name, rules, ...counts };
}

export function saveSegment(ctx: ServiceContext, input: ChannelData<'crm.saveSegment'>): SegmentRow {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.crm.segment_name_required'));
  return ctx.db.transaction(() => {
    // An id that names no segment is an error and does not turn into a new segment. No id, or 0,
    // means a new one.
    const stored = input.id ? requireSegment(ctx, input.id) : null;
    const values = { name, rules_json: rulesJson(ctx, input.rules ?? {}, stored?.rules_json) };
    const id = stored?.id ?? insertRow(ctx, 'crm_segments', values);
    if (stored) updateRow(ctx, 'crm_segments', id, values);
    else audit(ctx, 'crm.segment_created', 'crm_segment', id, null, { name });
    // Read back inside the transaction, so the caller gets the row as the database now holds it.
    return requireSegment(ctx, id);
  });
}

/** Its campaigns stay; a draft can no longer be sent. */
export function deleteSegment(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    requireSegment(ctx, id);
    // The row stays and only gets a deletion time, which takes it out of listSegments.
    updateRow(ctx, 'crm_segments', id, { deleted_at: now() });
    audit(ctx, 'crm.segment_deleted', 'crm_segment', id);
  });
}

/**
 * The limit is bound last because its placeholder follows those of the WHERE text. The outer query
 * sorts again, since SQL promises no order from the inner one.
 */
export function segmentMembers(ctx: ServiceContext, id: number, limit = PREVIEW_LIMIT): SegmentMember[] {
  const { where, params } = segmentQuery(ctx, readRules(ctx, requireSegment(ctx, id).rules_json));
  // The members are chosen first, so that only the sales of those listed are added up.
  return ctx.db
    .prepare<SegmentMember>(
      `WITH members AS MATERIALIZED (
         SELECT c.id, c.name, c.phone, c.email, c.marketing_consent FROM customers c
         WHERE ${where} ORDER BY c.name, c.id LIMIT ?
       )
       SELECT c.*, ${SPENT} AS total_spent, ${LAST_PURCHASE} AS last_purchase_at FROM members c ORDER BY c.name, c.id`,
    )
    .all(...params, limit);
}

export function segmentCsv(ctx: ServiceContext, id: number): CsvFile & { name: string } {
  const lines = segmentMembers(ctx, id, EVERY_MEMBER).map((member) => [
    member.name,
    phoneCell(member.phone),
    member.email,
    member.marketing_consent ? 'yes' : 'no',
    member.total_spent,
    member.last_purchase_at,
  ]);
  const headings = ['Name', 'Phone', 'Email', 'Marketing consent', 'Total spent', 'Last purchase'];
  // The row count is that of the members, without the heading line.
  return {
    csv: csvText([headings, ...lines], writesDecimalComma(getSettings(ctx.db).locale)),
    rows: lines.length,
    name: requireSegment(ctx, id).name,
  };
}

export function requireSegment(ctx: ServiceContext, id: number): SegmentRow {
  return requireRow(ctx, 'crm_segments', id, msg('errors.crm.segment_missing'));
}
