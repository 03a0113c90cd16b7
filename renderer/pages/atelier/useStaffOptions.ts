import { useQuery } from '../../core/queries.ts';
import { optionsOf } from '../../kit/index.ts';

/** The active staff as the options of a drop-down, after an entry for nobody in particular. */
export function useStaffOptions(none: string, { withRole = false } = {}) {
  const staff = useQuery('atelier.staff').data ?? [];
  const named = staff.map(({ id, full_name, role_name }) => ({
    id,
    name: withRole && role_name ? `${full_name} · ${role_name}` : full_name,
  }));
  return optionsOf(named, none);
}
