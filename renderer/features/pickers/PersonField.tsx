import { useQuery } from '../../core/queries.ts';
import { type FieldBinding, SelectField } from '../../kit/index.ts';

type Props = FieldBinding<number | null> & {
  label: string;
  /** The label of the entry for nobody. */
  none: string;
  /** The person on the stored record, who stays on offer after leaving the business. */
  stored?: { id: number | null; name: string | null };
};

/** Chooses one of the active users, or nobody. */
export function PersonField({ none, stored, ...field }: Props) {
  const people = new Map(useQuery('users.directory').data?.map(({ id, full_name }) => [id, full_name]));
  if (stored?.id && stored.name) people.set(stored.id, stored.name);
  const options = [...people].map(([value, label]) => ({ value, label }));
  return <SelectField {...field} options={[{ value: null, label: none }, ...options]} />;
}
