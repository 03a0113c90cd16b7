/*
 * Shows and edits one employee in a drawer, or takes in a new one. The profile, job and money tabs
 * are parts of a single form with one save button, while the leave, documents, history and
 * checklist tabs load and store by themselves. The userId in state drives everything: null means a
 * new person, and the id returned by the first save starts the query that brings the record and
 * its further tabs. Permissions and the record's own sensitive_hidden flag decide which fields are
 * shown and which can be changed.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { isOneOf } from '../../../../shared/hr/people.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { useSharedPinWarning } from '../../../features/staff/index.ts';
import {
  Button,
  Drawer,
  Form,
  FormError,
  Loaded,
  Row,
  SaveButton,
  Stack,
  Tabs,
  Tag,
  useConfirmDiscard,
  useForm,
} from '../../../kit/index.ts';
import { DocumentList } from '../documents/DocumentList.tsx';
import { EmployeeStatusTag } from '../labels.tsx';
import { EmployeeActions } from './EmployeeActions.tsx';
import { EmployeeChecklist } from './EmployeeChecklist.tsx';
import { EmployeeComponents } from './EmployeeComponents.tsx';
import { BankAndTaxFields, ContactFields, JobFields, PayFields, PersonalFields } from './EmployeeFields.tsx';
import { EmployeeHistory } from './EmployeeHistory.tsx';
import { EmployeeLeave } from './EmployeeLeave.tsx';
import { AMOUNTS, payloadOf, valuesOf } from './employeeValues.ts';

/**
 * These tabs share the form and are hidden rather than unmounted, so what was typed survives a
 * change of tab. The footer is shown for them alone.
 */
const FORM_TABS = ['profile', 'job', 'money'] as const;
const RECORD_TABS = ['leave', 'documents', 'history', 'checklist'] as const;

