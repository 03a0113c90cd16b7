/** Checklists with a search box. */

export { CategoryPicker } from './CategoryPicker.tsx';
export { CheckSearch, withChosen } from './CheckSearch.tsx';
export { PermissionPicker } from './PermissionPicker.tsx';
export { RolePicker } from './RolePicker.tsx';
