/*
 * Defines the filters, the query and the columns of the customer list, which the page puts
 * together. The filter values come first; listQuery turns them into a request with a default
 * order, and useCustomerColumns picks the columns that suit the same view. The owing, duplicates
 * and loyalty views differ in both order and columns, so a new view usually touches all three
 * steps.
 */
import type { CustomerGroup, CustomerListRow } from '../../../main/services/customers/records.ts';
import { DEBT_BUCKETS } from '../../../shared/receivables/credit.ts';
import { useApp } from '../../core/app.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { ColourChip, filter, type ListColumn, useAddress, useFilters } from '../../kit/index.ts';
import { TierTag } from './LoyaltyCard.tsx';

/**
 * The owing and duplicates toggles share the address parameter 'filter', which is read as one
 * value, so the two views exclude each other. Loyalty has its own parameter, 'view', and can be on
 * together with either of them.
 */
export function useCustomerFilters(groups: readonly CustomerGroup[]) {
  const { t } = useT();
  const hasLoyalty = useApp((app) => app.moduleOn('loyalty'));
  // Read straight from the address because the filter values don't exist yet: this decides which
  // of the filters are hidden while they are being defined.
  const view = useAddress().params.get('filter');
  return useFilters({
    search: filter.search({ placeholder: t('customers.list.search_placeholder') }),
    withBalance: filter.toggle({ label: t('customers.list.owing'), param: 'filter', on: 'owing' }),
    // Only a finding on the dashboard leads to these.
    duplicates: filter.toggle({
      label: t('customers.list.duplicates'),
      hidden: view !== 'duplicates',
      param: 'filter',
      on: 'duplicates',
    }),
    order: filter.select({
      label: t('customers.list.sort'),
      hidden: view !== 'owing',
      initial: 'balance',
      options: [
        { value: 'balance', label: t('customers.list.sort_balance') },
        { value: 'oldest_due', label: t('customers.list.sort_oldest_due') },
        { value: 'name', label: t('customers.list.sort_name') },
      ],
    }),
    groupId: filter.record({
      label: t('customers.list.group_filter'),
      hidden: groups.length === 0,
      all: t('customers.list.every_group'),
      records: groups,
      name: (group) => group.name,
    }),
    loyalty: filter.toggle({
      label: t('customers.list.loyalty_members'),
      hidden: !hasLoyalty,
      param: 'view',
      on: 'loyalty',
    }),
  });
}

type View = ReturnType<typeof useCustomerFilters>['values'];

/** The order is that of the view, until a column heading is chosen. */
export function listQuery({ order, ...query }: View) {
  // Checked first, so points win over the balance order when loyalty and owing are both on. The
  // chosen order is left out of the query, as sort and dir take its place.
  if (query.loyalty) return { ...query, sort: 'points', dir: 'desc' } as const;
  // The largest debt comes first, while dates and names run upwards: 'balance' gives desc,
  // 'oldest_due' and 'name' give asc.
  if (query.withBalance) return { ...query, sort: order, dir: order === 'balance' ? 'desc' : 'asc' } as const;
  return query;
}

type Column = ListColumn<CustomerListRow>;

/**
 * A missing amount counts as 0 through the default, so both show a dash. Negative amounts are
 * still written as money.
 */
const moneyOrDash = (amount = 0) => (amount === 0 ? '—' : money(amount));

/**
 * Builds the columns for one view. A column that doesn't apply is left in the array as false,
 * which the return type allows for.
 */
export function useCustomerColumns(
  rows: readonly CustomerListRow[],
  { withBalance: owing, duplicates, loyalty, hasGroups }: View & { hasGroups: boolean },
): (Column | false)[] {
  const { t } = useT();
  const hasLoyalty = useApp((app) => app.moduleOn('loyalty'));
  const custom = useCustomColumns('customers', rows);
  // One money column for each age band of a debt. They are built on every render but join the list
  // only in the owing view.
  const bands = DEBT_BUCKETS.map((band): Column => {
    // Money in the youngest band, b0_30, is not marked as late, whatever the amount. In the other
    // bands anything but zero is, and it then gets bold type and the bad tone; a row without
    // ageing shows dashes.
    const isLate = (row: CustomerListRow) => band !== 'b0_30' && Boolean(row.ageing?.[band]);
    return {
      title: t(`customers.receivables.age.${band}`),
      as: 'money',
      cell: (row) =>
        isLate(row) ? <strong>{money(row.ageing?.[band])}</strong> : moneyOrDash(row.ageing?.[band]),
      tone: (row) => isLate(row) && 'bad',
      phone: 'hidden',
    };
  });
  return [
    { title: t('customers.column.name'), field: 'name' },
    {
      title: t('customers.column.phone'),
      field: 'phone',
      as: 'code',
      // The dash stays plain text, which a phone leaves out.
      cell: (row) => (row.phone ? <bdi dir="ltr">{row.phone}</bdi> : '—'),
      phone: 'bare',
    },
    duplicates && { title: t('customers.form.email'), field: 'email' },
    { title: t('customers.column.code'), field: 'code', as: 'code', phone: 'hidden' },
    hasGroups && {
      title: t('customers.column.group'),
      field: 'group_name',
      cell: (row) =>
        row.group_name ? (
          <ColourChip small colour={row.group_color}>
            {row.group_name}
          </ColourChip>
        ) : (
          '—'
        ),
    },
    hasLoyalty && { title: t('customers.column.points'), field: 'loyalty_points', as: 'number' },
    hasLoyalty &&
      loyalty && {
        title: t('customers.column.tier'),
        cell: (row) => <TierTag points={row.loyalty_points} />,
        phone: 'bare',
      },
    {
      title: t('customers.column.balance'),
      field: 'account_balance',
      as: 'money',
      // Warns only when the customer owes something; a balance of zero or below keeps the plain
      // tone.
      tone: (row) => row.account_balance > 0 && 'warn',
      phone: 'end',
    },
    ...(owing ? bands : []),
    owing && {
      title: t('customers.receivables.oldest_due'),
      field: 'oldest_due',
      as: 'date',
      // There are three cases: an overdue date in bold, a date that is not overdue in plain type,
      // and a dash when there is no date.
      cell: ({ oldest_due, overdue }) =>
        overdue ? <strong>{date(oldest_due)}</strong> : oldest_due ? date(oldest_due) : '—',
      tone: (row) => Boolean(row.overdue) && 'bad',
    },
    {
      title: t('customers.column.credit_limit'),
      field: 'credit_limit',
      as: 'money',
      cell: (row) => moneyOrDash(row.credit_limit),
      phone: 'hidden',
    },
    ...custom,
    { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
  ];
}
