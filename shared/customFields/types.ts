/** What a custom field can hold, in the order offered. `storage` names the kind of column that keeps the answers. */
export const CUSTOM_FIELD_TYPES = [
  { type: 'text', label: 'Short text', hint: 'A line of text: a reference, a name.', storage: 'text' },
  { type: 'textarea', label: 'Long text', hint: 'Several lines: notes, a description.', storage: 'text' },
  { type: 'integer', label: 'Whole number', hint: 'A count: 3, 120.', storage: 'number' },
  { type: 'decimal', label: 'Decimal number', hint: 'A measurement: 2.5, 71.25.', storage: 'number' },
  { type: 'currency', label: 'Amount of money', hint: 'In the shop’s currency.', storage: 'number' },
  { type: 'date', label: 'Date', hint: 'A day: a renewal, a birthday.', storage: 'text' },
  { type: 'time', label: 'Time', hint: 'A time of day.', storage: 'text' },
  { type: 'datetime', label: 'Date and time', hint: 'A day and a time.', storage: 'text' },
  { type: 'select', label: 'Dropdown', hint: 'One choice from a list.', storage: 'text' },
  { type: 'radio', label: 'Radio buttons', hint: 'One choice, all on show.', storage: 'text' },
  { type: 'multiselect', label: 'Multiple choice', hint: 'Any number of choices.', storage: 'json' },
  { type: 'checkbox', label: 'Checkbox', hint: 'Ticked or not: “I agree”.', storage: 'number' },
  { type: 'toggle', label: 'On/off switch', hint: 'A yes or no setting.', storage: 'number' },
  { type: 'file', label: 'File', hint: 'A document or picture.', storage: 'json' },
  { type: 'email', label: 'Email address', hint: 'Checked to look like one.', storage: 'text' },
  { type: 'phone', label: 'Phone number', hint: 'Digits, spaces, + and brackets.', storage: 'text' },
  { type: 'url', label: 'Web address', hint: 'A link to a website.', storage: 'text' },
] as const;
/**
 * A union of the exact rows above, since `as const` keeps each text as a literal type. A row added
 * to the list widens this type and `CustomFieldType` with it, so no second list of names has to be
 * kept in step.
 */
export type CustomFieldTypeInfo = (typeof CUSTOM_FIELD_TYPES)[number];
export type CustomFieldType = CustomFieldTypeInfo['type'];

/** The types with options. */
export const CHOICE_TYPES: readonly CustomFieldType[] = ['select', 'radio', 'multiselect'];
/** The types with a pattern and limits of length. */
export const TEXT_TYPES: readonly CustomFieldType[] = ['text', 'textarea', 'email', 'phone', 'url'];
/**
 * Not the same as the types whose `storage` is "number": a checkbox and a toggle are stored so too
 * but don't belong here.
 */
export const NUMBER_TYPES: readonly CustomFieldType[] = ['integer', 'decimal', 'currency'];

/**
 * Takes any text, so a name that is not known to be a type can be looked up; an unknown one gives
 * null. The comparison is exact: "Text" is not found.
 */
export function customFieldTypeInfo(type: string): CustomFieldTypeInfo | null {
  return CUSTOM_FIELD_TYPES.find((info) => info.type === type) ?? null;
}

/** What a field with answers may become without spoiling them. */
const COMPATIBLE: { readonly [from in CustomFieldType]?: CustomFieldType } = {
  text: 'textarea',
  textarea: 'text',
  select: 'radio',
  radio: 'select',
  checkbox: 'toggle',
  toggle: 'checkbox',
  integer: 'decimal',
};

/**
 * Staying the same is allowed for every type, otherwise only the one partner in `COMPATIBLE`. The
 * table is read in one direction: integer to decimal passes, as 3 is also a decimal, but decimal
 * to integer fails, as 2.5 would not fit. A type without an entry, such as date, gives undefined,
 * which equals no type, so it can't change.
 */
export function canChangeType(from: CustomFieldType, to: CustomFieldType): boolean {
  return from === to || COMPATIBLE[from] === to;
}
