/**
 * Gives brief names for what a printer prints and for how it is reached, short enough to stand
 * beside other details. The last part of each key is a code such as "receipt" or "usb", while the
 * value is the wording people read. The wording can change freely, but a changed code makes a
 * different key.
 */
export const settingsPrinters = {
  'settings.printers.kind_short.receipt': 'Receipts',
  'settings.printers.kind_short.kitchen': 'Kitchen',
  'settings.printers.kind_short.label': 'Labels',
  'settings.printers.kind_short.a4': 'A4',
  'settings.printers.connection_short.system': 'This computer',
  'settings.printers.connection_short.network': 'Network',
  'settings.printers.connection_short.usb': 'USB',
  'settings.printers.connection_short.preview': 'Preview only',
} as const;
