/*
 * Plays a small application inside a frame: a list page, a record page and a form drawer. The
 * route picks the page, and one flag in PageSection opens the form over whichever page is showing.
 * Products are rebuilt from the content words on each render and passed down, so a save checks its
 * input but leaves the list as it was.
 */
import { Download, PackageOpen, Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useMatch, useNavigate } from 'react-router';
import { money, number } from '../../core/formatting.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  Card,
  Columns,
  Facts,
  FormDrawer,
  FormGrid,
  filter,
  List,
  MoneyField,
  matchesAll,
  NumberField,
  ProductThumb,
  Stat,
  StatusBadge,
  TextField,
  type TypedAmount,
  useFilters,
  useForm,
  usePageTabs,
  usePicks,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';

type Words = ReturnType<typeof words>;
/**
 * The content's products carry no id of their own for the route to use; PageSection adds one from
 * their position.
 */
type Product = Words['products'][number] & { id: number };

/** A list page, the page of one of its records, and the record's form. */
export function PageSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // Ids start at 1. Prices turn into whole hundredths, and the rounding matters because 19.99 *
  // 100 comes out just under 1999 in floating point.
  const products = w.products.map((product, place) => ({
    ...product,
    id: place + 1,
    price: Math.round(product.price * 100),
  }));
  // On the list route there is no match, so this is Number(undefined), which is NaN and equals no
  // id. A word or an unknown number in the route likewise finds no product, and the list is shown.
  const id = Number(useMatch('/:id')?.params.id);
  const opened = products.find((product) => product.id === id);
  // One flag serves both adding and editing: the form gets the opened product, or undefined on the
  // list page, which makes it an empty form. The editor is mounted only while this is true, so
  // each opening starts from fresh initial values.
  const [editing, setEditing] = useState(false);
  const edit = () => setEditing(true);
  return (
    <div className="gallery-window">
      {opened ? (
        <RecordPage w={w} product={opened} onEdit={edit} />
      ) : (
        <ListPage w={w} products={products} onAdd={edit} />
      )}
      {editing && <Editor w={w} product={opened} products={products} onClose={() => setEditing(false)} />}
    </div>
  );
}

function ListPage({ w, products, onAdd }: { w: Words; products: readonly Product[]; onAdd: () => void }) {
  const navigate = useNavigate();
  const tabs = usePageTabs([
    { key: 'all', label: w.groceries, count: products.length },
    { key: 'stocked', label: w.stock },
  ]);
  const filters = useFilters({
    search: filter.search({ placeholder: w.search }),
    low: filter.toggle({ label: w.lowStock }),
  });
  const { search, low } = filters.values;
  // A row must pass the search, the low-stock switch and the tab together. With low stock on, a
  // product with 3 left shows under both tabs, while one with 0 left shows under the first tab but
  // not under the stocked one.
  const rows = products.filter(
    ({ name, stock }) =>
      matchesAll(name, search) && (!low || stock < 5) && (tabs.active === 'all' || stock > 0),
  );
  const picks = usePicks<Product>(filters.values);
  // Summed over the filtered rows, so the tile above the list and the total under the stock column
  // agree and follow the filters. With no rows it is 0.
  const stock = rows.reduce((sum, row) => sum + row.stock, 0);
  return (
    <Page
      title={w.shop}
      tabs={tabs}
      actions={
        <Actions
          items={[
            { label: w.print, icon: Download, onClick: () => {} },
            { label: w.addProduct, icon: Plus, primary: true, onClick: onAdd },
          ]}
        />
      }
    >
      <Columns least={160}>
        <Stat label={w.sales} value={money(124_050)} foot={w.salesFoot} motif />
        <Stat label={w.stock} value={number(stock)} tone="ok" />
      </Columns>
      <List
        label={w.groceries}
        rows={rows}
        filters={filters}
        columns={[
          { title: w.picture, as: 'picture', cell: () => <ProductThumb size={34} /> },
          { title: w.name, field: 'name', sub: (row) => row.code },
          { title: w.status, field: 'status', as: 'status' },
          { title: w.stock, field: 'stock', as: 'number', total: number(stock) },
          { title: w.price, field: 'price', as: 'money', phone: 'end' },
        ]}
        totalsLabel={w.total}
        onOpen={(row) => navigate(`/${row.id}`)}
        rowActions={() => [{ label: w.remove, icon: Trash2, iconOnly: true, onClick: () => {} }]}
        selection={{
          picks,
          actions: <Actions size="sm" items={[{ label: w.print, onClick: picks.clear }]} />,
        }}
        empty={{ icon: PackageOpen, title: w.emptyTitle, message: w.emptyText }}
      />
    </Page>
  );
}

/**
 * Going back leads to the root route, where PageSection finds no id and shows the list again. The
 * edit button raises the flag held there; this page keeps no state.
 */
function RecordPage({ w, product, onEdit }: { w: Words; product: Product; onEdit: () => void }) {
  return (
    <Page
      back="/"
      title={product.name}
      status={<StatusBadge status={product.status} />}
      description={product.code}
      actions={<Actions items={[{ label: w.edit, icon: Pencil, primary: true, onClick: onEdit }]} />}
    >
      <Card>
        <Facts
          items={[
            { label: w.category, value: w.groceries },
            { label: w.price, value: money(product.price) },
            { label: w.notes, value: w.notesValue },
          ]}
        />
      </Card>
    </Page>
  );
}

type EditorProps = { w: Words; product?: Product; products: readonly Product[]; onClose: () => void };

function Editor({ w, product, products, onClose }: EditorProps) {
  // A new product starts with a null price, not 0, because the check below refuses 0 and an
  // untouched form should not count as having a zero price.
  const form = useForm({
    initial: { name: product?.name ?? '', price: (product?.price ?? null) as TypedAmount, stock: '' },
    // Gives false when the price is acceptable and the message when it is exactly 0. An empty
    // price is null and passes here; the field's required mark covers that case.
    check: ({ price }) => ({ price: price === 0 && w.priceError }),
    async save({ name }) {
      // The record being edited is left out of the comparison, or saving it under its own name
      // would be refused. A new product has no id, so it is compared with all of them. Names must
      // match exactly, including case.
      if (products.some((other) => other.id !== product?.id && other.name === name)) {
        // The code is what ties the error to a field: refusals below maps duplicate to name.
        throw { name: 'PosError', code: 'duplicate', message: w.nameTaken };
      }
    },
    refusals: { duplicate: 'name' },
    done: w.saved,
    onClose,
  });
  return (
    <FormDrawer form={form} title={product?.name ?? w.addProduct} saveLabel={w.save}>
      <TextField {...form.field('name')} label={w.name} required autoFocus />
      <FormGrid>
        <MoneyField {...form.field('price')} label={w.price} hint={w.priceHint} required />
        <NumberField {...form.field('stock')} label={w.stock} />
      </FormGrid>
    </FormDrawer>
  );
}
