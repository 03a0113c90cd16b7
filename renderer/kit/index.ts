// biome-ignore-all assist/source/organizeImports: a contents page stands in the order of its subjects

/**
 * The kit: every control that a screen is made of. A screen that needs a new one adds it here.
 * Colours, spacing and type come from `renderer/theme`; `npm run gallery` shows everything.
 */

// Buttons and icons
export { Button, type ButtonProps, IconButton } from './buttons/Button.tsx';
export { type Action, Actions } from './buttons/Actions.tsx';
export { Dropdown, type DropdownItem, useCloseOutside } from './buttons/Dropdown.tsx';
export { CopyButton } from './buttons/CopyButton.tsx';
export { Popup } from './panels/Popup.tsx';
export { Icon, type IconType } from './buttons/Icon.tsx';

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
export { Field, FormGrid, useFieldLabel, useFieldState } from './inputs/Field.tsx';
export { Input, SecretInput, Textarea } from './inputs/Input.tsx';
export { Checkbox, Select, Toggle } from './choices/Choices.tsx';
export { Slider } from './inputs/Slider.tsx';
export { NumberInput, type NumberInputProps, whyUnreadable } from './numbers/NumberInput.tsx';
export { MoneyInput } from './numbers/MoneyInput.tsx';
export { minorUnits, readAmount, type TypedAmount } from './numbers/readAmount.ts';
export { DateInput, MonthInput } from './dates/DateInput.tsx';
export { DateTimeInput, TimeInput } from './dates/TimeInput.tsx';
export { PriceRuleInput, type PriceRuleInputProps, ruledPrice } from './inputs/PriceRuleInput.tsx';

// Choosing and searching
export { SearchInput } from './choices/SearchInput.tsx';
export { EitherField } from './choices/EitherField.tsx';
export { Segmented, type Tab, Tabs } from './choices/Tabs.tsx';
export { Chip, type ChipOption, ChipRow, Chips, MultiChips, RemovableChip } from './choices/Chips.tsx';
export { ChoiceTile, ChoiceTiles } from './choices/ChoiceTiles.tsx';
export { Combobox, type ComboboxOption } from './choices/Combobox.tsx';
export { Typeahead } from './choices/Typeahead.tsx';
export { matchesAll, wordsFit } from './choices/matches.ts';

// Panels, questions and messages
export { Drawer, Modal, Sheet } from './panels/Sheet.tsx';
export { onceSheetsClose } from './panels/openSheets.ts';
export { type ConfirmOptions, ConfirmProvider, useConfirm } from './panels/Confirm.tsx';
export { ReasonDialog } from './panels/ReasonDialog.tsx';
export { type ToastLevel, type ToastMessage, ToastProvider, useToast } from './panels/Toast.tsx';
export { useAttempt } from './panels/useAttempt.ts';
export { singlePress } from './buttons/singlePress.ts';
export { useEach } from './panels/useEach.tsx';
export { useSavedFile } from './panels/useSavedFile.ts';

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
export { Table } from './tables/Table.tsx';
export { type Column, VirtualTable } from './tables/VirtualTable.tsx';
export { PickBar, PickBox, type Picks, usePicks } from './tables/Picks.tsx';
export { openRow } from './tables/openRow.ts';
export { type SortParams, useServerSort } from './tables/tableSort.ts';
export { sortedBy } from './tables/sortKeys.ts';
export { Pagination } from './tables/Pagination.tsx';
export { DEFAULT_PAGE_SIZE, PAGE_SIZES, usePageSize } from '../theme/pageSize.ts';
export { Loaded } from './Loaded.tsx';
export { EmptyState, ErrorState, Notice, Spinner, TableSkeleton } from './states.tsx';

// Lines of a document, stages and histories
export { type LineColumn, LineItems, type TotalRow, Totals } from './tables/LineItems.tsx';
export { RecordLines } from './tables/RecordLines.tsx';
export { Board, BoardCard, type BoardColumn } from './dragging/Board.tsx';
export { BoardArrows } from './dragging/BoardArrows.tsx';
export { EventHistory, type HistoryEvent } from './EventHistory.tsx';

// Charts
export { type ChartLine, LineChart } from './charts/LineChart.tsx';
export { type Bar, BarList } from './charts/BarList.tsx';
export { ColumnChart } from './charts/ColumnChart.tsx';
export { ProgressBar } from './charts/ProgressBar.tsx';
export { type ChartColour, chartColour, colourInTurn } from './charts/colours.ts';

// Dragging
export { type Drag, usePointerDrag } from './dragging/usePointerDrag.ts';
export { moveItem, useReorder } from './dragging/useReorder.tsx';

// Keypads, scanners and shortcuts
export { NumberPad } from './numbers/NumberPad.tsx';
export { applyPadKey, padValue } from './numbers/padText.ts';
export { QuantityStepper } from './numbers/QuantityStepper.tsx';
export { SearchScanner } from './keyboard/SearchScanner.tsx';
export { SCANNER_GAP_MS, typeInto, useBarcodeScanner } from './keyboard/useBarcodeScanner.ts';
export { type ShortcutMap, useShortcuts } from './keyboard/useShortcuts.ts';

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
} from './dates/dateRange.ts';
export { DateRangePicker } from './dates/DateRangePicker.tsx';
export * from './dates/dateWords.ts';

// Pictures, people and marks
export { logoSrc } from './pictures/storedImage.ts';
export { ProductThumb } from './pictures/ProductThumb.tsx';
export { ImageViewer, ZoomableImage } from './pictures/ImageViewer.tsx';
export { Avatar, AvatarPicture, initialsOf, squarePicture } from './pictures/Avatar.tsx';
export { BrandMark } from './pictures/BrandMark.tsx';
export { PoweredBy, ZorvalineLogo, ZorvalineMark } from './pictures/ProductMark.tsx';

// State, screen sizes and sound
export { useDebounced, useDerivedState, useEditedRow, useResetOnChange, useRootAttribute } from './hooks.ts';
export { useWidth } from './useWidth.ts';
export { type KeypadKeysOptions, type PadKey, useKeypadKeys } from './keyboard/useKeypadKeys.ts';
export { useShortScreen, useSurface, useSurfaceAttribute } from '../theme/screen.ts';
export { playCue, pressCue, useSound } from '../theme/sound/playCue.ts';
export { moveToNeighbour, moveWithArrows } from './keyboard/arrowKeys.ts';
export { beginImageUpload, useImageUploading } from '../core/uploads.ts';
export { classes } from './classes.ts';
export { installPageBehaviours } from './install.ts';
