/** Small dialogs that make a record on the spot, for the screen that needs it. */

export { QuickProductDialog, type QuickProductDialogProps } from './QuickProductDialog.tsx';
