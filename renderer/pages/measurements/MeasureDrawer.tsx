/*
 * Records a set of measurements for a new person or for one who is measured again. The chosen
 * template decides which number fields appear, and what is typed is kept by field code. Saving
 * runs in two steps, first making sure there is a profile with a template and then recording the
 * values under its id. When values are refused as out of range, their fields are flagged and a
 * second button appears that submits the same values with a confirmation. Two refs carry the
 * profile id and that confirmation between attempts.
 */
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type {
  MeasurementProfile,
  MeasurementTemplate,
} from '../../../main/services/atelier/measurements/records.ts';
import { PROFILE_GENDERS } from '../../../shared/fashion/measurements.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorCode, errorMessage, isPosError } from '../../core/refusals.ts';
import { genderWord, measureWord } from '../../features/atelier/index.ts';
import { type Client, ClientPicker } from '../../features/quickCreate/index.ts';
import { useSettings } from '../../features/settings/index.ts';
import {
  Button,
  FormDrawer,
  FormGrid,
  NumberField,
  SelectField,
  TextareaField,
  TextField,
  useForm,
  useToast,
} from '../../kit/index.ts';

type Props = {
  /** The person who is measured again; none for a new profile. */
  profile?: MeasurementProfile;
  client: Client | null;
  onClient: (client: Client | null) => void;
  onSaved: (profileId: number) => void;
  onClose: () => void;
};

type Unit = 'in' | 'cm';

