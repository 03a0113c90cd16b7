import { fillShop } from '../../main/testing/fillShop.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { BUSINESS_TYPES, type BusinessType } from '../../shared/business/businessTypes.ts';
import { MODULE_KEYS, type ModuleKey } from '../../shared/business/modules.ts';

export interface SampleShopOptions {
  /** Without one, a retail shop that has every other business type beside it. */
  type?: BusinessType;
  /** Switched on beside the business type's own. Without a list, every module that applies. */
  modules?: readonly ModuleKey[];
  empty?: boolean;
}

/** The shop that `npm run dev` and `npm run look` open. */
export async function openSampleShop({ type, modules, empty }: SampleShopOptions = {}): Promise<Shop> {
  const shop = openShop({ type, modules: modules ?? MODULE_KEYS });
  if (!type && !modules) {
    await shop.call('settings.update', {
      extra_business_types: BUSINESS_TYPES.filter((other) => other !== 'retail'),
      modules: Object.fromEntries(MODULE_KEYS.map((key) => [key, true])),
    });
  }
  if (!empty) await fillShop(shop);
  return shop;
}
