/*
 * Brings together the controls of a till: a number pad, chips, steppers, a scan box, shortcuts and
 * a dialog asking for a reason. Scans, shortcuts, the pad's enter key and accepted reasons all go
 * through one function that appends to a log, and the output element prints that log, so each
 * event can be seen to arrive.
 */
import { useState } from 'react';
import { money } from '../../core/formatting.ts';
import {
  Button,
  Card,
  Chips,
  Columns,
  Field,
  Input,
  MultiChips,
  NumberPad,
  padValue,
  QuantityStepper,
  ReasonDialog,
  RemovableChip,
  Row,
  SearchInput,
  Stack,
  useBarcodeScanner,
  useShortcuts,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/** What a finger or a scanner works. */
export function TillSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // Kept as the typed text; padValue turns it into an amount for the heading, and the enter key
  // logs the text itself.
  const [pad, setPad] = useState('');
  const [quantity, setQuantity] = useState(2);
  const [person, setPerson] = useState(0);
  const [people, setPeople] = useState([1, 2]);
  const [search, setSearch] = useState('');
  const [asking, setAsking] = useState(false);
  const [heard, setHeard] = useState<string[]>([]);
  // Appends through the updater form, so a handler created in an earlier render, such as the async
  // confirm, still adds to the latest log and does not overwrite newer entries.
  const hear = (what: string) => setHeard((before) => [...before, what]);
  // A scan empties the search box as well as logging the code, so no text is left there to mix
  // with the next entry.
  useBarcodeScanner((code) => {
    setSearch('');
    hear(`scan ${code}`);
  });
  // The second argument is false while the reason dialog is open, which keeps these keys from
  // acting behind it.
  useShortcuts({ F4: () => hear('F4'), 'Ctrl+F4': () => hear('Ctrl+F4') }, !asking);
  // The value is the person's position, so person 0 is the first name and [1, 2] selects the
  // second and third.
  const options = w.people.map((label, value) => ({ value, label }));

  return (
    <Specimen title="Keys, chips and scanning">
      <Columns least={300}>
        <Card>
          <Stack>
            <h3 className="num" data-amount>
              {money(padValue(pad, 2).amount)}
            </h3>
            <NumberPad value={pad} onChange={setPad} onEnter={() => hear(`pad ${pad}`)} />
          </Stack>
        </Card>
        <Card>
          <Stack>
            <Chips
              aria-label={w.customer}
              options={options.slice(0, 3).map((option) => ({ ...option, count: option.value * 12 }))}
              value={person}
              onChange={setPerson}
            />
            <Field label={w.customer}>
              <MultiChips options={options} value={people} onChange={setPeople} />
            </Field>
            <Row>
              <RemovableChip label={w.groceries} onRemove={() => {}} />
              <QuantityStepper name={w.nameValue} value={quantity} onChange={setQuantity} />
              <QuantityStepper name={w.groceries} value={1.25} onChange={() => {}} onType={() => {}} />
            </Row>
          </Stack>
        </Card>
        <Card>
          <Stack>
            <SearchInput value={search} onChange={setSearch} inputProps={SCAN_BOX} />
            <Input name="note" aria-label={w.notes} placeholder={w.notes} />
            <Button onClick={() => setAsking(true)}>{w.voidSale}</Button>
            <output data-heard>{heard.join(', ')}</output>
          </Stack>
        </Card>
      </Columns>
      {asking && (
        <ReasonDialog
          title={w.voidSale}
          confirmLabel={w.voidSale}
          minLength={3}
          onClose={() => setAsking(false)}
          onConfirm={async (reason) => {
            // Typing refuse is the way to see a failed confirmation: the throw rejects the promise
            // before anything is logged.
            if (reason === 'refuse') throw new Error(w.failed);
            hear(`reason ${reason}`);
          }}
        >
          {w.questionText}
        </ReasonDialog>
      )}
    </Specimen>
  );
}

/**
 * Declared below the component that uses it, which works because the component reads it while
 * rendering, after the whole module has been evaluated.
 */
const SCAN_BOX = { name: 'scan', 'data-scan-input': 'true' };
