/**
 * The kit: every control that a screen is made of. A screen that needs a new one adds it here.
 * Colours, spacing and type come from `renderer/theme`; `npm run gallery` shows everything.
 */

// Buttons and icons
export { Button, type ButtonProps } from './Button.tsx';
// Figures and labels
export { Card, CardHeader, Stat } from './Card.tsx';

// Forms
export { Checkbox, Select, Toggle } from './Choices.tsx';
// Panels, questions and messages
export { type ConfirmOptions, ConfirmProvider, useConfirm } from './Confirm.tsx';
// Odds and ends
export { classes } from './classes.ts';
export { Field, FormGrid, useFieldLabel } from './Field.tsx';
export { Icon, type IconType } from './Icon.tsx';
export { Input, SecretInput, Textarea } from './Input.tsx';
export { Badge, StatusBadge, Tag } from './Labels.tsx';

// Lists
export { Pagination } from './Pagination.tsx';
export { SearchInput } from './SearchInput.tsx';
export { Drawer, Modal, Sheet } from './Sheet.tsx';
export { EmptyState, ErrorState, Notice, Spinner, TableSkeleton } from './states.tsx';
export { Table } from './Table.tsx';
export { type ToastLevel, type ToastMessage, ToastProvider, useToast } from './Toast.tsx';
export { beginImageUpload, useImageUploading } from './uploads.ts';
