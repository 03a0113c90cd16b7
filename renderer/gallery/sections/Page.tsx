import { Download, PackageOpen, Plus } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  Card,
  Columns,
  DateRangePicker,
  Drawer,
  Dropdown,
  EmptyState,
  Facts,
  matchesAll,
  openRow,
  Pagination,
  ProductThumb,
  Row,
  SearchInput,
  Select,
  Stack,
  Stat,
  StatusBadge,
  Table,
  Tabs,
  useDateRange,
  usePageSize,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';

/** How the controls stand together on a list page. */
export function PageSection({ lang }: { lang: Language }) {
  const w = words(lang);
  const [tab, setTab] = useState('all');
  const [query, setQuery] = useState('');
  const [range, setRange] = useDateRange();
  const [opened, setOpened] = useState<string | null>(null);
  const { pageSize, set } = usePageSize('gallery');
  const products = w.products.filter((product) => matchesAll(product.name, query));
  return (
    <Stack>
      <Row>
        <h1>{w.shop}</h1>
        <span className="push" />
        <DateRangePicker value={range} onChange={setRange} />
        <Button icon={Download}>{w.print}</Button>
        <Button variant="primary" icon={Plus}>
          {w.addProduct}
        </Button>
      </Row>
      <Columns least={160}>
        <Stat label={w.sales} value="$1,240.50" foot={w.salesFoot} motif />
        <Stat label={w.status} value="84" tone="ok" />
        <Stat label={w.category} value="12" />
        <Stat label={w.total} value="3" tone="warn" />
      </Columns>
      <Card padded={false}>
        <Row className="gallery-toolbar">
          <Tabs
            active={tab}
            onChange={setTab}
            tabs={[
              { key: 'all', label: w.groceries, count: 1312 },
              { key: 'low', label: w.status, count: 3 },
            ]}
          />
          <span className="push" />
          <SearchInput value={query} onChange={setQuery} placeholder={w.search} shortcut="F2" />
          <Select aria-label={w.category}>
            <option>{w.category}</option>
          </Select>
        </Row>
        {products.length === 0 ? (
          <EmptyState icon={PackageOpen} title={w.emptyTitle} message={w.emptyText} />
        ) : (
          <Table>
            <thead>
              <tr>
                <th>{w.name}</th>
                <th>{w.status}</th>
                <th className="num">{w.stock}</th>
                <th className="num">{w.price}</th>
                <th>
                  <span className="visually-hidden">{w.more}</span>
                </th>
              </tr>
            </thead>
            <tbody>
              {products.map((product) => (
                <tr key={product.name} {...openRow(() => setOpened(product.name))}>
                  <td>
                    <Row gap="s">
                      <ProductThumb size={34} />
                      <span>
                        {product.name}
                        <small>{product.code}</small>
                      </span>
                    </Row>
                  </td>
                  <td>
                    <StatusBadge status={product.status} />
                  </td>
                  <td className="num">{product.stock}</td>
                  <td className="num" data-sort-value={product.price}>
                    ${product.price.toFixed(2)}
                  </td>
                  <td className="num">
                    <Dropdown
                      label={w.more}
                      button={{ variant: 'subtle', size: 'sm', iconOnly: true }}
                      items={[{ label: w.remove, onClick: () => {}, danger: true }]}
                    />
                  </td>
                </tr>
              ))}
            </tbody>
          </Table>
        )}
        <Pagination page={1} pageSize={pageSize} total={1312} onPage={() => {}} onPageSize={set} />
      </Card>
      <Drawer open={opened !== null} onClose={() => setOpened(null)} title={opened ?? ''}>
        <Facts
          items={[
            { label: w.category, value: w.groceries },
            { label: w.notes, value: w.notesValue },
            { label: w.date, value: '' },
          ]}
        />
      </Drawer>
    </Stack>
  );
}
