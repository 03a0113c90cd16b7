import { viewScope } from '../../../shared/permissions/visibility.ts';
import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';
import { useApp } from '../../core/app.ts';

/** Whose a new record starts as: nobody's, unless the person sees only their own and would lose it on saving. */
export function useDefaultOwner(entity: VisibilityEntityKey): number | null {
  return useApp(({ session }) => (session && viewScope(session, entity) !== 'all' ? session.id : null));
}
