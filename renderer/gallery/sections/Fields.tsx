/*
 * Renders the kit's form controls in three specimens: a filled form, a colour picker, and a set of
 * bare controls inside Grounds. Controls with a value prop run on the state held here, while those
 * with defaultValue keep what is typed to themselves. One boolean drives the working toggles, the
 * checkbox and the radio, so changing one moves the others too. Nothing is submitted or stored.
 */
import { useState } from 'react';
import {
  Card,
  Checkbox,
  ColourPicker,
  DateInput,
  Field,
  FormGrid,
  Input,
  SearchInput,
  Select,
  Textarea,
  Toggle,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Grounds, Specimen } from '../Specimen.tsx';

export function FieldsSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // The number field writes back through Number(text) || 0, so an emptied box or text that is not
  // a number becomes 0 and NaN never reaches the state.
  const [price, setPrice] = useState(12.5);
  const [query, setQuery] = useState('');
  const [colour, setColour] = useState('#0d9488');
  const [day, setDay] = useState('2026-03-14');
  // The second toggle shows the opposite of this value and flips its answer back before storing
  // it: switching it on passes true and stores false. The disabled toggle is fixed at checked and
  // ignores this state.
  const [on, setOn] = useState(true);
  // FormGrid is keyed by language because React reads defaultValue only at mount. A new language
  // remounts the form and brings in the translated defaults, dropping text typed into those
  // fields; price, day and the toggles survive, as their state lives above the key.
  return (
    <>
      <Specimen title="A form">
        <Card>
          <FormGrid key={lang}>
            <Field label={w.name} required>
              <Input defaultValue={w.nameValue} />
            </Field>
            <Field label={w.category}>
              <Select defaultValue="1">
                <option value="1">{w.groceries}</option>
                <option value="2">{w.more}</option>
              </Select>
            </Field>
            <Field label={w.price} hint={w.priceHint}>
              <Input
                type="number"
                value={price}
                onChange={(event) => setPrice(Number(event.target.value) || 0)}
              />
            </Field>
            <Field label={w.price} hint={w.priceHint} error={w.priceError} required>
              <Input inputMode="decimal" defaultValue="0" />
            </Field>
            <Field label={w.pin}>
              <Input type="password" inputMode="numeric" defaultValue="2580" />
            </Field>
            <Field label={w.date}>
              <DateInput value={day} onChange={setDay} />
            </Field>
            <Field label={w.notes}>
              <Textarea rows={3} defaultValue={w.notesValue} />
            </Field>
            <div>
              <Toggle checked={on} onChange={setOn} label={w.track} hint={w.trackHint} />
              <Toggle checked={!on} onChange={(next) => setOn(!next)} label={w.track} />
              <Toggle checked disabled onChange={setOn} label={w.track} />
            </div>
          </FormGrid>
        </Card>
      </Specimen>
      <Specimen title="A colour">
        <Card style={{ maxWidth: 540 }}>
          <ColourPicker value={colour} onChange={setColour} preview={w.groceries} aria-label={w.category} />
        </Card>
      </Specimen>
      <Specimen title="On every ground">
        <Grounds>
          <div className="gallery-columns">
            <Input aria-label={w.name} placeholder={w.name} />
            <Input aria-label={w.name} defaultValue={w.nameValue} disabled />
            <SearchInput value={query} onChange={setQuery} placeholder={w.search} shortcut="F2" />
            <Select aria-label={w.category}>
              <option>{w.groceries}</option>
            </Select>
            <Checkbox label={w.track} hint={w.trackHint} checked={on} onChange={setOn} />
            <Checkbox type="radio" label={w.groceries} checked={on} onChange={setOn} />
          </div>
        </Grounds>
      </Specimen>
    </>
  );
}
