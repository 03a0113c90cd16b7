// biome-ignore-all assist/source/organizeImports: a contents page stands in the order of its subjects

/**
 * The kit: every control that a screen is made of. A screen that needs a new one adds it here.
 * Colours, spacing and type come from `renderer/theme`; `npm run gallery` shows everything.
 */

// Buttons and icons
export { Button, type ButtonProps, IconButton } from './Button.tsx';
export { type Action, Actions } from './Actions.tsx';
export { Dropdown, type DropdownItem, useCloseOutside } from './Dropdown.tsx';
export { CopyButton } from './CopyButton.tsx';
export { Popup } from './Popup.tsx';
export { Icon, type IconType } from './Icon.tsx';

// Forms: `useForm` holds the values, a `FormDialog` draws the frame, and each field takes `form.field(name)`
export {
  type FieldBinding,
  type FormControls,
  type FormOptions,
  type FormState,
  useForm,
} from './form/useForm.ts';
export { Form, FormDialog, FormDrawer, FormError, SaveButton } from './form/Form.tsx';
export { enterDoes } from './form/enterDoes.ts';
export {
  DateField,
  DateTimeField,
  TimeField,
  MoneyField,
  NumberField,
  optionsOf,
  SelectField,
  TextareaField,
  TextField,
  ToggleField,
} from './form/fields.tsx';
export {
  hasUnsavedChanges,
  UnsavedChangesGuard,
  useConfirmDiscard,
  useGuardedClose,
  useUnsavedChanges,
} from './form/unsaved.ts';

// The controls inside a `Field`
export { Field, FormGrid, useFieldLabel, useFieldState } from './Field.tsx';
export { Input, SecretInput, Textarea } from './Input.tsx';
export { Checkbox, Select, Toggle } from './Choices.tsx';
export { Slider } from './Slider.tsx';
export { NumberInput, type NumberInputProps } from './numbers/NumberInput.tsx';
export { MoneyInput } from './numbers/MoneyInput.tsx';
export { minorUnits, readAmount, type TypedAmount } from './numbers/readAmount.ts';
export { DateInput, MonthInput } from './dates/DateInput.tsx';
export { DateTimeInput, TimeInput } from './dates/TimeInput.tsx';
export { PriceRuleInput, type PriceRuleInputProps, ruledPrice } from './PriceRuleInput.tsx';

// Choosing and searching
export { SearchInput } from './SearchInput.tsx';
export { Segmented, type Tab, Tabs } from './Tabs.tsx';
export { Chip, type ChipOption, ChipRow, Chips, MultiChips, RemovableChip } from './Chips.tsx';
export { ChoiceTile, ChoiceTiles } from './ChoiceTiles.tsx';
export { Combobox, type ComboboxOption } from './Combobox.tsx';
export { Typeahead } from './Typeahead.tsx';
export { beginsWords, fold, matchesAll } from './matches.ts';

// Panels, questions and messages
export { Drawer, Modal, Sheet } from './Sheet.tsx';
export { type ConfirmOptions, ConfirmProvider, useConfirm } from './Confirm.tsx';
export { ReasonDialog } from './ReasonDialog.tsx';
export { type ToastLevel, type ToastMessage, ToastProvider, useToast } from './Toast.tsx';
export { useAttempt } from './useAttempt.ts';
export { singlePress } from './singlePress.ts';
export { useEach } from './useEach.tsx';
export { useSavedFile } from './useSavedFile.ts';

// List pages: `useFilters` and `usePages` feed a `List`
export { List, type ListProps } from './list/List.tsx';
export type { ListColumn } from './list/columns.tsx';
export { filter } from './list/filters.tsx';
export { type Filters, useFilters } from './list/useFilters.ts';
export { FilterBar } from './list/FilterBar.tsx';
export { usePages } from './list/usePages.ts';
export { type PageTabs, usePageTabs } from './list/usePageTabs.ts';
export { useAddress, useAddressFlag } from './list/useAddress.ts';

