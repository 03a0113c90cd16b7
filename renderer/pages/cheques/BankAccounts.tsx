/*
 * Shows the bank accounts as cards and edits one in a dialog. The list keeps the account being
 * edited, and the dialog is there only while one is set. Whether the user may edit reaches a card
 * solely through its callback: without one it has no button. The dialog also works without an
 * account and then makes a new one.
 */
import { Banknote } from 'lucide-react';
import type { BankAccount } from '../../../main/services/banking/records.ts';
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Card,
  EmptyState,
  FormDialog,
  FormGrid,
  Loaded,
  Row,
  SelectField,
  Stack,
  TableSkeleton,
  Tag,
  TextField,
  ToggleField,
  useEditedRow,
  useForm,
} from '../../kit/index.ts';
import { ledgerOptions } from './labels.tsx';
import './cheques.css';

export function BankAccounts({ canEdit }: { canEdit: boolean }) {
  const { t } = useT();
  // Accounts out of use are asked for too, so that they can be opened and switched on again; their
  // cards carry a tag.
  const query = useQuery('cheques.bankAccounts', { include_inactive: true });
  const [edited, setEdited] = useEditedRow(query.data);
  return (
    <>
      <Loaded query={query} waiting={<TableSkeleton rows={3} cols={3} />}>
        {(banks) =>
          banks.length === 0 ? (
            <Card>
              <EmptyState
                icon={Banknote}
                title={t('trades.cheques.no_banks_title')}
                message={t('trades.cheques.no_banks_message')}
              />
            </Card>
          ) : (
            <div className="bank-cards">
              {banks.map((bank) => (
                <BankCard key={bank.id} bank={bank} onEdit={canEdit ? () => setEdited(bank) : undefined} />
              ))}
            </div>
          )
        }
      </Loaded>
      {edited && <BankEditor bank={edited} onClose={() => setEdited(null)} />}
    </>
  );
}

function BankCard({ bank, onEdit }: { bank: BankAccount; onEdit?: () => void }) {
  const { t } = useT();
  // The card has only the last four digits to show, as in "··1234", and passes on the empty value
  // when there are none.
  const { name, bank_name, account_last4, ledger_code, ledger_name } = bank;
  return (
    <Card>
      <Stack gap="xs">
        <Row>
          <strong>{name}</strong>
          {bank.is_active === 0 && <Tag>{t('trades.cheques.inactive')}</Tag>}
          {onEdit && (
            <Button
              size="sm"
              className="push"
              aria-label={t('trades.cheques.edit_bank', { name })}
              onClick={onEdit}
            >
              {t('common.actions.edit')}
            </Button>
          )}
        </Row>
        <span>{dotted(bank_name, account_last4 && `··${account_last4}`)}</span>
        <span className="muted">
          {t('trades.cheques.kept_on', { code: ledger_code, name: ledger_name ?? '' })}
        </span>
      </Stack>
    </Card>
  );
}

export function BankEditor({ bank, onClose }: { bank?: BankAccount; onClose: () => void }) {
  const { t } = useT();
  const accounts = useQuery('cheques.ledgerAccounts').data;
  // The number field starts empty even for a stored account, so these digits go into its hint to
  // show that a number is already known.
  const last4 = bank?.account_last4;
  // A new account has no is_active, and undefined is not 0, so it starts as in use. Only a stored
  // 0 switches the toggle off. The ledger code falls back to 1010 only when there is no account to
  // take it from.
  const form = useForm({
    initial: {
      name: bank?.name ?? '',
      bank_name: bank?.bank_name ?? '',
      account_number: '',
      ledger_code: bank?.ledger_code ?? '1010',
      is_active: bank?.is_active !== 0,
    },
    // The id is not a form value and is added here; it is undefined for a new account. The toggle
    // is sent as a boolean, although the record holds a number.
    save: (values) => call('cheques.saveBankAccount', { ...values, id: bank?.id }),
    failed: t('common.toast.did_not_work'),
    onClose,
  });
  // The title takes the stored name and not the typed one, so it stays the same while the name is
  // being changed.
  return (
    <FormDialog form={form} title={bank?.name ?? t('trades.cheques.new_bank')}>
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={200}
        label={t('trades.cheques.bank_label')}
      />
      <FormGrid>
        <TextField {...form.field('bank_name')} maxLength={200} label={t('trades.cheques.bank_name')} />
        <TextField
          {...form.field('account_number')}
          inputMode="numeric"
          maxLength={80}
          label={t('trades.cheques.account_number')}
          hint={last4 ? t('trades.cheques.last4_kept', { last4 }) : t('trades.cheques.last4_only')}
        />
      </FormGrid>
      <SelectField
        {...form.field('ledger_code')}
        label={t('trades.cheques.ledger_account')}
        hint={t('trades.cheques.ledger_account_hint')}
        options={ledgerOptions(accounts, ['asset'], form.values.ledger_code)}
      />
      <ToggleField {...form.field('is_active')} label={t('trades.cheques.in_use')} />
    </FormDialog>
  );
}
