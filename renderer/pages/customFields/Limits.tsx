/*
 * Renders the checks that suit the draft's type: kinds and size for files, lengths and a pattern
 * for text, a smallest and largest bound for numbers and multiple choices, and nothing for other
 * types. It keeps no state of its own. Numeric limits go back as text through `setLimit` and
 * become numbers only when a definition is built from the draft, while the remaining settings go
 * into the config through `setConfig`.
 */
import { CUSTOM_FILE_TYPES } from '../../../shared/customFields/files.ts';
import { NUMBER_TYPES, TEXT_TYPES } from '../../../shared/customFields/types.ts';
import { moneyInput } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { withChosen } from '../../features/pickers/index.ts';
import {
  Checkbox,
  Field,
  FormGrid,
  MoneyField,
  NumberField,
  Row,
  readAmount,
  Section,
  SelectField,
  TextField,
} from '../../kit/index.ts';
import type { CustomFieldDraft, LimitName } from './draft.ts';

type Props = {
  draft: CustomFieldDraft;
  /**
   * Takes text, so that a limit can be empty or half typed; '' means no limit.
   */
  setLimit: (name: LimitName, text: string) => void;
  setConfig: (patch: CustomFieldDraft['config']) => void;
};

/**
 * `String.raw` keeps the backslash, without which the hint would show `d{4}` for four letters d.
 * The pattern fits "AB1234".
 */
const EXAMPLE_PATTERN = String.raw`[A-Z]{2}\d{4}`;
/**
 * The values stay numbers, as `config.decimals` holds a number. While that is unset the select
 * shows 2 without storing it.
 */
const DECIMAL_PLACES = [0, 1, 2, 3, 4, 5, 6].map((value) => ({ value, label: String(value) }));
/** "jpg" stands for both spellings. */
const FILE_TYPES = CUSTOM_FILE_TYPES.filter((type) => type !== 'jpeg');

/** The checks that a field of this type can have. */
export function Limits({ draft: { field_type, limits, config }, setLimit, setConfig }: Props) {
  const { t } = useT();
  // The props that tie an input to one limit, meant to be spread into a `NumberField`.
  const limit = (name: LimitName) => ({
    value: limits[name],
    onChange: (text: string) => setLimit(name, text),
  });

  // One of the two bounds. For a multiselect it counts ticked choices instead of limiting a value.
  // Plain numbers are held within the range in which whole numbers are exact, 9007199254740991
  // either way.
  function bound(name: 'min' | 'max', label: string) {
    if (field_type !== 'currency') {
      return (
        <NumberField
          {...limit(name)}
          label={label}
          min={-Number.MAX_SAFE_INTEGER}
          max={Number.MAX_SAFE_INTEGER}
        />
      );
    }
    // The draft keeps amounts as text in major units, so they are converted in both directions. A
    // number is written out by `moneyInput`, text that is not an amount yet is kept as typed, and
    // an emptied input gives ''.
    return (
      <MoneyField
        label={label}
        value={readAmount(limits[name])}
        onChange={(amount) =>
          setLimit(name, typeof amount === 'number' ? moneyInput(amount) : (amount ?? ''))
        }
      />
    );
  }

  if (field_type === 'file') {
    // No list and an empty list look the same here: nothing is ticked.
    const accepted = config.file_types ?? [];
    return (
      <>
        <Field
          group
          label={t('settings.custom_fields.accepted_files')}
          hint={t('settings.custom_fields.none_ticked')}
        >
          <Row gap="m">
            {FILE_TYPES.map((type) => (
              <Checkbox
                key={type}
                label={type.toUpperCase()}
                checked={accepted.includes(type)}
                onChange={(on) => setConfig({ file_types: withChosen(accepted, [type], on) })}
              />
            ))}
          </Row>
        </Field>
        <NumberField
          {...limit('max_size_kb')}
          whole
          min={1}
          label={t('settings.custom_fields.largest_file')}
          hint={t('settings.custom_fields.largest_file_hint')}
        />
      </>
    );
  }

  const isText = TEXT_TYPES.includes(field_type);
  const several = field_type === 'multiselect';
  // Must come after the file branch, because files belong to none of these groups and would end
  // here with nothing shown.
  if (!isText && !several && !NUMBER_TYPES.includes(field_type)) return null;
  // The inputs offered here match the names that `limitsFor` lets through for the same type; a
  // limit added in one place needs the other, or it is typed and then left out of the config.
  return (
    <Section title={t('settings.custom_fields.checks')}>
      {isText ? (
        <FormGrid>
          <NumberField
            {...limit('min_length')}
            whole
            min={0}
            label={t('settings.custom_fields.shortest')}
            hint={t('settings.custom_fields.shortest_hint')}
          />
          <NumberField
            {...limit('max_length')}
            whole
            min={1}
            label={t('settings.custom_fields.longest')}
            hint={t('settings.custom_fields.longest_hint')}
          />
          <TextField
            className="monospace-field"
            dir="ltr"
            maxLength={200}
            label={t('settings.custom_fields.pattern')}
            hint={t('settings.custom_fields.pattern_hint', { example: EXAMPLE_PATTERN })}
            value={config.pattern ?? ''}
            onChange={(pattern) => setConfig({ pattern })}
          />
          <TextField
            maxLength={120}
            label={t('settings.custom_fields.pattern_message')}
            value={config.pattern_message ?? ''}
            onChange={(pattern_message) => setConfig({ pattern_message })}
          />
        </FormGrid>
      ) : (
        <FormGrid columns={field_type === 'decimal' ? 3 : 2}>
          {bound(
            'min',
            t(several ? 'settings.custom_fields.fewest_choices' : 'settings.custom_fields.smallest_value'),
          )}
          {bound(
            'max',
            t(several ? 'settings.custom_fields.most_choices' : 'settings.custom_fields.largest_value'),
          )}
          {field_type === 'decimal' && (
            <SelectField
              label={t('settings.custom_fields.decimal_places')}
              options={DECIMAL_PLACES}
              value={config.decimals ?? 2}
              onChange={(decimals) => setConfig({ decimals })}
            />
          )}
        </FormGrid>
      )}
    </Section>
  );
}
