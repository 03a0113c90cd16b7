import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SelectField } from '../../kit/index.ts';

type Props = {
  value: number | null;
  onChange: (userId: number | null) => void;
  /** The name of the present holder, who may not be among the workers that this person can list. */
  holderName?: string | null;
  disabled?: boolean;
};

/** Who has a machine: the workshop or one of the workers. */
export function HolderField({ holderName, ...field }: Props) {
  const { t } = useT();
  const enabled = useApp((app) => app.can('workforce.view'));
  const workers = useQuery('workforce.workers', undefined, { enabled }).data ?? [];
  const people = new Map(workers.map(({ user_id, full_name }) => [user_id, full_name]));
  if (field.value && holderName) people.set(field.value, holderName);
  return (
    <SelectField
      {...field}
      label={t('fashion.atelier.with')}
      options={[
        { value: null, label: t('fashion.equipment.the_workshop') },
        ...[...people].map(([value, label]) => ({ value, label })),
      ]}
    />
  );
}
