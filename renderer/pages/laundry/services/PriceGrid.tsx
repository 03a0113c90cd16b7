/*
 * Draws a price grid with one row per garment and one column per service, and saves each cell on
 * its own. One query brings the stored prices, and the grid hands each cell its matching price
 * along with the query's revalidate function. A cell keeps typed input in its own state, sends it
 * when focus leaves, and goes back to the stored price once the reload has finished.
 */
import { useState } from 'react';
import type { GarmentType, LaundryService } from '../../../../main/services/laundry/records.ts';
import { call } from '../../../core/calls.ts';
import { money, moneyInput } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Card,
  CardHeader,
  Loaded,
  MoneyInput,
  Table,
  type TypedAmount,
  useAttempt,
} from '../../../kit/index.ts';

/**
 * The query hook stands before the early return because React needs the same hooks to run on each
 * render, also when there are no services or garments yet.
 */
export function PriceGrid({ services, garments }: { services: LaundryService[]; garments: GarmentType[] }) {
  const { t } = useT();
  const query = useQuery('laundry.prices');
  if (services.length === 0 || garments.length === 0) return null;
  return (
    <Card padded={false}>
      <CardHeader title={t('trades.laundry.price_list')} sub={t('trades.laundry.price_list_hint')} />
      <Loaded query={query}>
        {(prices) => (
          <Table data-sort-managed className="price-grid" aria-label={t('trades.laundry.price_list')}>
            <thead>
              <tr>
                <th scope="col">{t('trades.laundry.garment')}</th>
                {services.map(({ id, name, price }) => (
                  <th key={id} scope="col">
                    {name}
                    <small className="num">{money(price)}</small>
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {garments.map((garment) => (
                <tr key={garment.id}>
                  <td>{garment.name}</td>
                  {services.map((service) => {
                    // A pair without a row of its own passes null to the cell, which then stays
                    // empty and shows the service's price as placeholder. A stored price of 0 is
                    // passed on as 0, because ?? replaces only null and undefined.
                    const own = prices.find(
                      (row) => row.garment_type_id === garment.id && row.service_id === service.id,
                    );
                    return (
                      <td key={service.id}>
                        <PriceCell
                          garment={garment}
                          service={service}
                          stored={own?.price ?? null}
                          reload={query.revalidate}
                        />
                      </td>
                    );
                  })}
                </tr>
              ))}
            </tbody>
          </Table>
        )}
      </Loaded>
    </Card>
  );
}

type CellProps = {
  garment: GarmentType;
  service: LaundryService;
  stored: number | null;
  reload: () => Promise<void>;
};

/** Saves when it is left. Empty means the service's own price. */
function PriceCell({ garment, service, stored, reload }: CellProps) {
  const { t } = useT();
  const { attempt } = useAttempt();
  // Undefined means nothing is typed and the stored price shows. The value below is therefore
  // tested against undefined and not for truth, or a typed 0 would jump back to the stored price.
  const [typed, setTyped] = useState<TypedAmount>();

  // The reload is chained inside the attempt, so the typed value is let go only after the reload
  // is through. Dropping it earlier would briefly show the old stored price.
  async function save() {
    // Text that is no amount stays in the cell, which marks it.
    if (typed === undefined || typeof typed === 'string') return;
    const request = { garment_type_id: garment.id, service_id: service.id, price: typed };
    const saved = await attempt(() => call('laundry.savePrice', request).then(reload), {
      failed: t('common.toast.could_not_save'),
    });
    // Clears only the value that was saved. If 500 is being saved and the user comes back and
    // types 600, the state no longer equals 500 and the 600 stays.
    if (saved) setTyped((now) => (now === typed ? undefined : now));
  }

  // Enter only takes the focus away, so saving has the single path through onBlur and does not run
  // twice.
  return (
    <MoneyInput
      aria-label={t('trades.laundry.price_for', { garment: garment.name, service: service.name })}
      placeholder={moneyInput(service.price)}
      value={typed === undefined ? stored : typed}
      onChange={setTyped}
      onBlur={save}
      onUndo={() => setTyped(undefined)}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
    />
  );
}
