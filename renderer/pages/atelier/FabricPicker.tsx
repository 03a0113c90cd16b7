import { useT } from '../../core/language.ts';
import { type PickedProduct, ProductPicker } from '../../features/catalogue/index.ts';
import { Button } from '../../kit/index.ts';
import './atelier.css';

export type Fabric = { product_id: number; variant_id: number | null; name: string };

type Props = {
  value: Fabric | null;
  onChange: (fabric: Fabric | null) => void;
  placeholder?: string;
  autoFocus?: boolean;
};

/** Chooses one product as a fabric or another material. */
export function FabricPicker({ value, onChange, placeholder, autoFocus }: Props) {
  const { t } = useT();
  const choose = ({ product, variant }: PickedProduct) =>
    onChange({
      product_id: product.id,
      variant_id: variant?.id ?? null,
      name: variant ? `${product.name} · ${variant.name}` : product.name,
    });
  if (!value) {
    return (
      <ProductPicker
        askVariant
        limit={8}
        autoFocus={autoFocus}
        placeholder={placeholder ?? t('fashion.atelier.find_fabric')}
        onPick={choose}
      />
    );
  }
  return (
    <div className="atelier-fabric">
      <strong>{value.name}</strong>
      <Button type="button" variant="quiet" size="sm" onClick={() => onChange(null)}>
        {t('fashion.client.change')}
      </Button>
    </div>
  );
}
