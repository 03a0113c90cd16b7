/*
 * Lets a person say who collects stock, as a member of staff or as a name typed in, and turns that
 * choice into call input. The field is controlled: it holds no choice itself and hands a complete
 * new one to onChange at each edit. collectorInput then sends only the half that matches the
 * chosen kind.
 */
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Field, Input, Row, Segmented, Select } from '../../../kit/index.ts';

/** Both the user and the name are kept while the person switches between the kinds. */
export type CollectorChoice = { kind: 'staff' | 'other'; user: number | null; name: string };

/**
 * The starting point for a choice. It is a shared object, so changes must go into copies, as the
 * field below does by spreading the value.
 */
export const NO_COLLECTOR: CollectorChoice = { kind: 'staff', user: null, name: '' };

/**
 * The other half is left out even if it was filled in earlier. A name of spaces only is sent as
 * null.
 */
export function collectorInput({ kind, user, name }: CollectorChoice) {
  return kind === 'staff' ? { user_id: user } : { name: name.trim() || null };
}

type CollectorProps = {
  label: string;
  /** The text of the empty staff choice. */
  choose: string;
  value: CollectorChoice;
  onChange: (choice: CollectorChoice) => void;
};

/** Who collects the stock from the store: a member of staff, or somebody else by name. */
export function CollectorField({ label, choose, value, onChange }: CollectorProps) {
  const { t } = useT();
  // Until the directory has loaded, only the empty choice is on offer. Choosing that gives an
  // empty text, which Number turns into 0 and the handler into null.
  const staff = useQuery('users.directory').data ?? [];
  return (
    <Field label={label}>
      <Row className="issue-collector">
        <Segmented
          value={value.kind}
          onChange={(kind) => onChange({ ...value, kind })}
          options={[
            { value: 'staff', label: t('inventory.issues.collector.staff') },
            { value: 'other', label: t('inventory.issues.collector.other') },
          ]}
        />
        {value.kind === 'staff' ? (
          <Select
            aria-label={t('inventory.issues.collector.staff')}
            value={value.user ?? ''}
            onChange={(event) => onChange({ ...value, user: Number(event.target.value) || null })}
          >
            <option value="">{choose}</option>
            {staff.map((person) => (
              <option key={person.id} value={person.id}>
                {person.full_name}
              </option>
            ))}
          </Select>
        ) : (
          <Input
            aria-label={t('inventory.issues.collector.name')}
            placeholder={t('inventory.issues.collector.name')}
            maxLength={120}
            value={value.name}
            onChange={(event) => onChange({ ...value, name: event.target.value })}
          />
        )}
      </Row>
    </Field>
  );
}
