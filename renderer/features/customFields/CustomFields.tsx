import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import type { FormField } from '../../../main/services/customFields/records.ts';
import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import { useT } from '../../core/language.ts';
import { Button, classes, Icon } from '../../kit/index.ts';
import { CustomFieldInput } from './CustomFieldInput.tsx';
import type { CustomFieldFormState } from './useCustomFields.ts';

type Props = { state: CustomFieldFormState; className?: string };

/** All of the shop's own fields, for the form of a record. */
export function CustomFields({ state, className }: Props) {
  return <Inputs state={state} fields={state.fields} className={className} />;
}

/** Only what must be answered, for forms that ask for as little as they can. */
export function RequiredFields({ state, className }: Props) {
  return <Inputs state={state} fields={state.fields.filter(mustAnswer)} className={className} />;
}

/** What must be answered, under `title`; the other fields are folded away until asked for or wrong. */
export function PosCustomFields(props: Props & { title?: string; moreLabel?: string }) {
  const { state, title, moreLabel, className } = props;
  const { t } = useT();
  const [opened, setOpened] = useState(false);
  if (state.fields.length === 0) return null;
  const required = state.fields.filter(mustAnswer);
  const others = state.fields.filter((field) => !mustAnswer(field));
  const expanded = opened || others.some((field) => state.errors.has(field.field_key));
  // Typing clears a field's error, and must not fold the field away.
  if (expanded && !opened) setOpened(true);
  return (
    <div className={classes('answers-compact', className)}>
      {title && required.length > 0 && <h3>{title}</h3>}
      <Inputs state={state} fields={required} />
      {others.length > 0 && (
        <Button type="button" variant="subtle" aria-expanded={expanded} onClick={() => setOpened(!expanded)}>
          <Icon icon={expanded ? ChevronDown : ChevronRight} className="mirrored" />
          {moreLabel ?? t('pos.fields.more_details')}
        </Button>
      )}
      {expanded && <Inputs state={state} fields={others} />}
    </div>
  );
}

export function mustAnswer(field: FormField): boolean {
  return field.config.required === true && field.editable;
}

/** What such a form sends: the fields that it leaves out then get their defaults. */
export function requiredPayload(state: CustomFieldFormState): CustomFieldValues {
  const asked = new Set(state.fields.filter(mustAnswer).map((field) => field.field_key));
  return Object.fromEntries(Object.entries(state.payload()).filter(([key]) => asked.has(key)));
}

function Inputs({ state, fields, className = 'answers' }: Props & { fields: readonly FormField[] }) {
  if (fields.length === 0) return null;
  return (
    <div className={className}>
      {fields.map((field) => (
        <CustomFieldInput
          key={field.uuid}
          module={state.module}
          def={field}
          value={state.values.get(field.field_key)}
          error={state.errors.get(field.field_key)}
          disabled={!field.editable}
          onChange={(value) => state.setValue(field.field_key, value)}
        />
      ))}
    </div>
  );
}
