/*
 * Shows an input for every custom field type and, below them, four price rules for one cost. Both
 * groups are controlled from here: `answers` holds a value for each type and `rules` one rule for
 * each place, and a change replaces the whole object or array with a copy. The starting values are
 * chosen to show filled, half-typed, faulty and disabled inputs side by side.
 */
import { useState } from 'react';
import type { PriceRule } from '../../../shared/catalogue/priceRules.ts';
import type { CustomFieldConfig } from '../../../shared/customFields/definition.ts';
import { CUSTOM_FIELD_TYPES, type CustomFieldType } from '../../../shared/customFields/types.ts';
import { CustomFieldInput, type RawAnswer } from '../../features/customFields/index.ts';
import { Card, PriceRuleInput } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/**
 * Types not named here start without an answer. `71.` and `amina@` are values caught in the middle
 * of typing; the email field is also given an error, and the phone field is disabled.
 */
const ANSWERS: { readonly [type in CustomFieldType]?: RawAnswer } = {
  integer: 12,
  decimal: '71.',
  currency: 125_000,
  date: '2026-03-14',
  time: '14:30',
  datetime: '2026-03-14T14:30',
  radio: 'a',
  multiselect: ['a', 'c'],
  toggle: true,
  file: { file: `cf-${'0'.repeat(24)}.pdf`, name: 'Warranty 2026.pdf', size: 348_000, type: 'pdf' },
  email: 'amina@',
  phone: '+234 803 555 0142',
};

/**
 * Settings that a type needs to show more than its plain form. They are spread over the help text,
 * so a `help_text` given here would replace the hint.
 */
const RULES: { readonly [type in CustomFieldType]?: CustomFieldConfig } = {
  text: { required: true },
  checkbox: { required: true },
  file: { file_types: ['pdf', 'jpg', 'png'] },
};

/** What the shop's own fields are answered with, and how a price follows from a cost. */
export function AnswersSection({ lang }: { lang: Language }) {
  const w = words(lang);
  const [answers, setAnswers] = useState(ANSWERS);
  // The place in this list also picks the label from `w.people`, and the fourth rule is drawn
  // compact. The first shows the input without a rule. The third is an extreme, as no price leaves
  // a margin of 100 percent on a cost above zero.
  const [rules, setRules] = useState<(PriceRule | null)[]>([
    null,
    { basis: 'markup', kind: 'percent', value: 25 },
    { basis: 'margin', kind: 'percent', value: 100 },
    { basis: 'markup', kind: 'flat', value: 250 },
  ]);
  // The three labels get the values `a`, `b` and `c`, which the starting answers for `radio` and
  // `multiselect` refer to. Changing these letters would leave those answers without a matching
  // option.
  const options = [w.groceries, w.more, w.status].map((label, at) => ({ value: 'abc'.charAt(at), label }));
  // The names and hints in `CUSTOM_FIELD_TYPES` are not used for Arabic; every field then gets the
  // same translated name and hint.
  return (
    <>
      <Specimen title="The shop's own fields">
        <Card>
          <div className="gallery-columns">
            {CUSTOM_FIELD_TYPES.map(({ type, label, hint }) => (
              <CustomFieldInput
                key={type}
                module="gallery"
                preview
                def={{
                  field_key: type,
                  field_type: type,
                  label: lang === 'ar' ? w.name : label,
                  options,
                  config: { help_text: lang === 'ar' ? w.priceHint : hint, ...RULES[type] },
                }}
                value={answers[type]}
                error={type === 'email' ? w.priceError : undefined}
                disabled={type === 'phone'}
                onChange={(value) => setAnswers({ ...answers, [type]: value })}
              />
            ))}
          </div>
        </Card>
      </Specimen>
      <Specimen title="A price from a cost">
        <Card>
          <div className="gallery-columns">
            {rules.map((rule, at) => (
              <PriceRuleInput
                key={at}
                cost={800}
                rule={rule}
                label={w.people[at]}
                compact={at === 3}
                onChange={(next) => setRules(rules.map((old, place) => (place === at ? next : old)))}
              />
            ))}
          </div>
        </Card>
      </Specimen>
    </>
  );
}
