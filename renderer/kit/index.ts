/**
 * The kit: every control that a screen is made of. A screen that needs a new one adds it here.
 * Colours, spacing and type come from `renderer/theme`; `npm run gallery` shows everything.
 */

export { DEFAULT_PAGE_SIZE, PAGE_SIZES, usePageSize } from '../theme/pageSize.ts';
export { useShortScreen, useSurface, useSurfaceAttribute } from '../theme/screen.ts';
export { playCue, pressCue, useSound } from '../theme/sound/playCue.ts';
// Pictures and people
export { Avatar, AvatarPicture, squarePicture } from './Avatar.tsx';
export { BrandMark } from './BrandMark.tsx';
// Buttons and icons
export { Button, type ButtonProps } from './Button.tsx';
// Figures and labels
export { Card, CardHeader, Stat } from './Card.tsx';
// Forms
export { Checkbox, Select, Toggle } from './Choices.tsx';
// Choosing
export { Combobox, type ComboboxOption } from './Combobox.tsx';
// Panels, questions and messages
export { type ConfirmOptions, ConfirmProvider, useConfirm } from './Confirm.tsx';
// Odds and ends
export { classes } from './classes.ts';
export { DateRangePicker } from './DateRangePicker.tsx';
export { Dropdown, type DropdownItem } from './Dropdown.tsx';
// Periods
export {
  customRange,
  type DateRange,
  presetRange,
  RANGE_PRESETS,
  rangeLabel,
  useDateRange,
} from './dateRange.ts';
export * from './dateWords.ts';
export { Field, FormGrid, useFieldLabel, useFieldState } from './Field.tsx';
export { FitText } from './FitText.tsx';
export { useDebounced, useDerivedState, useResetOnChange } from './hooks.ts';
export { Icon, type IconType } from './Icon.tsx';
export { ImageViewer, ZoomableImage } from './ImageViewer.tsx';
export { Input, SecretInput, Textarea } from './Input.tsx';
export { installPageBehaviours } from './install.ts';
export { Badge, StatusBadge, Tag } from './Labels.tsx';
export { KINDS, type ListKind } from './listKinds.ts';
export { MoneyInput, type TypedAmount } from './MoneyInput.tsx';
export { matchesAll } from './matches.ts';
// Lists
export { Pagination } from './Pagination.tsx';
export { Popup } from './Popup.tsx';
export { PriceRuleInput, type PriceRuleInputProps, ruledPrice } from './PriceRuleInput.tsx';
export { PoweredBy, ZorvalineLogo, ZorvalineMark } from './ProductMark.tsx';
export { ProductThumb } from './ProductThumb.tsx';
export { SearchInput } from './SearchInput.tsx';
export { Drawer, Modal, Sheet } from './Sheet.tsx';
export { EmptyState, ErrorState, Notice, Spinner, TableSkeleton } from './states.tsx';
export { logoSrc } from './storedImage.ts';
export { CATEGORY_SWATCHES, validColour } from './swatches.ts';
export { Table } from './Table.tsx';
export { Segmented, type Tab, Tabs } from './Tabs.tsx';
export { type ToastLevel, type ToastMessage, ToastProvider, useToast } from './Toast.tsx';
export { Typeahead } from './Typeahead.tsx';
export { type SortParams, useServerSort } from './tableSort.ts';
export { beginImageUpload, useImageUploading } from './uploads.ts';
export { useSavedFile } from './useSavedFile.ts';
export { type Column, VirtualTable } from './VirtualTable.tsx';
