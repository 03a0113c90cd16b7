/*
 * Lists products with the units they convert to, and edits the units of one product in a drawer.
 * Each row carries all its units in one array, which two small helpers split into the stock unit
 * and the others; the table, the row action and the drawer rely on that split. Choosing a row sets
 * it as edited, which mounts the drawer with a form filled from its units. Saving goes through
 * saveProductUnits, which is also handed the confirm dialog.
 */
import { Pencil, Scale } from 'lucide-react';
import type { ProductUnit, ProductUnitsRow } from '../../../main/services/inventory/records.ts';
import { useApp } from '../../core/app.ts';
import { dotted, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import {
  ProductUnitsEditor,
  rowsFrom,
  saveProductUnits,
  unitLabel,
  unitName,
} from '../../features/stock/index.ts';
import {
  FormDrawer,
  filter,
  List,
  Row,
  Tag,
  useConfirm,
  useEditedRow,
  useFilters,
  useForm,
} from '../../kit/index.ts';

/**
 * Undefined when no unit is marked as the stock unit, so callers have to allow for that. If
 * several were marked, the first would be taken.
 */
const stockUnitOf = (row: ProductUnitsRow) => row.units.find((unit) => unit.is_stock);
const otherUnitsOf = (row: ProductUnitsRow) => row.units.filter((unit) => !unit.is_stock);

/** The units that each product is bought and issued in, beside the one that it is stocked in. */
export default function UnitConversionsPage() {
  const { t } = useT();
  const mayEdit = useApp((app) => app.can('product.edit'));
  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.units.search') }),
    only_converted: filter.toggle({ label: t('inventory.units.only_converted'), initial: true }),
  });
  // Trimmed so that mere spaces count as no search; they would otherwise switch off the filter for
  // converted products.
  const search = filters.values.search.trim();
  // A search looks through all products: it is how one without other units is found.
  const query = useQuery(
    'productUnits.table',
    { search: search || null, only_converted: filters.values.only_converted && !search },
    { keepPrevious: true },
  );
  // Holds the row whose drawer is open, matched by product_id.
  const [edited, setEdited] = useEditedRow(query.data, ({ product_id }) => product_id);

  // Parts that do not apply are falsy here, so a unit that is no default for buying or issuing
  // shows just its conversion.
  const unitText = (unit: ProductUnit, row: ProductUnitsRow) =>
    dotted(
      conversionText(unit, stockUnitOf(row)),
      unit.is_purchase_default && t('inventory.units.buy'),
      unit.is_issue_default && t('inventory.units.issue'),
    );

  return (
    <Page title={t('inventory.units.title')} description={t('inventory.units.lead')}>
      <List
        query={query}
        rows={query.data}
        label={t('inventory.units.title')}
        filters={filters}
        rowKey={(row) => row.product_id}
        columns={[
          {
            title: t('inventory.levels.column.product'),
            field: 'name',
            // Shows a dash if the product has no stock unit, or one without a name.
            sub: (row) =>
              dotted(row.sku, t('inventory.units.stocked_in', { unit: unitName(stockUnitOf(row)) || '—' })),
          },
          {
            title: t('inventory.units.conversions'),
            phone: 'bare',
            // Each tag is isolated with bdi, so that unit names in another script do not reorder
            // the numbers and the equals sign.
            cell: (row) => (
              <Row gap="xs">
                {otherUnitsOf(row).map((unit) => (
                  <Tag key={unit.unit_id}>
                    <bdi>{unitText(unit, row)}</bdi>
                  </Tag>
                ))}
              </Row>
            ),
          },
        ]}
        rowActions={(row) => {
          // The wording depends on whether there is already another unit to edit, and also goes
          // into the aria-label along with the product name.
          const label = t(otherUnitsOf(row).length > 0 ? 'inventory.units.edit' : 'inventory.units.add');
          // Other units are expressed in terms of the stock unit, so without one there is nothing
          // to convert to. This covers both a missing unit and one without a unit_id.
          const disabled = !stockUnitOf(row)?.unit_id;
          return [
            mayEdit && {
              label,
              ariaLabel: `${label}: ${row.name}`,
              icon: Pencil,
              disabled,
              onClick: () => setEdited(row),
            },
          ];
        }}
        empty={{
          icon: Scale,
          title: t(search ? 'inventory.units.none_found' : 'inventory.units.none_yet'),
          message: t('inventory.units.none_yet_hint'),
        }}
      />
      {edited && <UnitsDrawer product={edited} onClose={() => setEdited(null)} />}
    </Page>
  );
}

/** "1 crate = 24 bottle", or for a unit smaller than the stock unit "20 cup = 1 bag". */
function conversionText(unit: ProductUnit, stock?: ProductUnit): string {
  // The factor says how many stock units one of this unit holds. A factor of 24 gives 1 and 24. A
  // factor of 0.05 is turned over, 1 / 0.05 = 20, which gives 20 and 1 and avoids a fraction such
  // as 0.05 bag. The factor has to be above 0 for this to make sense.
  const [own, inStock] = unit.factor < 1 ? [1 / unit.factor, 1] : [1, unit.factor];
  return `${number(own, 6)} ${unitLabel(unit)} = ${number(inStock, 6)} ${unitLabel(stock)}`;
}

/**
 * Edits a copy of the units as form rows; the list itself is not touched while typing.
 */
function UnitsDrawer({ product, onClose }: { product: ProductUnitsRow; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const confirm = useConfirm();
  // The editor expects the unit's id under the name id, so unit_id is copied there below. Without
  // a unit_id it gets null instead.
  const stock = stockUnitOf(product);
  const form = useForm({
    initial: { rows: rowsFrom(product.units) },
    // A null or undefined result is turned into false, so that the form gets an explicit answer
    // rather than nothing.
    save: async ({ rows }) =>
      (await saveProductUnits(product.product_id, rows, confirm, translator)) ?? false,
    done: t('inventory.units.saved', { product: product.name }),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDrawer
      form={form}
      title={t('inventory.units.editing', { product: product.name })}
      description={t('inventory.units.editing_hint')}
      saveLabel={t('common.actions.save_changes')}
    >
      <ProductUnitsEditor
        stockUnit={stock?.unit_id ? { ...stock, id: stock.unit_id } : null}
        value={form.values.rows}
        onChange={form.field('rows').onChange}
      />
    </FormDrawer>
  );
}
