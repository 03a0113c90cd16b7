/** Checklists with a search box. */

export { CategoryPicker } from './CategoryPicker.tsx';
export { CheckSearch } from './CheckSearch.tsx';
