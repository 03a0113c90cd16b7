/*
 * Holds six typed values in state and hands each one to a controlled input together with its
 * setter. Submitting the form turns the current values into JSON and draws that text beside the
 * button. The text is a snapshot, so later edits leave it as it was until the next submit.
 */
import { useState } from 'react';
import {
  Button,
  Card,
  DateInput,
  DateTimeInput,
  Field,
  FormGrid,
  MoneyInput,
  MonthInput,
  NumberField,
  Row,
  Stack,
  TimeInput,
  type TypedAmount,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/** Inputs that read what is typed. Saving shows what the form was given. */
export function TypingSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // An empty string stands for no day yet; the other text states follow the same form, with local
  // times such as "14:30" and no zone.
  const [day, setDay] = useState('');
  const [time, setTime] = useState('14:30');
  const [moment, setMoment] = useState('2026-03-14T09:30');
  const [month, setMonth] = useState('2026-03');
  // Stays text as typed, so the saved JSON shows a quoted string such as "5", where a readable
  // price shows as a bare number.
  const [quantity, setQuantity] = useState('');
  // Null while empty, a number once the text reads as an amount, and the raw text otherwise, so
  // the saved JSON tells the three apart.
  const [price, setPrice] = useState<TypedAmount>(null);
  const [saved, setSaved] = useState('');
  return (
    <Specimen title="Dates and numbers">
      <Card>
        <form
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load a page, losing the
            // state.
            event.preventDefault();
            setSaved(JSON.stringify({ day, time, moment, month, quantity, price }));
          }}
        >
          <Stack>
            <FormGrid columns={3}>
              <Field label={w.date}>
                <DateInput name="day" min="2026-01-01" value={day} onChange={setDay} />
              </Field>
              <Field label={w.opens}>
                <TimeInput name="time" value={time} onChange={setTime} />
              </Field>
              <Field label={w.fitting}>
                <DateTimeInput name="moment" value={moment} onChange={setMoment} />
              </Field>
              <Field label={w.month}>
                <MonthInput name="month" value={month} onChange={setMonth} />
              </Field>
              <NumberField
                name="quantity"
                label={w.quantity}
                min={0}
                value={quantity}
                onChange={setQuantity}
              />
              <Field label={w.price}>
                <MoneyInput name="price" value={price} onChange={setPrice} />
              </Field>
            </FormGrid>
            <Row>
              <Button type="submit">{w.save}</Button>
              <output data-saved>{saved}</output>
            </Row>
          </Stack>
        </form>
      </Card>
    </Specimen>
  );
}
