/*
 * Edits one account, new or existing, starting from a draft. Whether the draft has an id decides
 * the wording and which parents are offered. Parent and type are tied together: choosing a parent
 * sets the type and locks that field, and choosing the top level opens it again.
 */
import { Check, X } from 'lucide-react';
import type { AccountTreeNode } from '../../../main/services/ledger/records.ts';
import { ACCOUNT_TYPES } from '../../../shared/ledger/accounts.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Form,
  FormGrid,
  IconButton,
  Row,
  SaveButton,
  SelectField,
  TextField,
  useForm,
} from '../../kit/index.ts';

/** Without an id for a new account. */
export type AccountDraft = Pick<AccountTreeNode, 'code' | 'name' | 'type' | 'parent_id'> & { id?: number };

/**
 * The tree serves twice, as the list of possible parents and as the source of the type that a
 * chosen parent passes on.
 */
type Props = { draft: AccountDraft; tree: readonly AccountTreeNode[]; onClose: () => void };

/**
 * HTML collapses plain leading spaces but not this one, so repeating it by depth can show the
 * levels inside an option's label.
 */
const EM_SPACE = '\u2003';

export function AccountForm({ draft, tree, onClose }: Props) {
  const { t } = useT();
  const editedId = draft.id;
  const form = useForm({
    initial: draft,
    // The values start as the draft, so the id of an existing account is sent along although no
    // field shows it. Both refusals concern the code and are tied to that field.
    save: (account) => call('accounting.saveAccount', account),
    refusals: { 'errors.accounting.account_code_already_exists': 'code', duplicate: 'code' },
    done: t(editedId ? 'settings.accounting.toast.updated' : 'settings.accounting.toast.added'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { code, name, type, parent_id } = form.values;
  // Leaves out the account itself and what lies beneath it, as either choice would close the tree
  // into a loop. If 5 is above 8 and 8 is above 12, editing 5 offers none of the three. A new
  // account has nothing beneath it and may go under any account.
  const parents = tree.filter(
    ({ id, ancestors }) => !editedId || (id !== editedId && !ancestors.includes(editedId)),
  );

  // Choosing the top level finds no node, so the type stays what it was and can be changed again.
  // Code and name are trimmed for the check on the button, so spaces alone do not count as filled
  // in.
  return (
    <div className="account-form">
      <Form form={form}>
        <FormGrid columns={4}>
          <TextField
            {...form.field('code')}
            required
            autoFocus
            label={t('settings.accounting.code')}
            placeholder={t('settings.accounting.code_placeholder')}
          />
          <TextField
            {...form.field('name')}
            required
            label={t('settings.accounting.name')}
            placeholder={t('settings.accounting.name_placeholder')}
          />
          <SelectField
            {...form.field('type')}
            label={t('settings.accounting.type_label')}
            disabled={parent_id !== null}
            options={ACCOUNT_TYPES.map((value) => ({ value, label: t(`settings.accounting.type.${value}`) }))}
          />
          <SelectField
            {...form.field('parent_id')}
            label={t('settings.accounting.parent')}
            // A sub-account has the type of its parent.
            onChange={(chosen: number | null) =>
              form.set({ parent_id: chosen, type: tree.find(({ id }) => id === chosen)?.type ?? type })
            }
            options={[
              { value: null, label: t('settings.accounting.parent_top') },
              ...parents.map((node) => ({
                value: node.id,
                label:
                  EM_SPACE.repeat(node.depth) +
                  t('settings.accounting.parent_option', {
                    code: node.code,
                    name: node.name,
                    type: t(`settings.accounting.type_short.${node.type}`),
                  }),
              })),
            ]}
          />
        </FormGrid>
        <Row>
          <SaveButton
            form={form}
            className="push"
            icon={Check}
            disabled={code.trim() === '' || name.trim() === ''}
          >
            {t(editedId ? 'common.actions.save' : 'common.actions.add')}
          </SaveButton>
          <IconButton icon={X} size="base" label={t('common.actions.cancel')} onClick={form.close} />
        </Row>
      </Form>
    </div>
  );
}
