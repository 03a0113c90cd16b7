import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { RECORD_PAGES } from '../../../shared/permissions/recordPages.ts';
import { viewScope } from '../../../shared/permissions/visibility.ts';
import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlParam } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import type { Channel } from '../../ipc/contract.ts';
import { guard } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';

/** Whose records a person sees: everybody's, or only their own. */

export function seesAll(ctx: ServiceContext, entity: VisibilityEntityKey): boolean {
  return viewScope(ctx.user, entity) === 'all';
}

/** The one person whose records may be shown, or null for everybody's. */
export function onlyOwner(ctx: ServiceContext, entity: VisibilityEntityKey): number | null {
  return ctx.user && !seesAll(ctx, entity) ? ctx.user.id : null;
}

type Unowned = {
  /** A record that belongs to nobody yet is open to everybody. */
  orUnowned?: boolean;
};

/** A condition for a list's query, true for every row when the person sees them all. */
export function ownerClause(
  ctx: ServiceContext,
  entity: VisibilityEntityKey,
  column: string,
  { also = [], orUnowned = false }: Unowned & { also?: readonly string[] } = {},
): { sql: string; params: SqlParam[] } {
  const owner = onlyOwner(ctx, entity);
  if (owner === null) return { sql: 'TRUE', params: [] };
  const columns = [column, ...also];
  const tests = columns.map((name) => `${name} = ?`);
  if (orUnowned) tests.push(`${column} IS NULL`);
  return { sql: `(${tests.join(' OR ')})`, params: columns.map(() => owner) };
}

/** Refuses a record of which none of the owners is the person who asks. */
export function assertVisible(
  ctx: ServiceContext,
  entity: VisibilityEntityKey,
  owners: number | null | readonly (number | null)[],
  options?: Unowned,
): void {
  if (isOthers(ctx, entity, [owners].flat(), options)) throw notYours(entity);
}

function isOthers(
  ctx: ServiceContext,
  entity: VisibilityEntityKey,
  owners: readonly (number | null)[],
  { orUnowned = false }: Unowned = {},
): boolean {
  const viewer = onlyOwner(ctx, entity);
  if (viewer === null || owners.includes(viewer)) return false;
  return !(orUnowned && owners.every((owner) => !owner));
}

function notYours(entity: VisibilityEntityKey): AppError {
  return new AppError('forbidden', msg('errors.visibility.not_yours'), { entity }, 403);
}

export type VisibilityRule<C extends Channel = Channel> = Unowned & {
  entity: VisibilityEntityKey;
  /** The field that holds the record's id; "id" unless said otherwise. */
  key?: keyof ChannelData<C> & string;
  /** Reads the owners of the record whose id is its one parameter, a row for each, as the column "o". */
  owners: string;
  /** Whoever holds any of these may act on everybody's records through this channel. */
  actsOnAny?: readonly PermissionCode[];
};

/** Every rule in force, for the test that runs their queries. */
export const visibilityRules = new Map<string, VisibilityRule>();

/**
 * Guards a channel that opens or changes one record by its id, so that what a list hides can't be reached by its
 * number. A domain says it beside the channel itself. A record that isn't there is the handler's to refuse.
 */
export function ownRecordsOnly<C extends Channel>(channel: C, rule: VisibilityRule<C>): void {
  const { key = 'id' } = rule;
  visibilityRules.set(channel, rule as VisibilityRule);
  guard(channel, (app, data) => {
    const id = Number(Object(data)[key]);
    if (id) assertMayOpen(app.serviceContext(), rule, id);
    return undefined;
  });
}

type OpeningRule = Omit<VisibilityRule, 'key'>;

/** What a customer has brought to somebody who sees only their own. Until the program ends, it is open to them there. */
const brought = new WeakMap<NodeSqliteDriver, Set<string>>();

const bringing = ({ user, deviceId }: ServiceContext, { owners }: OpeningRule, id: number) =>
  `${id} to ${user?.id} at ${deviceId}: ${owners}`;

export function openToPerson(ctx: ServiceContext, rule: OpeningRule, id: number): void {
  brought.set(ctx.db, (brought.get(ctx.db) ?? new Set()).add(bringing(ctx, rule, id)));
}

export function assertMayOpen(ctx: ServiceContext, rule: OpeningRule, id: number): void {
  if (isClosed(ctx, rule, id)) throw notYours(rule.entity);
}

function isClosed(ctx: ServiceContext, rule: OpeningRule, id: number): boolean {
  const { entity, owners, actsOnAny = [] } = rule;
  if (maySee(ctx, ...actsOnAny) || brought.get(ctx.db)?.has(bringing(ctx, rule, id))) return false;
  const found = ctx.db.prepare<{ o: number | null }>(owners).all(id);
  const ids = found.map((row) => row.o);
  return ids.length > 0 && isOthers(ctx, entity, ids, rule);
}

/** The records that this page would refuse to the person, as they are somebody else's: nothing may link to them. */
export function othersRecords(
  ctx: ServiceContext,
  { page, ids }: ChannelData<'users.othersRecords'>,
): number[] {
  const rule = visibilityRules.get(RECORD_PAGES[page].channel);
  return rule ? ids.filter((id) => isClosed(ctx, rule, id)) : [];
}
