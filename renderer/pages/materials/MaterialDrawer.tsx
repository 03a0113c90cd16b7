/*
 * Opens one material by id and shows its rolls and what was paid for it. The material itself is
 * looked up in the full materials list, while rolls and price history have queries of their own.
 * Rights shape the content: cost figures and supplier prices need sight of costs, and the form for
 * receiving a roll needs the stock adjustment right. That form is built for entering several rolls
 * in a row, so it clears and refocuses itself after each save.
 */
import { Plus } from 'lucide-react';
import { useRef } from 'react';
import type { Material } from '../../../main/services/materials/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { useMakingT } from '../../features/making/index.ts';
import { OriginField } from '../../features/stock/index.ts';
import {
  Drawer,
  Form,
  FormGrid,
  Loaded,
  MoneyField,
  minorUnits,
  NumberField,
  Row,
  SaveButton,
  Section,
  Table,
  TextField,
  type TypedAmount,
  useForm,
  useGuardedClose,
} from '../../kit/index.ts';
import { kindWord, onHandText, signed } from './words.ts';

export function MaterialDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const seesCost = useSeesCost();
  const words = useMakingT();
  const { t } = words;
  // Unfiltered, since a scanned roll may be of a material that the register's filter hides.
  const material = useQuery('materials.list').data?.find((row) => row.id === id);
  // Undefined until the list has loaded, or when the id is not in it. The title then falls back to
  // a general word and the rolls stay hidden, while supplier prices can still load because they
  // need only the id. Someone who may not see costs gets just the kind and the quantity on hand.
  const summary =
    material &&
    (seesCost
      ? t('fashion.materials.summary', {
          kind: kindWord(words, material.material_kind),
          on_hand: onHandText(material),
          cost: money(material.cost_price),
          value: money(material.value),
        })
      : dotted(kindWord(words, material.material_kind), onHandText(material)));
  return (
    <Drawer
      size="lg"
      title={material?.name ?? t('fashion.production.col.material')}
      description={summary}
      onClose={useGuardedClose(onClose)}
    >
      <div>
        {material?.track_batches === 1 && <Rolls material={material} />}
        {seesCost && <SupplierPrices productId={id} />}
      </div>
    </Drawer>
  );
}

/**
 * Mounted only for a material tracked by batches. Used-up rolls stay in the table but are muted,
 * and the cells carry raw values for sorting beside their formatted text.
 */
function Rolls({ material }: { material: Material }) {
  const seesCost = useSeesCost();
  const { t } = useMakingT();
  const mayReceive = useApp((app) => app.can('inventory.adjust'));
  const rolls = useQuery('materials.rolls', { product_id: material.id });
  // The hint compares the length with zero, so it stays away while the rolls are still loading and
  // appears only once the list is known to be empty. In that case the table is left out too, but
  // the receiving form remains.
  return (
    <Section
      title={t('fashion.materials.rolls')}
      hint={rolls.data?.length === 0 && t('fashion.materials.no_rolls')}
    >
      <Loaded query={rolls}>
        {(rows) =>
          rows.length > 0 && (
            <Table aria-label={t('fashion.materials.rolls')}>
              <thead>
                <tr>
                  <th>{t('fashion.materials.roll')}</th>
                  <th className="num">{t('fashion.materials.left')}</th>
                  {seesCost && <th className="num">{t('fashion.materials.cost')}</th>}
                  <th>{t('fashion.materials.rack')}</th>
                  <th>{t('fashion.materials.arrived')}</th>
                </tr>
              </thead>
              <tbody>
                {rows.map(({ id, roll_no, quantity, cost_price, location, created_at }) => (
                  <tr key={id} className={quantity > 0 ? undefined : 'muted'}>
                    <td>{roll_no}</td>
                    <td className="num" data-sort-value={quantity}>
                      {number(quantity)}
                    </td>
                    {seesCost && (
                      <td className="num" data-sort-value={cost_price}>
                        {money(cost_price)}
                      </td>
                    )}
                    <td>{location ?? '—'}</td>
                    <td data-sort-value={created_at}>{date(created_at)}</td>
                  </tr>
                ))}
              </tbody>
            </Table>
          )
        }
      </Loaded>
      {mayReceive && <ReceiveRoll material={material} />}
    </Section>
  );
}

/**
 * Starts with the material's own cost price as the suggested cost of the first roll.
 */
