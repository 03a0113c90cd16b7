export const errorsCustomers = {
  'errors.invoices.not_allowed_convert': 'You are not allowed to turn quotes into sales',
} as const;
