/** The shop's own fields on the screens: in forms, on detail pages and in lists. */

export { CustomFieldInput, type CustomFieldInputProps } from './CustomFieldInput.tsx';
export {
  CustomFields,
  mustAnswer,
  PosCustomFields,
  RequiredFields,
  requiredPayload,
} from './CustomFields.tsx';
export { CustomFieldsPanel, type CustomFieldsPanelProps } from './CustomFieldsPanel.tsx';
export { CustomFieldsView, type CustomFieldsViewProps } from './CustomFieldsView.tsx';
export { displayCustomValue, localDateTime } from './displayCustomValue.ts';
export { useCustomColumns } from './useCustomColumns.ts';
export { useCustomFieldColumns } from './useCustomFieldColumns.ts';
export { type CustomFieldFormState, type RawAnswer, useCustomFields } from './useCustomFields.ts';