export function MeasureDrawer({ profile, client, onClient, onSaved, onClose }: Props) {
  const words = useT();
  const { t } = words;
  const { push } = useToast();
  // Used only when the person has no earlier version, whose unit would otherwise be kept.
  const usualUnit = useSettings().fashion.unit;
  const templates = useQuery('atelier.templates').data ?? [];
  const [flagged, setFlagged] = useState<readonly string[]>([]);
  // A ref and not state, because keepAsMeasured sets it and submits within the same handler, and
  // save must read the new value at that moment. State would show its change only after another
  // render.
  const confirmed = useRef(false);
  // After a refused attempt the next one records under the same profile, or the client would end up with two.
  const profileId = useRef(profile?.id);

  // The draft is named after both the client and the profile. Client 12 with profile 5 gives
  // "measurements of 12 5", and a new person of that client gives "measurements of 12 new", so the
  // two do not share a name.
  const form = useForm({
    draft: `measurements of ${client?.id} ${profile?.id ?? 'new'}`,
    // Someone measured before starts with the values of the latest version, in the unit that
    // version was taken in, so the numbers keep their meaning. The notes start empty because they
    // belong to the new version.
    initial: () => ({
      label: profile?.label ?? 'Self',
      template_id: profile?.template_id ?? null,
      unit: (profile?.latest?.unit ?? usualUnit) as Unit,
      notes: '',
      typed: (profile?.latest?.values ?? []).map(({ field_code, value }): [string, string] => [
        field_code,
        String(value),
      ]),
    }),
    // Returns the profile's id when the measurements were recorded, and false when they were not.
    // Failures are caught and shown here, not passed on, because an out of range refusal also has
    // to mark its fields.
    async save({ label, unit, notes }): Promise<number | false> {
      if (!client || !template) return false;
      try {
        // Must come first, since the measurements are recorded under the id it returns.
        const profile_id = await saveProfile(client, label, template);
        // Goes by the template's fields and not by what was typed, so values left over from
        // another template are not sent. A field that is blank, unreadable or zero is dropped:
        // with chest typed as 38 and waist left blank, only chest goes out.
        const values = template.fields
          .map(({ code }) => ({ field_code: code, value: readNumber(typed.get(code) ?? '') ?? 0 }))
          .filter(({ value }) => value > 0);
        await call('atelier.recordMeasurements', {
          profile_id,
          unit,
          notes,
          values,
          confirm_out_of_range: confirmed.current,
        });
        return profile_id;
      } catch (failure) {
        // A failure of another sort gives an empty list, which also clears the marks of the
        // attempt before and hides the button that keeps the values.
        setFlagged(fieldsOutside(failure));
        push({ title: t('fashion.measure.check'), body: errorMessage(failure), level: 'warning' });
        return false;
      }
    },
    done: t('fashion.measure.saved'),
    onSaved,
    onClose,
  });
  const { unit, template_id } = form.values;
  // Both this map and the template below are read by save above. That works because save runs
  // after the render has finished, when they have their values. The map is rebuilt from the form's
  // pairs on each render, so the form remains the one place where typed text is kept.
  const typed: Map<string, string> = new Map(form.values.typed);
  // Undefined while the templates load or none is chosen. No number fields are shown then, and
  // saving is disabled.
  const template: MeasurementTemplate | undefined = templates.find(({ id }) => id === template_id);

  /** A profile without a template takes the chosen one, which gives its values their labels and ranges. */
  async function saveProfile(
    { id: customer_id }: Client,
    label: string,
    { id, gender }: MeasurementTemplate,
  ): Promise<number> {
    // A profile that already has a template is left as it is, and only its new measurements are
    // recorded.
    if (profile?.template_id) return profile.id;
    // The person's own gender goes before the template's. If the one found is not among the
    // profile genders, nothing is sent for it.
    const saved = await call('atelier.saveProfile', {
      id: profileId.current,
      customer_id,
      label,
      template_id: id,
      gender: PROFILE_GENDERS.find((it) => it === (profile?.gender ?? gender)),
      notes: profile?.notes,
    });
    // Kept before the measurements are tried, so the id is still there if they are refused.
    profileId.current = saved.id;
    return saved.id;
  }

  function type(code: string, text: string) {
    // Works on a copy, so the values of the current render stay unchanged. Setting a code that is
    // already there replaces its text and keeps its place.
    form.set({ typed: [...new Map(typed).set(code, text)] });
    // Only the edited field loses its mark. Once the last mark is gone, the button that keeps the
    // values as measured goes too.
    setFlagged(flagged.filter((it) => it !== code));
  }

  /** What was flagged was judged by the other template or unit. */
  function changeRanges(patch: { template_id: number | null } | { unit: Unit }) {
    form.set(patch);
    setFlagged([]);
  }

  // The three steps depend on their order: the marks must be gone from the rendered fields, then
  // the confirmation set, and only then the form submitted.
  async function keepAsMeasured() {
    // The form does not submit while a field shows an error.
    flushSync(() => setFlagged([]));
    confirmed.current = true;
    await form.submit();
    // The confirmation covers this one submit. A later save with the ordinary button asks for the
    // range check again.
    confirmed.current = false;
  }

  // The client and the label can be chosen only for a new person. The template is locked once the
  // profile has one, but a profile without a template can still be given one here.
  return (
    <FormDrawer
      form={form}
      size="lg"
      title={
        profile
          ? t('fashion.measure.measure_again_title', { label: profile.label })
          : t('fashion.measure.take')
      }
      saveLabel={t('fashion.measure.save')}
      canSave={client !== null && template !== undefined}
      actions={
        flagged.length > 0 && (
          <Button type="button" loading={form.busy} onClick={keepAsMeasured}>
            {t('fashion.measure.keep_as_measured')}
          </Button>
        )
      }
    >
      {!profile && <ClientPicker value={client} onChange={onClient} />}
      <FormGrid columns={3}>
        {!profile && (
          <TextField
            {...form.field('label')}
            label={t('fashion.measure.measured_for')}
            placeholder={t('fashion.measure.measured_for_placeholder')}
            maxLength={120}
            required
          />
        )}
        <SelectField
          label={t('fashion.measure.template')}
          value={template_id}
          onChange={(template_id) => changeRanges({ template_id })}
          disabled={Boolean(profile?.template_id)}
          options={templates.map(({ id, name, gender }) => ({
            value: id,
            label: `${name} · ${genderWord(words, gender)}`,
          }))}
        />
        <SelectField
          label={t('fashion.measure.unit')}
          value={unit}
          onChange={(unit) => changeRanges({ unit })}
          options={[
            { value: 'in', label: t('fashion.measure.inches_option') },
            { value: 'cm', label: t('fashion.measure.centimetres_option') },
          ]}
        />
      </FormGrid>
      {template && (
        <FormGrid columns={4}>
          {template.fields.map(({ code, label, min, max }) => (
            <NumberField
              key={code}
              label={measureWord(words, label)}
              hint={
                min !== null && max !== null ? <bdi dir="ltr">{rangeText(min, max, unit)}</bdi> : undefined
              }
              error={flagged.includes(code) ? t('fashion.measure.outside_range') : undefined}
              value={typed.get(code) ?? ''}
              onChange={(text) => type(code, text)}
              min={0}
              max={1000}
            />
          ))}
        </FormGrid>
      )}
      <TextareaField {...form.field('notes')} label={t('fashion.atelier.notes')} rows={2} maxLength={1000} />
    </FormDrawer>
  );
}

/** The ranges of a template are in inches. */
function rangeText(min: number, max: number, unit: Unit): string {
  // The result is rounded to whole numbers and used only for the hint. A range of 30 to 50 inches
  // reads 30–50 in, or 76–127 cm, since 30 × 2.54 is 76.2.
  const inUnit = (inches: number) => Math.round(unit === 'cm' ? inches * 2.54 : inches);
  return `${inUnit(min)}–${inUnit(max)} ${unit}`;
}

/**
 * Picks the field codes out of a refusal for values out of range. They are the same codes the
 * number fields are compared with when errors are shown.
 */
function fieldsOutside(failure: unknown): string[] {
  const isOutside = isPosError(failure) && errorCode(failure) === 'measurement_out_of_range';
  return isOutside ? Object(failure.details).fields : [];
}