function ReceiveRoll({ material }: { material: Material }) {
  const { t } = useMakingT();
  const rollNumber = useRef<HTMLInputElement>(null);
  // The cost and the rack stay for the next roll.
  const kept = useRef({ cost_price: material.cost_price as TypedAmount, location: '' });
  const form = useForm({
    // A function rather than a fixed object, so that each call reads what is in kept at that
    // moment. After a roll saved with rack "R2", the next blank form has an empty number and
    // length but still "R2" and the same cost. The origin is not kept and returns to null.
    initial: () => ({ roll_no: '', quantity: '', is_bought: null as boolean | null, ...kept.current }),
    untracked: ['is_bought'],
    // The form holds text as typed, so length and cost are converted here. The zero for an
    // unreadable length only satisfies the call, since canSave has already ruled such a length
    // out.
    async save({ roll_no, quantity, cost_price, location, is_bought }) {
      await call('materials.receiveRoll', {
        product_id: material.id,
        roll_no,
        quantity: readNumber(quantity) ?? 0,
        cost_price: minorUnits(cost_price),
        location,
        is_bought,
      });
      // Set after the call has succeeded, so a refused roll does not change what carries over. It
      // must also happen before onSaved, whose reset reads it.
      kept.current = { cost_price, location };
    },
    failed: t('fashion.materials.roll_failed'),
    // Puts the cursor back in the roll number, ready for the next roll to be typed or scanned.
    onSaved(): void {
      form.reset();
      rollNumber.current?.focus();
    },
  });
  // A roll number of spaces alone does not count, nor does a length that is empty, unreadable or
  // zero. The form and its button share this value, so submitting from the keyboard follows the
  // same rule as a click.
  const canSave = form.values.roll_no.trim() !== '' && (readNumber(form.values.quantity) ?? 0) > 0;
  return (
    <Form form={form} canSave={canSave}>
      <FormGrid columns={4}>
        <TextField
          {...form.field('roll_no')}
          ref={rollNumber}
          label={t('fashion.materials.roll_number')}
          maxLength={60}
        />
        <NumberField
          {...form.field('quantity')}
          label={t('fashion.materials.length')}
          min={0}
          max={100_000}
        />
        <MoneyField {...form.field('cost_price')} label={t('fashion.production.col.cost_each')} />
        <TextField {...form.field('location')} label={t('fashion.materials.rack')} maxLength={60} />
      </FormGrid>
      <OriginField {...form.field('is_bought')} />
      <Row>
        <SaveButton form={form} icon={Plus} disabled={!canSave}>
          {t('fashion.materials.add_roll')}
        </SaveButton>
      </Row>
    </Form>
  );
}

/**
 * The drawer mounts this only for those who may see costs, so the price query is not sent for
 * anyone else.
 */
function SupplierPrices({ productId }: { productId: number }) {
  const { t } = useMakingT();
  // A missing summary means that nothing has been received yet, and the hint says so in place of
  // the lowest, highest and last price. The change since earlier prices gets a plus sign when it
  // is above zero: 12.5 reads as +12.5. Rows are keyed by their place because they appear in the
  // order the query gives them.
  return (
    <Loaded query={useQuery('materials.priceHistory', { product_id: productId })}>
      {({ rows, summary }) => (
        <Section
          title={t('fashion.materials.supplier_prices')}
          hint={
            summary
              ? t('fashion.materials.price_summary', {
                  lowest: money(summary.lowest),
                  highest: money(summary.highest),
                  last: money(summary.last),
                  change: signed(summary.change_percent, number(summary.change_percent)),
                })
              : t('fashion.materials.nothing_received')
          }
        >
          {rows.length > 0 && (
            <Table aria-label={t('fashion.materials.supplier_prices')}>
              <thead>
                <tr>
                  <th>{t('fashion.materials.arrived')}</th>
                  <th>{t('fashion.materials.supplier')}</th>
                  <th>{t('fashion.materials.order_or_roll')}</th>
                  <th className="num">{t('fashion.materials.quantity')}</th>
                  <th className="num">{t('fashion.production.col.cost_each')}</th>
                </tr>
              </thead>
              <tbody>
                {rows.map((row, place) => (
                  <tr key={place}>
                    <td data-sort-value={row.date}>{date(row.date)}</td>
                    <td>{row.supplier_name ? storedText(row.supplier_name) : '—'}</td>
                    <td>{row.po_number}</td>
                    <td className="num" data-sort-value={row.quantity}>
                      {number(row.quantity)}
                    </td>
                    <td className="num" data-sort-value={row.unit_cost}>
                      {money(row.unit_cost)}
                    </td>
                  </tr>
                ))}
              </tbody>
            </Table>
          )}
        </Section>
      )}
    </Loaded>
  );
}
