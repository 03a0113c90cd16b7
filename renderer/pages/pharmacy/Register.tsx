/*
 * Lists what has been dispensed, page by page, with the patient, prescriber and prescription of
 * each line. The filters' values go into the paged query, and its result is spread into the list
 * along with the filters themselves.
 */
import { Pill } from 'lucide-react';
import { useT } from '../../core/language.ts';
import { filter, List, useFilters, usePages } from '../../kit/index.ts';
import { RestrictedBadge } from './RestrictedBadge.tsx';

export function Register() {
  const { t } = useT();
  // The toggle starts switched on, so the list opens with restricted medicines only and the rest
  // appear once it is turned off.
  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.pharmacy.register.search') }),
    restrictedOnly: filter.toggle({ label: t('inventory.pharmacy.register.restricted_only'), initial: true }),
  });
  const lines = usePages('pharmacy', 'pharmacy.register', filters.values);
  return (
    <List
      {...lines}
      label={t('inventory.pharmacy.tab.register')}
      filters={filters}
      empty={{
        icon: Pill,
        title: t('inventory.pharmacy.register.empty_title'),
        message: t('inventory.pharmacy.register.empty_message'),
      }}
      columns={[
        { title: t('inventory.pharmacy.column.when'), field: 'created_at', as: 'dateTime', phone: 'bare' },
        {
          title: t('inventory.pharmacy.column.item'),
          field: 'product_name',
          main: true,
          // The flag is a number, so it is compared with 1; a bare `0 &&` would make React print
          // the 0.
          sub: ({ is_restricted }) => is_restricted === 1 && <RestrictedBadge />,
        },
        { title: t('inventory.pharmacy.column.batch'), field: 'batch_no', as: 'code' },
        { title: t('inventory.pharmacy.column.qty'), field: 'quantity', as: 'number', phone: 'end' },
        {
          title: t('inventory.pharmacy.patient'),
          // The customer stands in where no patient was recorded, as in the waiting orders.
          cell: (line) => line.patient_name ?? line.customer_name ?? '—',
        },
        { title: t('inventory.pharmacy.prescriber'), field: 'prescriber' },
        { title: t('inventory.pharmacy.column.prescription'), field: 'prescription_no' },
        { title: t('inventory.pharmacy.column.dispensed_by'), field: 'user_name' },
      ]}
    />
  );
}
