/** Checklists with a search box, and the choice of a person. */

export { CategoryPicker } from './CategoryPicker.tsx';
export { CheckSearch, withChosen } from './CheckSearch.tsx';
export { PermissionPicker } from './PermissionPicker.tsx';
export { PersonField } from './PersonField.tsx';
export { RolePicker } from './RolePicker.tsx';
export { useDefaultOwner } from './useDefaultOwner.ts';
