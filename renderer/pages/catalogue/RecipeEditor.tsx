import { X } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { QuickProductDialog } from '../../features/quickCreate/index.ts';
import { UnitQuantity } from '../../features/stock/index.ts';
import { IconButton, Section, Table, Typeahead, useDebounced } from '../../kit/index.ts';
import { addComponent, lineCost, type RecipeLine } from './recipeLines.ts';

export type RecipeEditorProps = {
  lines: readonly RecipeLine[];
  onChange: (lines: RecipeLine[]) => void;
  /** The product being edited. */
  excludeId?: number;
};

/** The products that a bundle or a recipe is made of. */
export function RecipeEditor({ lines, onChange, excludeId }: RecipeEditorProps) {
  const { t } = useT();
  const mayCreate = useApp((app) => app.can('product.create'));
  const [search, setSearch] = useState('');
  const [newName, setNewName] = useState<string | null>(null);
  const asked = useDebounced(search.trim(), 250);
  const found = useQuery('products.list', { search: asked, pageSize: 8 }, { enabled: asked.length >= 2 });
  const listed = new Set([excludeId, ...lines.map((line) => line.component_product_id)]);

  return (
    <Section title={t('products.recipe.title')} hint={t('products.recipe.hint')}>
      {lines.length > 0 && (
        <Table>
          <thead>
            <tr>
              <th data-no-sort>{t('products.recipe.component')}</th>
              <th data-no-sort>{t('products.recipe.per_sale')}</th>
              <th data-no-sort className="num">
                {t('products.table.cost')}
              </th>
              <th>
                <span className="visually-hidden">{t('products.table.actions')}</span>
              </th>
            </tr>
          </thead>
          <tbody>
            {lines.map((line) => (
              <tr key={line.component_product_id}>
                <td>
                  {line.name}
                  <small>{line.sku}</small>
                </td>
                <td>
                  <UnitQuantity
                    productId={line.component_product_id}
                    quantity={line.quantity}
                    unitId={line.unit_id}
                    aria-label={t('products.recipe.quantity_of', { name: line.name })}
                    onChange={(quantity, unit_id, unit_factor) =>
                      onChange(
                        lines.map((other) =>
                          other === line ? { ...line, quantity, unit_id, unit_factor } : other,
                        ),
                      )
                    }
                  />
                </td>
                <td className="num">{money(lineCost(line))}</td>
                <td className="num">
                  <IconButton
                    icon={X}
                    label={t('products.recipe.remove', { name: line.name })}
                    onClick={() => onChange(lines.filter((other) => other !== line))}
                  />
                </td>
              </tr>
            ))}
            <tr>
              <td colSpan={2}>
                <strong>{t('products.recipe.cost_to_make')}</strong>
              </td>
              <td className="num">
                <strong>{money(lines.reduce((sum, line) => sum + lineCost(line), 0))}</strong>
              </td>
              <td />
            </tr>
          </tbody>
        </Table>
      )}
      <Typeahead
        value={search}
        onChange={setSearch}
        minChars={2}
        placeholder={t('products.recipe.add_placeholder')}
        results={found.data?.rows.filter((product) => !listed.has(product.id))}
        loading={found.loading || asked !== search.trim()}
        emptyText={t('products.recipe.no_match')}
        itemKey={(product) => product.id}
        renderItem={(product) => (
          <>
            {product.name}
            <small>
              {product.sku} · {money(product.cost_price)}
            </small>
          </>
        )}
        onPick={(product) => {
          onChange(addComponent(lines, product, excludeId));
          setSearch('');
        }}
        onCreate={mayCreate ? setNewName : undefined}
        createLabel={(name) => t('common.quick_create.new_product', { name })}
      />
      <QuickProductDialog
        open={newName !== null}
        initialName={newName ?? ''}
        onClose={() => setNewName(null)}
        onCreated={(product) => {
          onChange(addComponent(lines, product, excludeId));
          setSearch('');
        }}
      />
    </Section>
  );
}
