// To add words, put them in your domain's file: "namespace.area.item" with the English as it is shown.
// A new file is joined in the index of its namespace. What stands in braces becomes a parameter that the type
// checker asks for: 'sales.list.void_done': 'Sale {number} cancelled'.

import { ai } from './ai.ts';
import { auth } from './auth.ts';
import { business } from './business/index.ts';
import { common } from './common.ts';
import { controls } from './controls.ts';
import { customers } from './customers.ts';
import { dashboard } from './dashboard/index.ts';
import { errors } from './errors/index.ts';
import { expenses } from './expenses.ts';
import { fashion } from './fashion/index.ts';
import { fieldNames } from './fieldNames.ts';
import { fileDialogs } from './fileDialogs.ts';
import { finance } from './finance.ts';
import { guide } from './guide.ts';
import { help } from './help.ts';
import { hr } from './hr/index.ts';
import { inventory } from './inventory/index.ts';
import { nav } from './nav.ts';
import { notifications } from './notifications.ts';
import { onboarding } from './onboarding.ts';
import { pos } from './pos/index.ts';
import { printing } from './printing/index.ts';
import { products } from './products/index.ts';
import { purchasing } from './purchasing.ts';
import { recordNames } from './recordNames.ts';
import { reports } from './reports/index.ts';
import { restaurant } from './restaurant/index.ts';
import { sales } from './sales/index.ts';
import { settings } from './settings/index.ts';
import { shell } from './shell.ts';
import { staff } from './staff/index.ts';
import { trades } from './trades/index.ts';
import { translations } from './translations.ts';

/** Every English text by its key, one namespace after the other. */
export const EN = {
  ...common,
  ...recordNames,
  ...fieldNames,
  ...controls,
  ...nav,
  ...shell,
  ...fileDialogs,
  ...auth,
  ...onboarding,
  ...settings,
  ...translations,
  ...pos,
  ...sales,
  ...products,
  ...inventory,
  ...customers,
  ...purchasing,
  ...finance,
  ...expenses,
  ...reports,
  ...dashboard,
  ...staff,
  ...restaurant,
  ...trades,
  ...fashion,
  ...printing,
  ...errors,
  ...business,
  ...notifications,
  ...help,
  ...guide,
  ...ai,
  ...hr,
} as const;
