/*
 * Renders the box in which one garment is described and turned into a ticket line. What is typed
 * lives in `form.values.entry`, next to the `items` already on the ticket, so the surrounding form
 * sees an unfinished entry too. On each render `lineOf` tries to make a line from the entry, and
 * that line gives the price shown, enables the button and is what gets appended. Adding it puts a
 * blank entry in place of the old one.
 */
import { Plus } from 'lucide-react';
import { useRef } from 'react';
import { Link } from 'react-router';
import { FINISHES, lineTotal, STARCH_LEVELS } from '../../../../shared/laundry/pricing.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { mayOpen } from '../../../core/pages.ts';
import {
  Button,
  enterDoes,
  FormGrid,
  type FormState,
  NumberField,
  optionsOf,
  Row,
  SelectField,
  TextField,
} from '../../../kit/index.ts';
import { type Entry, lineOf, NEW_ENTRY, type PriceList, type TicketDraft } from './ticketDraft.ts';

/** Describes one garment and adds it to the ticket. The service stays chosen for the next one. */
export function GarmentEntry({ form, list }: { form: FormState<TicketDraft>; list: PriceList }) {
  const { t } = useT();
  const box = useRef<HTMLFieldSetElement>(null);
  const { entry, items } = form.values;
  // Undefined until the entry has a garment, a known service and a quantity above 0. Preview,
  // button and `add` share this value, so a garment is added at the price that was shown.
  const line = lineOf(entry, list, items);
  // Binds an input to one key of the entry. The entry is set as a whole object, so the other
  // answers have to be copied along.
  const field = <Key extends keyof Entry>(key: Key) => ({
    value: entry[key],
    // Naming the items clears the message under them.
    onChange: (value: Entry[Key]) => form.set({ items, entry: { ...entry, [key]: value } }),
  });

  function add() {
    // The key handler on the fieldset calls this too, whatever state the button is in, so a
    // disabled button alone would not be enough.
    if (!line) return;
    // Both change in one step. If the garment stayed in the entry, the editor's check would go on
    // refusing to save.
    form.set({ items: [...items, line], entry: { ...NEW_ENTRY, service_id: entry.service_id } });
    // Takes the first select in the box, which is the garment, ready for the next one. A select
    // placed before it would get the focus instead.
    box.current?.querySelector('select')?.focus();
  }

  // While a garment type is chosen, the name box shows empty and disabled, but a name typed
  // earlier stays in the entry. `lineOf` prefers the name of the type, so the hidden text does not
  // reach the line.
  return (
    <fieldset
      ref={box}
      className="laundry-box garment-entry"
      aria-label={t('trades.laundry.next_garment')}
      onKeyDown={enterDoes(add)}
    >
      <FormGrid columns={4}>
        <SelectField
          {...field('garment_type_id')}
          label={t('trades.laundry.garment')}
          options={optionsOf(list.garments, t('trades.laundry.other_garment'))}
        />
        <TextField
          {...field('garment_name')}
          {...(entry.garment_type_id && { value: '', disabled: true })}
          label={t('trades.laundry.garment_name')}
          maxLength={200}
        />
        <SelectField
          {...field('service_id')}
          label={t('trades.laundry.service')}
          options={optionsOf(list.services)}
        />
        <NumberField {...field('quantity')} label={t('trades.qty')} min={0.001} max={100_000} />
        <SelectField
          {...field('starch')}
          label={t('trades.laundry.starch')}
          options={STARCH_LEVELS.map((value) => ({
            value,
            label: t(`trades.laundry.starch_level.${value}`),
          }))}
        />
        <SelectField
          {...field('finish')}
          label={t('trades.laundry.finish')}
          options={[null, ...FINISHES].map((value) => ({
            value,
            label: t(`trades.laundry.finish_${value ?? 'any'}`),
          }))}
        />
        <TextField {...field('color')} label={t('trades.laundry.colour')} maxLength={40} />
        <TextField {...field('brand')} label={t('trades.laundry.brand')} maxLength={60} />
      </FormGrid>
      <FormGrid>
        <TextField {...field('stain_notes')} label={t('trades.laundry.stains')} maxLength={300} />
        <TextField
          {...field('damage_notes')}
          label={t('trades.laundry.damage')}
          placeholder={t('trades.laundry.damage_placeholder')}
          maxLength={300}
        />
      </FormGrid>
      <Row>
        <Button type="button" icon={Plus} disabled={!line} onClick={add}>
          {t('trades.laundry.add_garment')}
        </Button>
        {line && <span className="num muted">{money(lineTotal(line))}</span>}
        {list.services.length === 0 &&
          (mayOpen('/laundry/services') ? (
            <Link className="button primary" to="/laundry/services">
              {t('trades.services.add')}
            </Link>
          ) : (
            <span className="muted">{t('trades.laundry.no_services')}</span>
          ))}
      </Row>
    </fieldset>
  );
}
