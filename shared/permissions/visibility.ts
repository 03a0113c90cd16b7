import type { SessionUser } from '../users/session.ts';
import { type ViewAllCode, viewAll, viewMy } from './catalog.ts';
import { hasAnyPermission, hasPermission } from './hasPermission.ts';
import { VISIBILITY_BY_KEY, VISIBILITY_ENTITIES, type VisibilityEntityKey } from './visibilityEntities.ts';

/** Everybody's records, the person's own, or nothing that opens these records. */
export type ViewScope = 'all' | 'own' | 'none';

export type Viewer = Pick<SessionUser, 'permissions' | 'is_super_admin'>;

/** Background work has no viewer and sees the whole business. */
export function viewScope(viewer: Viewer | null | undefined, entity: VisibilityEntityKey): ViewScope {
  if (!viewer || viewer.is_super_admin) return 'all';
  const { permissions } = viewer;
  if (hasPermission(permissions, viewAll(entity))) return 'all';
  if (hasPermission(permissions, viewMy(entity))) return 'own';
  return hasAnyPermission(permissions, VISIBILITY_BY_KEY.get(entity)!.base) ? 'own' : 'none';
}

/** The "view_all" grants of a role that open nothing, because the role lacks what opens these records. */
export function visibilityProblems(codes: readonly string[]): ViewAllCode[] {
  return VISIBILITY_ENTITIES.filter(
    (entity) => codes.includes(viewAll(entity.key)) && !hasAnyPermission(codes, entity.base),
  ).map((entity) => viewAll(entity.key));
}

/** The same grants without the "view_my" codes that open nothing. */
export function withoutOrphanedFlags<Code extends string>(codes: readonly Code[]): Code[] {
  const orphaned = new Set<string>(
    VISIBILITY_ENTITIES.filter((entity) => !hasAnyPermission(codes, entity.base)).map((entity) =>
      viewMy(entity.key),
    ),
  );
  return codes.filter((code) => !orphaned.has(code));
}