// Other tables
export { Table } from './Table.tsx';
export { type Column, VirtualTable } from './VirtualTable.tsx';
export { PickBar, PickBox, type Picks, usePicks } from './Picks.tsx';
export { openRow } from './openRow.ts';
export { type SortParams, useServerSort } from './tableSort.ts';
export { sortedBy } from './sortKeys.ts';
export { Pagination } from './Pagination.tsx';
export { DEFAULT_PAGE_SIZE, PAGE_SIZES, usePageSize } from '../theme/pageSize.ts';
export { Loaded } from './Loaded.tsx';
export { EmptyState, ErrorState, Notice, Spinner, TableSkeleton } from './states.tsx';

// Lines of a document, stages and histories
export { type LineColumn, LineItems, type TotalRow, Totals } from './LineItems.tsx';
export { RecordLines } from './RecordLines.tsx';
export { Board, BoardCard, type BoardColumn } from './Board.tsx';
export { BoardArrows } from './BoardArrows.tsx';
export { EventHistory, type HistoryEvent } from './EventHistory.tsx';

// Charts
export { type ChartLine, LineChart } from './charts/LineChart.tsx';
export { type Bar, BarList } from './charts/BarList.tsx';
export { ColumnChart } from './charts/ColumnChart.tsx';
export { ProgressBar } from './charts/ProgressBar.tsx';
export { type ChartColour, chartColour, colourInTurn } from './charts/colours.ts';

// Dragging
export { type Drag, usePointerDrag } from './usePointerDrag.ts';
export { moveItem, useReorder } from './useReorder.tsx';

// Keypads, scanners and shortcuts
export { NumberPad } from './numbers/NumberPad.tsx';
export { applyPadKey, padValue } from './numbers/padText.ts';
export { QuantityStepper } from './numbers/QuantityStepper.tsx';
export { SCANNER_GAP_MS, useBarcodeScanner } from './useBarcodeScanner.ts';
export { type ShortcutMap, useShortcuts } from './useShortcuts.ts';

// Placing things, figures and labels
export { Columns, Facts, Row, Section, Stack } from './Layout.tsx';
export { Card, CardHeader, Stat, TitledCard } from './Card.tsx';
export { Badge, StatusBadge, Tag } from './Labels.tsx';
export { ColourChip, ColourPicker } from './Colours.tsx';
export { CATEGORY_SWATCHES, validColour } from './swatches.ts';
export { FitText } from './FitText.tsx';

// Periods and dates in words
export {
  customRange,
  type DateRange,
  presetRange,
  RANGE_PRESETS,
  rangeLabel,
  useDateRange,
} from './dateRange.ts';
export { DateRangePicker } from './DateRangePicker.tsx';
export * from './dateWords.ts';

// Pictures, people and marks
export { logoSrc } from './storedImage.ts';
export { ProductThumb } from './ProductThumb.tsx';
export { ImageViewer, ZoomableImage } from './ImageViewer.tsx';
export { Avatar, AvatarPicture, initialsOf, squarePicture } from './Avatar.tsx';
export { BrandMark } from './BrandMark.tsx';
export { PoweredBy, ZorvalineLogo, ZorvalineMark } from './ProductMark.tsx';

// State, screen sizes and sound
export { useDebounced, useDerivedState, useResetOnChange, useRootAttribute } from './hooks.ts';
export { useWidth } from './useWidth.ts';
export { type KeypadKeysOptions, type PadKey, useKeypadKeys } from './useKeypadKeys.ts';
export { useShortScreen, useSurface, useSurfaceAttribute } from '../theme/screen.ts';
export { playCue, pressCue, useSound } from '../theme/sound/playCue.ts';
export { moveToNeighbour, moveWithArrows } from './arrowKeys.ts';
export { beginImageUpload, useImageUploading } from '../core/uploads.ts';
export { classes } from './classes.ts';
export { installPageBehaviours } from './install.ts';
