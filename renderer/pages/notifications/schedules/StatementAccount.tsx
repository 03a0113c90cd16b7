/*
 * Lets the user pick the customer or the supplier for an account statement, and hands the choice
 * to the parent as the report's params. Nothing is kept here: the ids come in as `value` and each
 * choice goes out through `onChange`. Either field is left out for a user who may not see that
 * kind of account.
 */
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { CustomerChoice, SupplierChoice, useSeesSuppliers } from '../../../features/quickCreate/index.ts';
import { Columns, Field } from '../../../kit/index.ts';

/**
 * Each choice replaces the whole object, so picking a supplier drops the customer and the other
 * way round. Choosing none in either field gives {}.
 */
type Account = { customerId?: number; supplierId?: number };
type Props = { value: Account; onChange: (account: Account) => void };

/** Whose account statement is sent: one customer's or one supplier's. */
export function StatementAccount({ value: { customerId, supplierId }, onChange }: Props) {
  const { t } = useT();
  const { can } = useApp();
  const hasSuppliers = useSeesSuppliers();
  // `CustomerChoice` is given the customer's record, while the supplier field takes a bare id,
  // hence this lookup. The id 0 only fills the argument while the query is disabled.
  const customer = useQuery('customers.get', { id: customerId ?? 0 }, { enabled: Boolean(customerId) }).data;
  const none = t('common.quick_create.none');
  return (
    <Columns>
      {can('customer.view') && (
        <Field name="customerId" label={t('reports.filter.customer')}>
          <CustomerChoice
            existing
            none={none}
            placeholder={none}
            value={(customerId && customer) || null}
            onChange={(chosen) => onChange(chosen ? { customerId: chosen.id } : {})}
          />
        </Field>
      )}
      {hasSuppliers && (
        <Field name="supplierId" label={t('reports.filter.supplier')}>
          <SupplierChoice
            existing
            none={none}
            placeholder={none}
            value={supplierId ?? null}
            onChange={(id) => onChange(id ? { supplierId: id } : {})}
          />
        </Field>
      )}
    </Columns>
  );
}
