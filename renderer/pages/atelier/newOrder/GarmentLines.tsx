/*
 * Edits the garments of an order that is still being typed, one group of fields per garment. The
 * component holds no state of its own: the lines come in as a value, and each edit, addition or
 * removal hands a new array to `onChange`. A small binder made for each line connects its fields
 * to that array and is passed on to the part for fabric, sketch and trimmings. That part is left
 * out for alterations, and the price is left out when the work is free.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useId } from 'react';
import { useT } from '../../../core/language.ts';
import { PictureButton } from '../../../features/atelier/index.ts';
import {
  Button,
  Field,
  FormGrid,
  IconButton,
  MoneyField,
  NumberField,
  Row,
  Segmented,
  Stack,
  TextareaField,
  TextField,
} from '../../../kit/index.ts';
import { FabricPicker } from '../FabricPicker.tsx';
import { blankLine, type DraftLine } from './draft.ts';

/**
 * Offered as suggestions through a datalist, so any other name can still be typed. Each name
 * doubles as a React key and must stay unique in the list.
 */
const SUGGESTED_GARMENTS = [
  'Agbada',
  'Kaftan',
  'Senator',
  'Suit',
  'Shirt',
  'Trouser',
  'Gown',
  'Skirt & Blouse',
  'Iro & Buba',
  'Bridal gown',
  'Gele',
];

type Props = {
  value: DraftLine[];
  onChange: (lines: DraftLine[]) => void;
  /** An alteration stores no fabric, trimmings or sketch. */
  isAlteration: boolean;
  /** Under warranty no price is asked. */
  isFree: boolean;
};

/**
 * A new line gets the last line's key plus one. Keys rise down the list, so this cannot clash:
 * after 1 and 3 comes 4. The remove button is shown only when there is more than one line, so the
 * last remaining garment cannot be removed here.
 */
export function GarmentLines({ value: lines, onChange, isAlteration, isFree }: Props) {
  const { t } = useT();
  // Ties the text fields to the one datalist by an id that is unique on the page.
  const suggestions = useId();
  return (
    <Stack>
      <datalist id={suggestions}>
        {SUGGESTED_GARMENTS.map((garment) => (
          <option key={garment} value={garment} />
        ))}
      </datalist>
      {lines.map((line, index) => {
        // Counted from 1 for the spoken labels. It shifts when an earlier line is removed, which
        // is why the React key is `line.key` and not the position.
        const n = index + 1;
        // Binds a field of this line by name, giving the value and change handler that the kit's
        // fields expect.
        const field: LineField = (name) => ({
          value: line[name],
          // Copies both the array and the line instead of changing them, so the form sees a new
          // value. Editing the quantity of the second line replaces index 1 and leaves the other
          // line objects as they were.
          onChange: (typed) => onChange(lines.with(index, { ...line, [name]: typed })),
        });
        return (
          <fieldset
            key={line.key}
            className="atelier-garment"
            aria-label={t('fashion.atelier.garment_n', { n })}
          >
            <div className="atelier-garment-head">
              <TextField
                {...field('garment_type')}
                label={t('fashion.atelier.garment')}
                placeholder={t('fashion.atelier.garment_placeholder')}
                list={suggestions}
                maxLength={120}
                autoFocus={line.key > 1}
                required
              />
              <NumberField
                {...field('quantity')}
                label={t('fashion.atelier.pieces')}
                min={1}
                max={isAlteration ? 100 : 500}
                whole
              />
              {!isFree && <MoneyField {...field('unit_price')} label={t('fashion.atelier.price_each')} />}
              {lines.length > 1 && (
                <IconButton
                  icon={Trash2}
                  label={t('fashion.atelier.remove_garment_n', { n })}
                  onClick={() => onChange(lines.toSpliced(index, 1))}
                />
              )}
            </div>
            <TextareaField
              {...field('style_description')}
              label={t('fashion.atelier.style')}
              placeholder={t('fashion.atelier.style_placeholder')}
              rows={2}
              maxLength={2000}
            />
            {!isAlteration && <MakingDetails line={line} field={field} />}
          </fieldset>
        );
      })}
      <Row>
        <Button
          type="button"
          icon={Plus}
          onClick={() => onChange([...lines, blankLine((lines.at(-1)?.key ?? 0) + 1)])}
        >
          {t('fashion.atelier.add_garment')}
        </Button>
      </Row>
    </Stack>
  );
}

/**
 * Generic over the field name, so that a value and its handler always have the type of that very
 * field: text for `lining`, a fabric or null for `fabric`.
 */
type LineField = <Name extends keyof DraftLine>(
  name: Name,
) => { value: DraftLine[Name]; onChange: (value: DraftLine[Name]) => void };

/**
 * The source of the fabric decides which fields are shown. Switching it changes `fabric_source`
 * alone, so the entries for the other source reappear on switching back. For in-house fabric the
 * yards are asked only once a fabric is picked.
 */
function MakingDetails({ line, field }: { line: DraftLine; field: LineField }) {
  const { t } = useT();
  return (
    <>
      <Row>
        <Segmented
          {...field('fabric_source')}
          aria-label={t('fashion.atelier.fabric_source')}
          options={[
            { value: 'in_house', label: t('fashion.atelier.our_fabric') },
            { value: 'customer', label: t('fashion.atelier.clients_fabric') },
          ]}
        />
        <span className="atelier-grow" />
        <PictureButton
          {...field('sketch_path')}
          prefix="sketch"
          addLabel={t('fashion.atelier.add_sketch')}
          addedLabel={t('fashion.atelier.sketch_added')}
        />
      </Row>
      {line.fabric_source === 'in_house' ? (
        <FormGrid>
          <Field label={t('fashion.atelier.fabric')} group>
            <FabricPicker {...field('fabric')} />
          </Field>
          {line.fabric && (
            <NumberField
              {...field('fabric_qty')}
              label={t('fashion.atelier.yards')}
              min={0}
              max={1000}
              required
            />
          )}
        </FormGrid>
      ) : (
        <FormGrid>
          <TextField
            {...field('customer_fabric_desc')}
            label={t('fashion.atelier.what_they_brought')}
            maxLength={300}
            required
          />
          <TextField
            {...field('customer_fabric_colour')}
            label={t('fashion.atelier.colour')}
            maxLength={80}
          />
        </FormGrid>
      )}
      <FormGrid columns={3}>
        <TextField {...field('lining')} label={t('fashion.atelier.lining')} maxLength={200} />
        <TextField {...field('trims')} label={t('fashion.atelier.trims')} maxLength={500} />
        <TextField {...field('embellishments')} label={t('fashion.atelier.embellishment')} maxLength={500} />
      </FormGrid>
    </>
  );
}
