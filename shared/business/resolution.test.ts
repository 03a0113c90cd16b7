/*
 * Checks how module switches are settled: by requirements, by the types a business uses, and when
 * its main type changes. The expected values are mostly read from the profiles themselves, so
 * changed defaults seldom need changes here.
 */
import { describe, expect, test } from 'vitest';
import { BUSINESS_TYPES, businessTypesInUse } from './businessTypes.ts';
import { modulesApplicableTo } from './moduleScope.ts';
import { type ModuleSwitches, normaliseModules } from './modules.ts';
import { getProfile, modulesForTypeChange, modulesInForce, resolveModules } from './resolution.ts';

describe('modules', () => {
  // `toMatchObject` compares only the switches named in each row; the others may have any value.
  test.each<[string, ModuleSwitches, ModuleSwitches]>([
    ['core modules stay on', { pos: false }, { pos: true }],
    ['a module goes with the one it requires', { inventory: false, serials: true }, { serials: false }],
    ['so does a longer chain', { sync: true, api: true, restaurant: false, kds: true }, { kds: false }],
    ['a required core module never stands in the way', { gym: true, crm: true }, { gym: true, crm: true }],
  ])('%s', (_name, flags, expected) => {
    expect(normaliseModules(flags)).toMatchObject(expected);
  });

  test('no type starts with a module that lacks what it requires, or that is not made for it', () => {
    for (const type of BUSINESS_TYPES) {
      const { modules } = getProfile(type);
      // Normalising again must change nothing, since a difference would mean that a default is on
      // without what it requires.
      expect(normaliseModules(modules), type).toEqual(modules);
      expect(resolveModules(getProfile(type), {}, modulesApplicableTo([type])), type).toEqual(modules);
    }
  });

  test('a saved switch cannot bring a module that serves none of the types in use', () => {
    // The stored switch is the same in both calls; only the extra type differs, and with 'cafe'
    // the restaurant module becomes applicable.
    const inForce = (extra_business_types: string[]) =>
      modulesInForce({ business_type: 'supermarket', extra_business_types, modules: { restaurant: true } });
    expect(inForce([]).restaurant).toBe(false);
    expect(inForce(['cafe']).restaurant).toBe(true);
  });
});

test('a type from outside that no profile has is a general business', () => {
  // 'constructor' is a name that plain objects inherit, so a lookup in an object would find
  // something; the Map does not. An empty string is not nullish, so it reaches the Map, misses and
  // falls back.
  for (const type of [undefined, '', 'constructor', 'casino']) expect(getProfile(type).type).toBe('general');
  expect(businessTypesInUse({ business_type: '', extra_business_types: ['toString'] })).toEqual(['general']);
  expect(businessTypesInUse({ business_type: 'cafe', extra_business_types: ['cafe', 'pharmacy'] })).toEqual([
    'cafe',
    'pharmacy',
  ]);
});

describe('changing the main business type', () => {
  const supermarket = getProfile('supermarket').modules;
  const restaurant = getProfile('restaurant').modules;

  test('starts from the defaults of the new type', () => {
    // With nothing saved there are no choices to carry over. In the next case the saved switches
    // equal the old defaults, which do not count as choices either.
    expect(modulesForTypeChange({}, 'supermarket', 'restaurant')).toEqual(restaurant);
    expect(modulesForTypeChange(supermarket, 'supermarket', 'laundry')).toEqual(
      getProfile('laundry').modules,
    );
  });

  test('keeps what the owner chose where the new type can use it', () => {
    // Both switches differ from the supermarket's defaults, but only accounting applies to a
    // restaurant, so serials falls back to the new default.
    const saved = { ...supermarket, accounting: true, serials: true };
    expect(modulesForTypeChange(saved, 'supermarket', 'restaurant')).toEqual({
      ...restaurant,
      accounting: true,
      serials: false,
    });
  });

  test('leaves on what another type of the business uses', () => {
    const saved = { ...restaurant, pharmacy: true };
    // Pharmacy stays in use beside the new main type, so a saved switch that it uses wins when it
    // is on, even if it was merely a default of the old type, as delivery was for the restaurant.
    const changed = modulesForTypeChange(saved, 'restaurant', 'supermarket', ['pharmacy']);
    expect(changed).toMatchObject({ pharmacy: true, delivery: true, restaurant: false });
  });
});
