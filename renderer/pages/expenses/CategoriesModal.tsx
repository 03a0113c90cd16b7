/*
 * Lists the expense categories and, for those who may edit, adds, renames, archives, restores and
 * deletes them. Saving goes through one channel, where a request without an id adds a category.
 * When categories have custom fields, adding passes through the CategoryDetails form, which takes
 * the place of the list until it closes. The modal keeps the search, the new name and the row
 * being renamed in its own state, so these outlast a visit to that form.
 */
import { Archive, ArchiveRestore, Check, ListPlus, Pencil, Plus, Tags, Trash2, X } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { ExpenseCategoryUse } from '../../../main/services/expenses/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { CustomFields, useCustomColumns, useCustomFields } from '../../features/customFields/index.ts';
import {
  Button,
  FormDialog,
  IconButton,
  Input,
  List,
  Modal,
  matchesAll,
  Row,
  SearchInput,
  Stack,
  Tag,
  TextField,
  useAttempt,
  useForm,
} from '../../kit/index.ts';

/** Without an id, a category that is being added. */
type Details = { id?: number; name: string; is_active: boolean };

/**
 * Without canEdit this is a plain list: the add form and the row actions are left out, and the
 * custom form is not asked for.
 */
export function CategoriesModal({ canEdit, onClose }: { canEdit: boolean; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const { busy, attempt } = useAttempt();
  const categories = useQuery('expenses.manageCategories');
  const hasFields = Boolean(
    useQuery('customFields.form', { module: 'expense_categories' }, { enabled: canEdit }).data?.length,
  );
  const [search, setSearch] = useState('');
  const [newName, setNewName] = useState('');
  const [renamedId, setRenamedId] = useState<number | null>(null);
  const [details, setDetails] = useState<Details | null>(null);
  // A category's custom fields are kept under its id.
  const all = categories.data?.map((category) => ({ ...category, uuid: String(category.id) }));
  // Takes the rows with the added uuid, which is the id as text. CategoryDetails uses the same
  // text to find the answers.
  const custom = useCustomColumns('expense_categories', all);
  const failed = t('common.toast.did_not_work');

  // Every quick save of the list goes through here, so adding, renaming and archiving share the
  // busy state and the failure text. The callers test the result to decide whether to clear their
  // input.
  const save = (category: ChannelInput<'expenses.saveCategory'>, done: string) =>
    attempt(() => call('expenses.saveCategory', category), { done, failed });

  // With custom fields the name is carried over to the details form and nothing is saved yet.
  // Otherwise it is saved at once, and the box is cleared on success, so a failed name can be sent
  // again.
  async function add(event: FormEvent) {
    event.preventDefault();
    const name = newName.trim();
    // The form can be submitted again while a save is running, and this keeps a second Enter from
    // adding the category twice.
    if (name === '' || busy) return;
    if (hasFields) setDetails({ name, is_active: true });
    else if (await save({ name }, t('finance.categories.added', { name }))) setNewName('');
  }

  // The active state goes along unchanged, turned from the stored 1 or 0 into the boolean that the
  // channel takes. The rename form closes on success and stays open after a failure.
  async function rename({ id, is_active }: ExpenseCategoryUse, name: string) {
    if (await save({ id, name, is_active: is_active === 1 }, t('finance.categories.renamed')))
      setRenamedId(null);
  }

  // Asks for confirmation before the call. The row action that leads here is disabled for a
  // category in use.
  const remove = ({ id, name }: ExpenseCategoryUse) =>
    attempt(() => call('expenses.deleteCategory', { id }), {
      ask: {
        title: t('finance.categories.delete.title', { name }),
        message: t('finance.categories.delete.message'),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('finance.categories.deleted_toast', { name }),
      failed,
    });

  // Builds the icons of one row. A row that is being renamed has none, as its form brings its own
  // buttons for saving and cancelling.
  function rowActions(category: ExpenseCategoryUse) {
    const { id, name, in_use } = category;
    const is_active = category.is_active === 1;
    if (!canEdit || id === renamedId) return [];
    // The step is part of the translation keys below, so both words must match the keys in the
    // language files.
    const step = is_active ? 'archive' : 'restore';
    const stepped = t(is_active ? 'finance.categories.archived_toast' : 'finance.categories.restored_toast', {
      name,
    });
    return [
      { label: t('finance.categories.rename', { name }), icon: Pencil, onClick: () => setRenamedId(id) },
      hasFields && {
        label: t('finance.categories.more_details'),
        ariaLabel: t('finance.categories.more_details_for', { name }),
        icon: ListPlus,
        onClick: () => setDetails({ id, name, is_active }),
      },
      {
        label: t(`finance.categories.${step}`),
        ariaLabel: t(`finance.categories.${step}_named`, { name }),
        icon: is_active ? Archive : ArchiveRestore,
        // Sends the present name with the opposite state, so archiving and restoring are one call.
        onClick: () => save({ id, name, is_active: !is_active }, stepped),
      },
      {
        label: t(in_use ? 'finance.categories.in_use' : 'common.actions.delete'),
        ariaLabel: t('finance.categories.delete_named', { name }),
        icon: Trash2,
        disabled: in_use,
        onClick: () => remove(category),
      },
    ].map((action) => action && { ...action, iconOnly: true });
  }

  // This return has to stay below the hooks. React needs the same hooks in the same order on every
  // render, whether the list or the details are shown. Going back without saving leaves the typed
  // name in the add box.
  if (details)
    return (
      <CategoryDetails category={details} onSaved={() => setNewName('')} onClose={() => setDetails(null)} />
    );
  return (
    <Modal
      size="lg"
      title={t('finance.categories.title')}
      description={t('finance.categories.description')}
      onClose={onClose}
      footer={<Button onClick={onClose}>{t('common.actions.close')}</Button>}
    >
      <Stack>
        {canEdit && (
          <form className="category-form" onSubmit={add}>
            <Input
              aria-label={t('finance.categories.new')}
              placeholder={t('finance.categories.new_placeholder')}
              maxLength={200}
              value={newName}
              onChange={(event) => setNewName(event.target.value)}
            />
            <Button
              type="submit"
              variant="primary"
              icon={Plus}
              loading={busy}
              disabled={newName.trim() === ''}
            >
              {t('common.actions.add')}
            </Button>
          </form>
        )}
        <SearchInput value={search} onChange={setSearch} placeholder={t('finance.categories.search')} />
        <List
          label={t('finance.categories.title')}
          query={categories}
          rows={all?.filter(({ name }) => matchesAll(name, search))}
          rowActions={rowActions}
          columns={[
            {
              title: t('finance.categories.column.category'),
              field: 'name',
              // The name gives way to an input in the one row whose id is renamedId, so starting
              // on another row ends the first rename without saving it.
              cell: (category) =>
                category.id === renamedId ? (
                  <RenameForm
                    name={category.name}
                    onSave={(name) => rename(category, name)}
                    onCancel={() => setRenamedId(null)}
                  />
                ) : (
                  <Row>
                    {category.name}
                    {category.is_active === 0 && <Tag>{t('finance.categories.archived')}</Tag>}
                  </Row>
                ),
            },
            {
              title: t('finance.categories.column.used'),
              cell: (category) => usageText(translator, category),
              tone: ({ in_use }) => !in_use && 'muted',
              phone: 'bare',
            },
            ...custom,
            { title: t('finance.categories.column.spent'), field: 'spent', as: 'money', phone: 'end' },
          ]}
          empty={{ icon: Tags, title: t('finance.categories.none_match') }}
        />
      </Stack>
    </Modal>
  );
}

/**
 * Says in words why a category can or cannot be deleted. With 3 expenses, no requests and 1 budget
 * it gives two parts joined by a dot, and the zero count is left out.
 */
function usageText({ t }: Translator, category: ExpenseCategoryUse): string {
  if (!category.in_use) return t('finance.categories.usage.unused');
  const counts = (['expenses', 'requests', 'budgets'] as const)
    .filter((kind) => category[kind] > 0)
    .map((kind) => t(`finance.categories.usage.${kind}`, { count: category[kind] }));
  // A category can be in use while all three counts are 0. The joined text is then empty, and the
  // wording for use in splits alone takes its place.
  return counts.join(' · ') || t('finance.categories.usage.split_only');
}

/**
 * Edits one name in its row. The input starts from the present name and keeps its own text, so
 * nothing reaches the list until it is submitted.
 */
function RenameForm({
  name,
  onSave,
  onCancel,
}: {
  name: string;
  onSave: (name: string) => void;
  onCancel: () => void;
}) {
  const { t } = useT();
  const [typed, setTyped] = useState(name);
  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    onSave(typed.trim());
  }
  return (
    <form className="category-form" onSubmit={submit}>
      <Input
        autoFocus
        aria-label={t('finance.categories.rename_label', { name })}
        maxLength={200}
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
      />
      <IconButton
        type="submit"
        icon={Check}
        label={t('finance.categories.save_name')}
        disabled={typed.trim() === ''}
      />
      <IconButton type="button" icon={X} label={t('common.actions.cancel')} onClick={onCancel} />
    </form>
  );
}

/**
 * Serves both for a new category and for one that exists. The id decides: it selects the stored
 * answers, the label of the save button and the message afterwards.
 */
function CategoryDetails({
  category,
  onSaved,
  onClose,
}: {
  category: Details;
  onSaved: () => void;
  onClose: () => void;
}) {
  const { t } = useT();
  const { id } = category;
  // A new category has no id to look answers up by, so null is passed.
  const answers = useCustomFields('expense_categories', id ? String(id) : null);
  const form = useForm({
    initial: { name: category.name },
    customFields: answers,
    async save({ name }) {
      // The category is spread first, so its id, if there is one, and its active state are kept
      // while the typed name replaces the old one.
      await call('expenses.saveCategory', { ...category, name, custom_fields: answers.payload() });
      return name.trim();
    },
    // Receives what save returned, the trimmed name, and puts it in the message for a new
    // category.
    done: (name) => (id ? t('finance.categories.saved') : t('finance.categories.added', { name })),
    failed: t('common.toast.did_not_work'),
    onSaved,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="lg"
      title={t('finance.categories.title')}
      cancelLabel={t('common.actions.back')}
      saveLabel={id ? undefined : t('finance.categories.add_category')}
      canSave={form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={200}
        label={t('finance.categories.name')}
      />
      <CustomFields state={answers} />
    </FormDialog>
  );
}
