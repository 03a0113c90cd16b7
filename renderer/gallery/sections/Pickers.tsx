/*
 * Shows the kit's ways of choosing: tabs, a segmented control, dropdowns, a date range, comboboxes
 * and a typeahead. Each working control has its own state, and no choice affects another. The
 * typeahead has the longest path: typed text is debounced, the settled text filters a generated
 * list, and the matches are passed on once both texts agree.
 */
import { Copy, MoreHorizontal, Trash2 } from 'lucide-react';
import { useState } from 'react';
import {
  Card,
  Combobox,
  DateRangePicker,
  Dropdown,
  Field,
  FormGrid,
  Segmented,
  Tabs,
  Typeahead,
  useDateRange,
  useDebounced,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

export function PickersSection({ lang }: { lang: Language }) {
  const w = words(lang);
  const [tab, setTab] = useState('a');
  const [segment, setSegment] = useState('day');
  // Holds an option's value, not its label. Values are list positions written as text, so "1"
  // selects the second option.
  const [choice, setChoice] = useState('1');
  const [word, setWord] = useState('');
  const [text, setText] = useState('');
  const [range, setRange] = useDateRange();
  // Trails the typed text by 200 ms. While the two differ the typeahead shows as loading and gets
  // undefined for results, so matches for an earlier text are not offered against a newer one.
  const searched = useDebounced(text, 200);
  // The place at the end keeps labels distinct although the names repeat. Places 0, 3, 6 and so on
  // also carry a hint, which puts rows with and without one side by side.
  const options = Array.from({ length: 400 }, (_, place) => ({
    value: String(place),
    label: `${w.people[place % w.people.length]} ${place}`,
    hint: place % 3 === 0 ? w.groceries : undefined,
  }));
  // The product code is the value and the name is the label. The combobox using these allows
  // custom entries, so its state may hold a code or free text.
  const products = w.products.map(({ name, code }) => ({ value: code, label: name }));
  // An empty search matches nothing, where includes('') alone would match every option. Matching
  // is case-sensitive, and at most eight options are kept.
  const found = options.filter((option) => searched && option.label.includes(searched)).slice(0, 8);
  return (
    <Specimen title="Choosing">
      <Card>
        <Tabs
          active={tab}
          onChange={setTab}
          tabs={[
            { key: 'a', label: w.sales, count: 24 },
            { key: 'b', label: w.groceries, count: 0 },
            { key: 'c', label: w.customer },
          ]}
        />
      </Card>
      <div className="row" data-gap="s">
        <Segmented
          aria-label={w.status}
          value={segment}
          onChange={setSegment}
          options={[
            { value: 'day', label: w.date },
            { value: 'week', label: w.status },
            { value: 'month', label: w.total },
          ]}
        />
        <Dropdown
          label={w.more}
          align="left"
          items={[
            { label: w.print, icon: Copy, onClick: () => {} },
            { label: w.save, onClick: () => {}, disabled: true },
            { label: w.remove, icon: Trash2, onClick: () => {}, danger: true },
          ]}
        />
        <DateRangePicker value={range} onChange={setRange} onRefresh={() => {}} />
        <Dropdown
          label={w.more}
          button={{ icon: MoreHorizontal, iconOnly: true, variant: 'subtle' }}
          items={[{ label: w.print, onClick: () => {} }]}
        />
      </div>
      <Card>
        <FormGrid>
          <Field label={w.customer}>
            <Combobox value={choice} onChange={setChoice} options={options} onCreate={() => {}} />
          </Field>
          <Field label={w.category}>
            <Combobox value="" onChange={() => {}} options={options.slice(0, 4)} disabled />
          </Field>
          <Field label={w.groceries}>
            <Combobox allowCustom value={word} onChange={setWord} options={products} />
          </Field>
          <Field label={w.customer}>
            <Typeahead
              value={text}
              onChange={setText}
              loading={text !== searched}
              results={text === searched ? found : undefined}
              onPick={(option) => setText(option.label)}
              itemKey={(option) => option.value}
              renderItem={(option) => option.label}
              onCreate={() => {}}
            />
          </Field>
        </FormGrid>
      </Card>
    </Specimen>
  );
}
