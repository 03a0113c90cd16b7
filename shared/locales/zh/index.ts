/*
 * Gathers the Chinese wording of each area of the program into one flat table. Each import is a
 * separate map of full keys, and the spreads copy them side by side, so a lookup needs only the
 * key and not the area it came from.
 */
import { ai } from './ai.ts';
import { auth } from './auth.ts';
import { business } from './business.ts';
import { common } from './common.ts';
import { customers } from './customers.ts';
import { dashboard } from './dashboard.ts';
import { errors } from './errors.ts';
import { fashion } from './fashion.ts';
import { finance } from './finance.ts';
import { help } from './help.ts';
import { hr } from './hr.ts';
import { inventory } from './inventory.ts';
import { nav } from './nav.ts';
import { notifications } from './notifications.ts';
import { onboarding } from './onboarding.ts';
import { pos } from './pos.ts';
import { printing } from './printing.ts';
import { products } from './products.ts';
import { purchasing } from './purchasing.ts';
import { reports } from './reports.ts';
import { restaurant } from './restaurant.ts';
import { sales } from './sales.ts';
import { settings } from './settings.ts';
import { shell } from './shell.ts';
import { staff } from './staff.ts';
import { trades } from './trades.ts';
import { translations } from './translations.ts';

/**
 * Spread order matters only when two maps share a key: the later one wins silently, so an entry in
 * hr would replace the same key from common. Area prefixes such as "staff." keep keys apart. A new
 * area needs both its import and a spread here, or its texts stay out of the table.
 */
export const texts = {
  ...common,
  ...nav,
  ...shell,
  ...auth,
  ...onboarding,
  ...settings,
  ...pos,
  ...translations,
  ...sales,
  ...products,
  ...inventory,
  ...customers,
  ...purchasing,
  ...business,
  ...finance,
  ...reports,
  ...dashboard,
  ...staff,
  ...restaurant,
  ...trades,
  ...fashion,
  ...printing,
  ...errors,
  ...notifications,
  ...help,
  ...ai,
  ...hr,
};
