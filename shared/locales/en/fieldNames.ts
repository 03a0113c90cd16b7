/** Fields of records whose columns have no heading in a report, or one that means something else there. */
export const fieldNames = {
  'common.field_name.barcode': 'Barcode',
  'common.field_name.code': 'Code',
  'common.field_name.currency': 'Currency',
  'common.field_name.email': 'Email',
  'common.field_name.label': 'Label',
  'common.field_name.name': 'Name',
  'common.field_name.notes': 'Notes',
  'common.field_name.password': 'Password',
  'common.field_name.quantity': 'Quantity',
  'common.field_name.title': 'Title',
  'common.field_name.username': 'Username',
} as const;
