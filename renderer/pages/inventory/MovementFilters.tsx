/*
 * Draws the search, type, warehouse, person and date controls for a list of movements. It keeps no
 * filter state: the values come in through the filter prop, and each control hands a complete new
 * filter to onChange. Empty choices are turned back into null on the way out, which is also what
 * decides whether the clear button shows.
 */
import type { ReactNode } from 'react';
import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { STOCK_MOVEMENT_TYPES } from '../../../shared/inventory/stockMovements.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, DateInput, Field, Row, SearchInput, Select, Stack } from '../../kit/index.ts';
import { ALL_MOVEMENTS, type MovementFilter } from './filters.ts';
import { movementTypeLabel } from './movementTypeLabel.ts';
import { WarehouseFilter } from './WarehouseFilter.tsx';

type Props = {
  /**
   * Placed in the same row as the search, ahead of it.
   */
  tabs: ReactNode;
  places: readonly WarehouseRow[];
  /**
   * Null and the empty string both count as not set; the clear button appears as soon as one value
   * is neither. The two dates limit each other: from is the earliest day offered for to, and to is
   * the latest day offered for from.
   */
  filter: MovementFilter;
  onChange: (filter: MovementFilter) => void;
};

/** Which movements the list shows. */
export function MovementFilters({ tabs, places, filter, onChange }: Props) {
  // Kept whole because movementTypeLabel takes the translator, not just its t function.
  const translator = useT();
  const { t } = translator;
  // Until the directory has loaded, the person list offers only the entry for anyone.
  const people = useQuery('users.directory').data ?? [];
  // Merges one control's value over the current filter, so the others survive. With a search for
  // "tea" set, a patch of userId 7 passes on both. The patch must be spread last, or the old value
  // would win.
  const change = (patch: Partial<MovementFilter>) => onChange({ ...filter, ...patch });
  // The chosen option is looked up in this list instead of being cast, so the empty option finds
  // no match and becomes null. The person field gets the same result through Number, as an empty
  // string gives 0 and then null.
  const types = STOCK_MOVEMENT_TYPES;
  return (
    <Stack gap="s" className="stock-filters">
      <Row>
        {tabs}
        <SearchInput
          value={filter.search}
          onChange={(search) => change({ search })}
          placeholder={t('inventory.movements.filter.search')}
        />
        {Object.values(filter).some(Boolean) && (
          <Button variant="quiet" onClick={() => onChange(ALL_MOVEMENTS)}>
            {t('inventory.movements.filter.clear')}
          </Button>
        )}
      </Row>
      <Row>
        <Select
          aria-label={t('inventory.movements.column.type')}
          className="stock-type"
          value={filter.type ?? ''}
          onChange={(event) => change({ type: types.find((type) => type === event.target.value) ?? null })}
        >
          <option value="">{t('inventory.movements.filter.all_types')}</option>
          {types.map((type) => (
            <option key={type} value={type}>
              {movementTypeLabel(translator, type)}
            </option>
          ))}
        </Select>
        <WarehouseFilter
          places={places}
          value={filter.warehouseId}
          onChange={(warehouseId) => change({ warehouseId })}
        />
        <Select
          aria-label={t('inventory.movements.column.by')}
          className="stock-person"
          value={filter.userId ?? ''}
          onChange={(event) => change({ userId: Number(event.target.value) || null })}
        >
          <option value="">{t('inventory.movements.filter.anyone')}</option>
          {people.map((person) => (
            <option key={person.id} value={person.id}>
              {person.full_name}
            </option>
          ))}
        </Select>
        {(['from', 'to'] as const).map((end) => (
          <Field key={end} label={t(`inventory.movements.filter.${end}`)} className="stock-day">
            <DateInput
              title={t(`inventory.movements.filter.${end}`)}
              value={filter[end] ?? ''}
              min={(end === 'to' && filter.from) || undefined}
              max={(end === 'from' && filter.to) || undefined}
              onChange={(day) => change({ [end]: day || null })}
            />
          </Field>
        ))}
      </Row>
    </Stack>
  );
}
