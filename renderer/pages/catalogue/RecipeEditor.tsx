/*
 * Edits the list of products that go into another product, with a quantity, a unit and a cost for
 * each and a total below. The parent holds the lines: edits, removals and products added through
 * the picker all come out as a new list through onChange. Costs are worked out from the lines on
 * each render, so they follow a change of quantity or unit without being stored.
 */
import { componentProblem } from '../../../shared/catalogue/goods.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { ProductPicker } from '../../features/catalogue/index.ts';
import { UnitQuantity } from '../../features/stock/index.ts';
import { LineItems, Section } from '../../kit/index.ts';
import { addComponent, lineCost, type RecipeLine, recipeCost } from './recipeLines.ts';

/**
 * The list passed in is read-only and must not be changed in place; a change is reported as a
 * whole new list.
 */
export type RecipeEditorProps = {
  lines: readonly RecipeLine[];
  onChange: (lines: RecipeLine[]) => void;
  /** The product being edited. */
  excludeId?: number;
};

/** The products that a bundle or a recipe is made of. */
export function RecipeEditor({ lines, onChange, excludeId }: RecipeEditorProps) {
  const { t } = useT();
  // Keeps the picker from offering the product itself or one already in the list. With product 5
  // being edited and 8 and 9 listed, the set holds 5, 8 and 9. For a new product it holds
  // undefined instead of an own id, which matches no product.
  const listed = new Set([excludeId, ...lines.map((line) => line.component_product_id)]);

  return (
    <Section title={t('products.recipe.title')} hint={t('products.recipe.hint')}>
      <LineItems
        label={t('products.recipe.title')}
        lines={lines}
        onChange={onChange}
        lineKey={(line) => line.component_product_id}
        lineName={(line) => line.name}
        removeLabel={({ name }) => t('products.recipe.remove', { name })}
        columns={[
          {
            header: t('products.recipe.component'),
            cell: (line) => (
              <>
                {line.name}
                <small>{line.sku}</small>
              </>
            ),
          },
          {
            header: t('products.recipe.per_sale'),
            width: 210,
            // Quantity, unit and factor are changed in one step, so that a line is never left with
            // the factor of one unit beside the id of another.
            cell: (line, change) => (
              <UnitQuantity
                productId={line.component_product_id}
                quantity={line.quantity}
                unitId={line.unit_id}
                aria-label={t('products.recipe.quantity_of', { name: line.name })}
                onChange={(quantity, unit_id, unit_factor) => change({ quantity, unit_id, unit_factor })}
              />
            ),
          },
          {
            header: t('products.table.cost'),
            numeric: true,
            width: 100,
            cell: (line) => money(lineCost(line)),
          },
        ]}
        totals={[{ label: t('products.recipe.cost_to_make'), amount: recipeCost(lines), strong: true }]}
      >
        <ProductPicker
          wholeProduct
          allowCreate="buy"
          minChars={2}
          limit={8}
          placeholder={t('products.recipe.add_placeholder')}
          emptyText={t('products.recipe.no_match')}
          exclude={(product) => listed.has(product.id)}
          refuse={componentProblem}
          detail={(product) => money(product.cost_price)}
          onPick={({ product }) => onChange(addComponent(lines, product, excludeId))}
        />
      </LineItems>
    </Section>
  );
}
