/** Small dialogs that make a record on the spot, for the screen that needs it, and the picker of a client. */

export { type Client, ClientPicker, type ClientPickerProps } from './ClientPicker.tsx';
export { type ChosenCustomer, CustomerChoice } from './CustomerChoice.tsx';
export type { QuickCreateProps } from './QuickCreateForm.tsx';
export { QuickCustomerAdd } from './QuickCustomerAdd.tsx';
export { QuickCustomerDialog, QuickSupplierDialog } from './QuickPartyDialogs.tsx';
export { QuickProductDialog } from './QuickProductDialog.tsx';
export { SupplierChoice, useSeesSuppliers } from './SupplierChoice.tsx';
