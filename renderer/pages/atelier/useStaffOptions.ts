import { roleName } from '../../../shared/permissions/labels.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { optionsOf } from '../../kit/index.ts';

/** The active staff as the options of a drop-down, after an entry for nobody in particular. */
export function useStaffOptions(none: string, { withRole = false } = {}) {
  const translator = useT();
  const staff = useQuery('atelier.staff').data ?? [];
  const named = staff.map(({ id, full_name, role_name }) => ({
    id,
    name: dotted(full_name, withRole && role_name && roleName(translator, { name: role_name })),
  }));
  return optionsOf(named, none);
}
