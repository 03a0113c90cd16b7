/*
 * Holds the report filters' values as text and derives from them the lists to choose from, the
 * parameters for the query and the phrases that tell what is applied. Two tests decide what shows:
 * the report must support the filter and the user must be allowed to choose by it. Customers,
 * suppliers and products have no list here, so their names are kept beside the values when they
 * are picked.
 */
import { useState } from 'react';
import {
  FILTER_PARAMS,
  type ReportParams,
  type ValueFilter,
  WAREHOUSE_MOVEMENT_TYPES,
} from '../../../shared/reports/report.ts';
import { reportActor } from '../../../shared/reports/wording.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useSeesSuppliers } from '../../features/quickCreate/index.ts';

type Choice = { id: number | string; name: string; text?: string };
export type FilterSelect = { filter: ValueFilter; label: string; all: string; choices: readonly Choice[] };
export type ReportFilters = ReturnType<typeof useReportFilters>;

const VALUE_FILTERS = Object.keys(FILTER_PARAMS) as ValueFilter[];

/** The filters' values outlive a change of report; only those that the current one supports are shown and sent. */
export function useReportFilters(supports: (filter: ValueFilter) => boolean, actorWord: string | undefined) {
  const translator = useT();
  const { t, tk, locale } = translator;
  const { can } = useApp();
  const hasSuppliers = useSeesSuppliers();
  const [values, setValues] = useState<Partial<Record<ValueFilter, string>>>({});
  /** Of those that are found by typing. */
  const [names, setNames] = useState<Partial<Record<ValueFilter, string>>>({});

  // The Record type demands an entry for every filter, so a new one doesn't compile until its
  // permission is decided here.
  const mayChoose: Record<ValueFilter, boolean> = {
    branch: true,
    user: can('users.manage'),
    category: can('product.view'),
    customer: can('customer.view'),
    supplier: hasSuppliers,
    payment: true,
    account: can('accounting.view'),
    warehouse: can('inventory.view'),
    product: true,
    movement: true,
  };
  const shows = (filter: ValueFilter) => supports(filter) && mayChoose[filter];
  // Ties each list's query to its filter, so that a list is not asked for when the report or the
  // user has no use for it.
  const whileShown = (filter: ValueFilter) => ({ enabled: shows(filter), live: false });
  const branches = useQuery('branches.list', undefined, whileShown('branch')).data;
  const users = useQuery('users.list', undefined, whileShown('user')).data;
  const categories = useQuery('categories.list', undefined, whileShown('category')).data;
  const methods = useQuery('settings.listPaymentMethods', undefined, whileShown('payment')).data;
  const accounts = useQuery('accounting.accounts', { balances: false }, whileShown('account')).data;
  const warehouses = useQuery('inventory.warehouses', undefined, whileShown('warehouse')).data;

  const actor = reportActor(translator, actorWord);
  // Choices may be undefined or null while a query has no data, and become an empty list. Product
  // is excluded by type because it is reported through `showsProduct` instead.
  const select = (
    filter: Exclude<ValueFilter, 'product'>,
    all: string,
    choices?: readonly Choice[] | null,
  ): FilterSelect => ({
    filter,
    label: filter === 'user' ? actor : t(`reports.filter.${filter}`),
    all,
    choices: choices ?? [],
  });
  const selects = [
    select('branch', t('reports.filter.all_branches'), branches),
    select(
      'user',
      t('reports.filter.all_actor', { actor: actor.toLocaleLowerCase(locale) }),
      users?.map(({ id, full_name }) => ({ id, name: full_name })),
    ),
    select('category', t('reports.filter.all_categories'), categories),
    select('customer', t('reports.filter.all_customers')),
    select('supplier', t('reports.filter.all_suppliers')),
    select('payment', t('reports.filter.all_payments'), methods),
    select(
      'account',
      t('reports.filter.every_account'),
      accounts?.map(({ code, name }) => ({ id: code, name, text: `${code} · ${name}` })),
    ),
    select('warehouse', t('reports.filter.all_warehouses'), warehouses),
    select(
      'movement',
      t('reports.filter.every_movement'),
      WAREHOUSE_MOVEMENT_TYPES.map((id) => ({ id, name: tk(`business.status.${id}`, undefined, id) })),
    ),
  ];

  // An empty string counts as no choice, which is how `pick` unsets a filter.
  const inForce = VALUE_FILTERS.flatMap((filter) => {
    const value = values[filter];
    return value && supports(filter) ? { filter, value } : [];
  });
  // Account codes and movement types stay text, and other values are ids sent as numbers: "7"
  // becomes 7, while an account code "0100" keeps its leading zero.
  const params: ReportParams = Object.fromEntries(
    inForce.map(({ filter, value }) => [
      FILTER_PARAMS[filter],
      filter === 'account' || filter === 'movement' ? value : Number(value),
    ]),
  );
  const set = (filter: ValueFilter, value: string) => setValues({ ...values, [filter]: value });

  return {
    params,
    values,
    selects: selects.filter(({ filter }) => shows(filter)),
    showsProduct: shows('product'),
    /** What was found by typing. */
    picked(filter: ValueFilter) {
      const value = values[filter];
      return value ? { id: Number(value), name: names[filter] ?? '' } : null;
    },
    applied: inForce.map(({ filter, value }) => {
      const chosen = selects
        .find((one) => one.filter === filter)
        ?.choices.find(({ id }) => String(id) === value);
      // The name comes from the list, then from what was picked by typing. The bare value is the
      // last resort, for instance while the list is still loading.
      const name = chosen?.name ?? names[filter] ?? value;
      return { filter, text: tk(`reports.applied.${filter}`, { name, actor }) };
    }),
    set,
    pick(filter: ValueFilter, found: { id: number; name: string } | null | undefined) {
      // Finding nothing stores an empty value, so `picked` returns null and the parameter
      // disappears.
      set(filter, String(found?.id ?? ''));
      setNames({ ...names, [filter]: found?.name });
    },
    // The names may stay behind, since `picked` and `applied` look at the value first.
    clear: () => setValues({}),
  };
}
