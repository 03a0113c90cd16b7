import { PackageCheck } from 'lucide-react';
import { useState } from 'react';
import type { ReorderSuggestion } from '../../../main/services/purchasing/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Checkbox,
  EmptyState,
  FormDrawer,
  LineItems,
  Loaded,
  NumberInput,
  Pagination,
  Select,
  SelectField,
  useForm,
  useResetOnChange,
} from '../../kit/index.ts';
import './purchases.css';

const COVER_DAYS = [7, 14, 21, 30, 45, 60];
/** A large shop has thousands of suggestions, each with a list of suppliers. */
const PAGE_SIZE = 50;

type ReorderChoice = { ticked: boolean; quantity: string; supplier_id: number | null };
type Row = ReorderSuggestion & ReorderChoice;
type Props = { coverDays: number; onCoverDays: (days: number) => void; onClose: () => void };

/** Turns the reorder suggestions into draft orders, one for each supplier. */
export function ReorderSheet({ coverDays, onCoverDays, onClose }: Props) {
  const { t } = useT();
  // Not live: every sale would bring new suggestions, and with them the choices would start again.
  const suggestions = useQuery('purchasing.reorderSuggestions', { days: 30, coverDays }, { live: false });
  const [page, setPage] = useState(1);
  const form = useForm({
    initial: () => ({ changes: {} as Record<number, Partial<ReorderChoice>> }),
    save: () =>
      call('purchasing.draftReorders', {
        lines: chosen.map(({ product_id, supplier_id, quantity, unit_cost, tax_rate, unit_id }) => {
          return { product_id, supplier_id, quantity: readNumber(quantity)!, unit_cost, tax_rate, unit_id };
        }),
      }),
    done: ({ orders }) => ({
      title: t('purchasing.reorder.drafted', { count: orders.length }),
      body: orders.map((order) => `${order.po_number} · ${order.supplier_name}`).join('\n'),
    }),
    failed: t('purchasing.reorder.failed'),
    onClose,
  });
  useResetOnChange(coverDays, () => {
    form.reset();
    setPage(1);
  });

  const { changes } = form.values;
  const rows: Row[] = (suggestions.data ?? []).map((suggestion) => ({
    ...suggestion,
    ticked: true,
    quantity: String(suggestion.suggested),
    // A supplier without a name was deleted.
    supplier_id: suggestion.supplier_name === null ? null : suggestion.supplier_id,
    ...changes[suggestion.product_id],
  }));
  const chosen: Row[] = rows.filter(({ ticked, quantity }) => ticked && (readNumber(quantity) ?? 0) > 0);

  return (
    <FormDrawer
      form={form}
      widthPx={1080}
      title={t('purchasing.reorder.title')}
      description={t('purchasing.reorder.description')}
      saveLabel={
        chosen.length > 0
          ? t('purchasing.reorder.draft_count', { count: chosen.length })
          : t('purchasing.reorder.draft')
      }
      canSave={chosen.length > 0}
      enterSaves={false}
    >
      <SelectField
        className="reorder-cover"
        label={t('purchasing.reorder.cover')}
        value={coverDays}
        onChange={onCoverDays}
        options={COVER_DAYS.map((count) => ({ value: count, label: t('purchasing.days', { count }) }))}
      />
      <Loaded query={suggestions}>
        {() =>
          rows.length === 0 ? (
            <EmptyState
              icon={PackageCheck}
              title={t('purchasing.reorder.empty')}
              message={t('purchasing.reorder.empty_hint')}
            />
          ) : (
            <ReorderLines
              rows={rows.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE)}
              onChange={({ product_id }, patch) =>
                form.set({ changes: { ...changes, [product_id]: { ...changes[product_id], ...patch } } })
              }
            />
          )
        }
      </Loaded>
      {rows.length > PAGE_SIZE && (
        <Pagination page={page} pageSize={PAGE_SIZE} total={rows.length} onPage={setPage} />
      )}
    </FormDrawer>
  );
}

type LinesProps = { rows: readonly Row[]; onChange: (row: Row, patch: Partial<ReorderChoice>) => void };

function ReorderLines({ rows, onChange }: LinesProps) {
  const { t, tk } = useT();
  const suppliers = useQuery('suppliers.list', { pageSize: 200 }).data?.rows ?? [];
  const options = suppliers.map(({ id, name }) => (
    <option key={id} value={id}>
      {name}
    </option>
  ));
  const isListed = (row: Row) =>
    row.supplier_id === null || suppliers.some(({ id }) => id === row.supplier_id);

  return (
    <div className="reorder-lines">
      <LineItems
        label={t('purchasing.reorder.title')}
        lines={rows}
        lineKey={(row) => row.product_id}
        columns={[
          {
            header: t('purchasing.col.item'),
            cell: (row) => {
              const cost = money(row.unit_cost);
              return (
                <Checkbox
                  aria-label={t('purchasing.reorder.include', { name: row.name })}
                  label={row.name}
                  hint={
                    row.unit && row.unit_factor !== 1
                      ? t('purchasing.reorder.last_cost_per', { cost, unit: row.unit })
                      : t('purchasing.reorder.last_cost', { cost })
                  }
                  checked={row.ticked}
                  onChange={() => onChange(row, { ticked: !row.ticked })}
                />
              );
            },
          },
          {
            header: t('purchasing.reorder.on_hand'),
            numeric: true,
            width: 80,
            cell: (row) => <bdi dir="ltr">{number(row.on_hand)}</bdi>,
          },
          {
            header: t('purchasing.reorder.per_day'),
            numeric: true,
            width: 80,
            cell: (row) => number(row.per_day, 2),
          },
          {
            header: t('purchasing.reorder.why'),
            cell: (row) => tk(row.reason_key, row.reason_params, row.reason),
          },
          {
            header: t('purchasing.col.supplier'),
            width: 210,
            cell: (row) => (
              <Select
                aria-label={t('purchasing.reorder.supplier_for', { name: row.name })}
                value={row.supplier_id ?? ''}
                onChange={(event) => onChange(row, { supplier_id: Number(event.target.value) || null })}
              >
                <option value="">{t('purchasing.reorder.choose')}</option>
                {!isListed(row) && <option value={row.supplier_id ?? ''}>{row.supplier_name}</option>}
                {options}
              </Select>
            ),
          },
          {
            header: t('purchasing.reorder.order'),
            width: 140,
            cell: (row) => (
              <div className="quantity-with-unit">
                <NumberInput
                  aria-label={t('purchasing.reorder.quantity_for', { name: row.name })}
                  value={row.quantity}
                  onChange={(quantity) => onChange(row, { quantity })}
                />
                {row.unit && <span>{row.unit}</span>}
              </div>
            ),
          },
        ]}
      />
    </div>
  );
}