/** One person's HR record. Opened without a person, it stays open on the new one after the first save. */
export function EmployeeDrawer(props: { userId: number | null; onClose: () => void }) {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const confirmDiscard = useConfirmDiscard();
  const warnOfSharedPin = useSharedPinWarning();
  // The prop is only the starting value. A different userId passed to a mounted drawer has no
  // effect, so the parent must mount a new one for another person.
  const [userId, setUserId] = useState(props.userId);
  const [tab, setTab] = useState<string>('profile');
  // The 0 merely satisfies the type. The query is disabled for as long as there is no id.
  const query = useQuery('hr.employee', { user_id: userId ?? 0 }, { enabled: userId !== null });
  const employee = query.data?.employee;

  // Until the record is here, the form holds a new person's values, which must not be saved over it.
  const ready = userId === null || employee !== undefined;
  const mayEdit = ready && can('hr.manage');
  // For a new person the permission decides, for an existing one the record. The comparison with
  // false matters: while the record is loading, the flag is undefined and the sensitive parts stay
  // hidden.
  const sensitive = userId === null ? can('hr.sensitive') : employee?.sensitive_hidden === false;
  const form = useForm({
    initial: valuesOf(employee),
    // An amount that is still a string was not understood as a number and gets the error text. The
    // others map to false, which stands for no error.
    check: (values) =>
      Object.fromEntries(
        AMOUNTS.map((name) => [name, typeof values[name] === 'string' && t('common.form.invalid')]),
      ),
    // A null userId marks a new person. The sensitive flag goes along so that the payload can take
    // account of whether those fields were shown.
    save: (values) => call('hr.saveEmployee', payloadOf(values, userId, sensitive)),
    refusals: { 'errors.auth.role_beyond_your_own': 'role_code' },
    done: t('hr.employee.saved'),
    // After a first save this switches the drawer from adding to editing. The new id enables the
    // query, and the form waits behind ready until the record has come.
    onSaved({ user_id, pin_taken }) {
      setUserId(user_id);
      warnOfSharedPin(pin_taken);
    },
  });
  const fields = { form, readOnly: !mayEdit };
  // People see their own sensitive details, but a change to them is stored only for a holder of the permission.
  const sensitiveFields = { form, readOnly: !mayEdit || !can('hr.sensitive') };

  /** The form's tabs stay mounted, so that every field is checked. A refused one brings its tab forward. */
  async function submit() {
    // True ends it here. The rest looks for the field to correct, and does nothing visible if the
    // refusal belongs to no field.
    if (await form.submit()) return true;
    // This takes the first marked field in document order, so with errors on the profile and money
    // tabs the profile comes forward. It relies on the marks being in the page by the time the
    // submit has resolved.
    const field = document.getElementById(form.id)?.querySelector('[data-invalid]');
    const owner = field?.closest<HTMLElement>('[data-tab]')?.dataset.tab;
    // A field inside a hidden element can't take the focus. flushSync makes React show the tab at
    // once, where an ordinary state update could still be pending when focus is called on the next
    // line.
    if (owner) flushSync(() => setTab(owner));
    field?.querySelector<HTMLElement>('input, select, textarea')?.focus();
    return false;
  }

  // Nothing closes while a save is running. Otherwise an unchanged form closes at once, and a
  // changed one only after the user agrees to lose the changes.
  const close = async () => {
    if (!form.busy && (!form.changed || (await confirmDiscard()))) props.onClose();
  };
  // The money tab needs sight of the sensitive details, and the record tabs need a loaded
  // employee. A new person therefore has profile and job, and money if the user holds
  // hr.sensitive.
  const tabs = [...FORM_TABS.filter((key) => key !== 'money' || sensitive), ...(employee ? RECORD_TABS : [])];
  const onFormTab = isOneOf(FORM_TABS, tab);

  return (
    <Drawer
      size="lg"
      title={userId === null ? t('hr.people.add') : (employee?.full_name ?? '…')}
      description={employee && dotted(employee.employee_no, employee.job_role, employee.department_name)}
      onClose={close}
      footer={
        mayEdit &&
        onFormTab && (
          <>
            <FormError form={form} />
            {employee && <EmployeeActions employee={employee} onForgotten={props.onClose} />}
            <span className="push" />
            <Button disabled={form.busy} onClick={close}>
              {t('common.actions.cancel')}
            </Button>
            <SaveButton form={form} />
          </>
        )
      }
    >
      {ready ? (
        <Stack>
          {employee && (
            <Row gap="xs">
              <EmployeeStatusTag status={employee.status} />
              {employee.sensitive_hidden && <Tag>{t('hr.employee.pay_hidden')}</Tag>}
              {!employee.has_profile && <Tag tone="info">{t('hr.employee.no_record_yet')}</Tag>}
            </Row>
          )}
          <Tabs
            tabs={tabs.map((key) => ({ key, label: t(`hr.employee.tab.${key}`) }))}
            active={tab}
            onChange={setTab}
          />
          <div hidden={!onFormTab}>
            <Form form={{ ...form, submit }} canSave={mayEdit}>
              <div data-tab="profile" hidden={tab !== 'profile'}>
                <ContactFields {...fields} offersSignIn={userId === null && can('users.manage')} />
                {sensitive && <PersonalFields {...sensitiveFields} />}
              </div>
              <div data-tab="job" hidden={tab !== 'job'}>
                <JobFields {...fields} employee={employee} />
              </div>
              {sensitive && (
                <div data-tab="money" hidden={tab !== 'money'}>
                  <PayFields {...sensitiveFields} employee={employee} />
                  {userId !== null && query.data && (
                    <EmployeeComponents userId={userId} components={query.data.components} />
                  )}
                  <BankAndTaxFields {...sensitiveFields} />
                </div>
              )}
            </Form>
          </div>
          {employee && tab === 'leave' && <EmployeeLeave userId={employee.user_id} />}
          {employee && tab === 'documents' && <DocumentList userId={employee.user_id} />}
          {employee && tab === 'history' && <EmployeeHistory userId={employee.user_id} />}
          {employee && tab === 'checklist' && <EmployeeChecklist userId={employee.user_id} />}
        </Stack>
      ) : (
        <Loaded query={query}>{() => null}</Loaded>
      )}
    </Drawer>
  );
}
