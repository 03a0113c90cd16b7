import { fitsVariant } from '../../../shared/inventory/serials.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Field, MultiChips } from '../../kit/index.ts';

type Props = {
  goods: { product_id: number; variant_id?: number | null };
  /** Whose pieces they are, where several are asked about. */
  name?: string;
  /** The place that they leave. */
  warehouseId: number | null;
  /** Null until somebody has answered. */
  value: readonly string[] | null;
  onChange: (serials: string[]) => void;
};

const NONE = '';

/** Asks which numbered pieces leave the shelf. */
export function SerialPick({ goods, warehouseId, ...choice }: Props) {
  const units = useQuery('serials.available', { product_id: goods.product_id }).data ?? [];
  const serials = units
    .filter((unit) => fitsVariant(unit, goods.variant_id))
    .filter((unit) => !warehouseId || !unit.warehouse_id || unit.warehouse_id === warehouseId)
    .map((unit) => unit.serial);
  return <SerialChoice {...choice} serials={serials} />;
}

/** Asks which of these pieces are meant. Some pieces may have no number, unless `allNumbered` says otherwise. */
export function SerialChoice({
  serials,
  name,
  value,
  allNumbered = false,
  onChange,
}: Pick<Props, 'name' | 'value' | 'onChange'> & { serials: readonly string[]; allNumbered?: boolean }) {
  const { t } = useT();
  return (
    <Field group label={dotted(name, t('inventory.serials.which'))}>
      <MultiChips
        value={value?.length === 0 ? [NONE] : (value ?? [])}
        onChange={(chosen) => onChange(chosen.at(-1) === NONE ? [] : chosen.filter((one) => one !== NONE))}
        options={[
          ...serials.map((serial) => ({ value: serial, label: <bdi>{serial}</bdi> })),
          ...(allNumbered ? [] : [{ value: NONE, label: t('inventory.serials.none_of_these') }]),
        ]}
      />
    </Field>
  );
}
