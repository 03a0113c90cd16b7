/*
 * Lists the pay components given to an employee and lets a permitted user add or remove them. A
 * fixed component is an amount of money, while others hold hundredths of a percent, so a stored
 * 1250 stands for 12.5%. Adding picks a component, fills in its default value and converts what
 * was typed back to the stored form. Both changes go through the same call, which a remove flag
 * tells apart.
 */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ComponentAssignment } from '../../../../main/services/hr/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  enterDoes,
  IconButton,
  optionsOf,
  RecordLines,
  Section,
  SelectField,
  useAttempt,
} from '../../../kit/index.ts';
import { ComponentValueField, NO_VALUE, storedValue, typedValue } from '../payroll/ComponentValue.tsx';

/** Stands inside the drawer's form, but saves each change at once. */
export function EmployeeComponents({
  userId,
  components,
}: {
  userId: number;
  components: readonly ComponentAssignment[];
}) {
  const { t } = useT();
  const mayEdit = useApp((app) => app.can('payroll.run') || app.can('hr.sensitive'));
  const { attempt, busy } = useAttempt();
  // The call takes a value in either case, so a removal sends 0 along with the flag. The id names
  // the assignment, and component_id the component it was made from.
  const remove = ({ id, component_id }: ComponentAssignment) =>
    attempt(
      () =>
        call('payroll.setEmployeeComponent', { id, user_id: userId, component_id, value: 0, remove: true }),
      {
        failed: t('common.state.did_not_work'),
      },
    );
  return (
    <Section title={t('hr.employee.components')} hint={mayEdit && t('hr.employee.components_hint')}>
      <RecordLines items={components} empty={t('hr.employee.no_components')}>
        {(given) => (
          <>
            <div>
              {given.name}
              <small>{t(`hr.component_kind.${given.kind}`)}</small>
            </div>
            <span className="num">
              {given.calc === 'fixed' ? money(given.value) : `${number(given.value / 100)}%`}
            </span>
            {mayEdit && (
              <IconButton
                icon={Trash2}
                label={`${t('common.actions.remove')}: ${given.name}`}
                disabled={busy}
                onClick={() => remove(given)}
              />
            )}
          </>
        )}
      </RecordLines>
      {mayEdit && <GiveComponent userId={userId} />}
    </Section>
  );
}

function GiveComponent({ userId }: { userId: number }) {
  const { t } = useT();
  const offered = useQuery('payroll.components').data;
  const { attempt, busy } = useAttempt();
  // Only the id is kept, and the component is looked up again on each render, so its calc comes
  // from the latest list.
  const [chosenId, setChosenId] = useState<number | null>(null);
  const [typed, setTyped] = useState(NO_VALUE);
  const chosen = offered?.find(({ id }) => id === chosenId);
  // Null means there is nothing to send: no component is chosen, or the text has no stored form.
  // The button and add both go by it.
  const value = chosen ? storedValue(chosen.calc, typed) : null;

  // Each choice replaces what was typed with the new component's default, since a percentage left
  // over from the last one would mean something else as an amount. Choosing nothing empties the
  // field.
  function choose(id: number | null) {
    const component = offered?.find((one) => one.id === id);
    setChosenId(id);
    setTyped(component ? typedValue(component.calc, component.default_value) : NO_VALUE);
  }

  async function add() {
    // Enter in the value field calls this without passing through the button, so the button's
    // disabled state is not enough and the same conditions are checked here. The busy check keeps
    // a second Enter from adding the component twice.
    if (busy || !chosen || value === null) return;
    const give = () =>
      call('payroll.setEmployeeComponent', { user_id: userId, component_id: chosen.id, value });
    // The row is cleared only after a success. A failed attempt leaves the choice and the value in
    // place for another try.
    if (await attempt(give, { failed: t('common.state.did_not_work') })) choose(null);
  }

  // A plain div is used because HTML allows no form inside a form. For the same reason the button
  // has the type button, as it would otherwise submit the drawer's form.
  return (
    <div className="hr-add-row">
      <SelectField
        label={t('hr.payroll.component')}
        value={chosenId}
        onChange={choose}
        options={optionsOf(offered, t('hr.employee.add_component'))}
      />
      <ComponentValueField
        calc={chosen?.calc ?? 'fixed'}
        value={typed}
        onChange={setTyped}
        onKeyDown={enterDoes(add)}
      />
      <Button type="button" loading={busy} disabled={value === null} onClick={add}>
        {t('common.actions.add')}
      </Button>
    </div>
  );
}
