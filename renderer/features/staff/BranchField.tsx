/*
 * Offers the branches of the session in a select and hands the pick to the parent through
 * onChange, without switching the session itself.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { SelectField } from '../../kit/index.ts';

type BranchFieldProps = { value: number | null; onChange: (branchId: number | null) => void };

/** The present branch, unless another one is chosen. Only shows where there is a choice. */
export function BranchField({ value, onChange }: BranchFieldProps) {
  const { t } = useT();
  const session = useApp((app) => app.session);
  // The chosen branch stays in the list even where the session doesn't include it, so the select
  // can still name it. Until the branches are there, the list is empty and nothing is drawn.
  const branches =
    useApp((app) => app.branches)?.filter(({ id }) => id === value || session?.branch_ids.includes(id)) ?? [];
  if (branches.length < 2) return null;
  return (
    <SelectField
      label={t('shell.account.branch')}
      value={value ?? session?.branch_id ?? null}
      onChange={onChange}
      options={branches.map(({ id, name }) => ({ value: id, label: name }))}
    />
  );
}
