import type { PosBridge } from '../../bridge/pos.ts';
import type { Answers } from '../../main/ipc/answers.ts';
import type { FormField } from '../../main/services/customFields/records.ts';
import type { CustomFieldConfig, CustomFieldValues } from '../../shared/customFields/definition.ts';
import type { CustomFieldType } from '../../shared/customFields/types.ts';
import { words } from './content.ts';

/** Answers the few requests that controls of the gallery make, where no real shop stands behind the page. */
export function openSampleShop(): void {
  // A bridge that is already there is left alone, and a second call changes nothing.
  if (window.pos) return;
  const pos: PosBridge = {
    platform: 'linux',
    // Subscribers still get a function to unsubscribe with, though no event ever comes.
    on: () => () => {},
    chrome: () => {},
    async invoke(channel, payload) {
      // The table is read at the time of the request, which is why it can be declared further
      // down. Going through its own entries keeps inherited names such as `toString` from being
      // taken for a channel.
      const answer = new Map(Object.entries(sampleAnswers)).get(channel);
      // Since `invoke` is async, the caller sees this as a rejected promise. A control that needs
      // a new channel fails here until `sampleAnswers` has an entry for it.
      if (!answer) throw { name: 'PosError', code: 'sample', message: `The gallery has no ${channel}` };
      return answer(payload as never);
    },
    offline: {
      status: async () => ({ available: true, enabled: false }),
      async enable({ password }) {
        if (password !== 'open sesame') throw { name: 'PosError', code: 'sample', message: 'Wrong password' };
      },
      disable: async () => {},
      export: async () => {},
    },
  };
  Object.assign(window, { pos });
}

const category = {
  id: 1,
  uuid: 'tea',
  name: 'Tea',
  parent_id: null,
  color: null,
  sort_order: 0,
  printer_profile_id: null,
};

const clients = [
  { id: 1, name: 'Amina Yusuf', code: 'CUS-00001', phone: '0803 555 0101' },
  { id: 2, name: 'Amara Okafor', code: 'CUS-00002', phone: null },
];

/**
 * Prices become whole hundredths. The rounding matters because 19.99 * 100 is 1998.9999999999998
 * in floating point, which becomes 1999. The names are the English ones whatever language the
 * gallery shows, and the match on `tea` is case-sensitive.
 */
const products = words('en').products.map(({ name, code, price }, place) => ({
  id: place + 1,
  name,
  sku: `SKU-${place + 1}`,
  barcode: code,
  selling_price: Math.round(price * 100),
  variant_count: name.includes('tea') ? 2 : 0,
  variants_from: null,
}));

let answers: CustomFieldValues = { aisle: '4 B', deposit: 125_000, since: '2026-03-14', organic: false };

/**
 * `sampleField` is a function declaration, so it can be called here above the place where it is
 * written.
 */
const fields = [
  sampleField('aisle', 'Aisle', 'text', { required: true, show_in_list: true }),
  sampleField('deposit', 'Supplier deposit', 'currency', { show_in_list: true }),
  sampleField('since', 'Sold since', 'date', { show_in_list: true }),
  sampleField('organic', 'Organic', 'toggle'),
  sampleField('contract', 'Contract', 'file'),
];

/**
 * A payload typed `never` lets each handler declare the shape it expects; `invoke` casts to match,
 * so nothing checks the shape at run time.
 */
const sampleAnswers: { [channel in keyof Answers]?: (payload: never) => unknown } = {
  'categories.list': () => [category],
  'categories.save': ({ custom_fields }: { custom_fields: CustomFieldValues }) => {
    // Kept so that `customFields.values` and `customFields.valuesFor` give back what was just
    // saved. The latter files it under `tea`, the `uuid` of the one category.
    answers = custom_fields;
    return [category];
  },
  'units.list': () => [{ id: 1, name: 'Kilogram' }],
  'products.save': (product: { name: string }) => product,
  'products.search': ({ q = '' }: { q?: string }) =>
    products.filter(({ name, sku, barcode }) =>
      `${name} ${sku} ${barcode}`.toLowerCase().includes(q.toLowerCase()),
    ),
  'products.variants': () =>
    ['Jasmine', 'Mint'].map((name, id) => ({ id, name, sku: `TEA-${id}`, is_active: 1 })),
  'customers.search': ({ q = '' }: { q?: string }) =>
    clients.filter(({ name }) => name.toLowerCase().includes(q.toLowerCase())),
  'customers.save': (customer: { name: string }) => customer,
  'suppliers.save': (supplier: { name: string }) => supplier,
  'customFields.form': () => fields,
  'customFields.values': () => ({ fields, values: answers }),
  'customFields.valuesFor': () => ({ tea: answers }),
};

function sampleField(
  field_key: string,
  label: string,
  field_type: CustomFieldType,
  config: CustomFieldConfig = {},
): FormField {
  return {
    uuid: field_key,
    module: 'categories',
    field_key,
    label,
    field_type,
    config,
    options: [],
    sort_order: 0,
    visible_roles: [],
    editable_roles: [],
    is_active: true,
    created_at: '',
    updated_at: '',
    editable: true,
  };
}
